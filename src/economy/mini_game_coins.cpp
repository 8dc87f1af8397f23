#include "economy/mini_game_coins.h"

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/events/mini_games.h"
#include "core/events/screw.h"
#include "core/item_types.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "core/services/mini_games_service.h"
#include "engine/data/preferences.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/view_helpers.h"

using namespace engine;

GAME_SYSTEM(MiniGameCoinModel);

namespace {
constexpr char kNothingWaits[] = "PlotModel.PLAYER_PREFS_KEY_IS_ANY_UNCLAIMED_REWARDS";  // 0: coins wait to be granted
constexpr int32_t kItem = 4;

const bool coins = JoinLobby(
    {.name = "MiniGameCoins", .pages = kEveryPage, .result = [](LobbyTurn turn) {
       auto model = MiniGameCoinModel::Instance();
       if (!model->Pay()) return false;
       auto& fly = FlySystem::Instance();
       fly.FlyItem(
           kItem, model->GetRewardCount(), FindFlySource(),
           {&fly, [turn] { EventDispatcher::Instance().DispatchEventImmediately(EventName::MiniGameCoinRefresh); }});
       return true;
     }});
}  // namespace

void MiniGameCoinModel::Init() {
  auto& bus = EventDispatcher::Instance();
  bus.AddEventListener(EventName::TMATCH_GAME_WIN, this, &MiniGameCoinModel::OnWon);
  bus.Listen(this, &MiniGameCoinModel::OnScrewWon);
}
bool MiniGameCoinModel::IsValid() const { return CommonUtils::IsMixGamePlayer() && MiniGames::Get().HasStoryGame(); }
int32_t MiniGameCoinModel::GetRewardCount() const {
  return IsValid() ? GameConfigManager::Instance()->GlobalConfig().LevelPassedGameCoinRewardCnt : 0;
}
bool MiniGameCoinModel::IsAnyUnclaimedLevelPassRewards() const {
  return IsValid() && Preferences::Get().GetInt(kNothingWaits, 1) == 0;
}
void MiniGameCoinModel::SetAnyUnclaimedLevelPassRewards(bool any) {
  if (IsValid()) Preferences::Get().SetInt(kNothingWaits, any ? 0 : 1);
}
bool MiniGameCoinModel::Pay() {
  if (!IsAnyUnclaimedLevelPassRewards()) return false;
  BookTogether([this] {
    SetAnyUnclaimedLevelPassRewards(false);
    Currency::Get().Add(ResourceId::MiniGameCoin, GetRewardCount(), {.reason = BiUtil::ItemChangeReason::PlayLevel});
  });
  return true;
}
void MiniGameCoinModel::OnWon() {
  Pay();  // grants the coins of the last win if the player hasn't been home since
  SetAnyUnclaimedLevelPassRewards(GetStorage<StorageGlobal>().totalMinigameCoin < MiniGames::Get().CoinsToUnlockAll());
}
