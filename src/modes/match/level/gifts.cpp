#include "modes/match/level/gifts.h"

#include "config/game_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/services/analytics_service.h"
#include "lobby/guide/guide_sub_system.h"
#include "modes/match/level/match.h"
#include "modes/match/level/progress.h"
#include "modes/match/screens/chosen_boosts.h"
#include "modes/match/screens/main_screen.h"
#include "progress/super_light_model.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/shake_manager.h"
#include "ui/view_system.h"

using namespace engine;

namespace {
constexpr float kHatSeconds = 0.8f;

auto& Streak() { return GetStorage<StorageGlobal>().glodenHatter.winningStreakCnt; }
int32_t HatOpens() { return TMatchConfigManager::Instance()->GlobalConfig().MatchLevelGoldenHatterUnlock; }
RowRef<Game::Item> ItemOf(ItemType type) {
  for (auto& item : GameConfigManager::Instance()->ItemList())
    if (ItemType(item.ItemType) == type) return &item;
  return nullptr;
}
}  // namespace

// The streak is at stake from now on: only a win writes it back.
Gifts::Gifts(Match& match) : match_(match) {
  super_ = SuperLightModel::Instance()->HaveSuperLight();
  if (!match_.Kind().main || Progress::MainLevel() < HatOpens()) return;
  streak_ = Streak();
  Streak() = 0;
}
void Gifts::KeepStreak() {
  if (Progress::MainLevel() >= HatOpens()) Streak() = streak_ + 1;
}

Task<> Gifts::ShowHat() {
  auto row = streak_ ? GameConfigManager::Instance()->GetGlodenHatterByTimes(streak_) : nullptr;
  if (!row || row->Times < 1) co_return;
  AudioSysManager::Instance()->PlaySound("YX_goldenhat_prop" + std::to_string(std::min(row->Times, 3)));
  ShakeManager::Instance().ShakeLight();
  if (auto screen = UIViewSystem::Instance()->Get<UITMatchMainController>()) screen->ShowHat(*row);
  co_await Seconds(kHatSeconds);
}
Task<> Gifts::Bring() {
  co_await Seconds(1);
  if (match_.Kind().main) {
    if (Progress::MainLevel() + 2 == HatOpens())
      DropLesson(kLightningThing, "GUIDE_121");
    else if (Progress::MainLevel() + 1 == HatOpens())
      DropLesson(kClockThing, "GUIDE_122");
    DropFromHat();
  }
  co_await UseChosen();
}
void Gifts::Drop(int32_t toy, int32_t count, int32_t item) {
  auto& board = match_.GetBoard();
  for (int32_t i = 0; i < count; ++i) {
    auto added = board.Add(toy);
    if (!added) return;
    for (auto& other : board.Toys())
      if (other != added && other->InPile()) other->Explode(added->node()->WorldPosition());
    if (i == 0)
      GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::MatchItemGlodenHatter, added->node(),
                                                 std::to_string(item));
  }
}
void Gifts::DropLesson(int32_t item, const char* lesson) {
  auto row = GameConfigManager::Instance()->GetItem(item);
  if (row && !GuideSubSystem::Instance()->IsFinished(lesson)) Drop(row->MatchItemId, 3, item);
}
void Gifts::DropFromHat() {
  auto row = streak_ ? GameConfigManager::Instance()->GetGlodenHatterByTimes(streak_) : nullptr;
  if (!row) return;
  for (size_t i = 0; i < row->RewardID.size() && i < row->RewardCnt.size(); ++i) {
    auto item = GameConfigManager::Instance()->GetItem(row->RewardID[i]);
    if (item && super_ && ItemType(item->ItemType) == ItemType::Lighting)
      if (auto super = ItemOf(ItemType::SuperLight_GoldHat)) {
        item = super;
        BiUtil::SendGameEvent(BiUtil::GameEventSuperLightUse, "hatter", Progress::MainLevel());
      }
    if (item) Drop(item->MatchItemId, row->RewardCnt[i], item->ItemId);
  }
}

// The clock stands still while the chosen boosters are shown. They are used even if their screen can't open or closes
// early. If the player pauses at once, they come when the game goes on.
Task<> Gifts::UseChosen() {
  co_await Until([] { return !UIViewSystem::Instance()->HasPopup(); });
  auto& chosen = GetStorage<StorageTMatch>().levelBoost;
  auto items = GameConfigManager::Instance();
  auto lightning = items->GetItemByResourceId(ResourceId::Lighting);
  auto clock = items->GetItemByResourceId(ResourceId::Clock);
  const bool useClock =
      clock && (Boosters::Unlimited(ItemType::Clock) || (chosen.useClock && Boosters::Stock(*clock) > 0));
  const bool useLightning =
      lightning && (Boosters::Unlimited(ItemType::Lighting) || (chosen.useLighting && Boosters::Stock(*lightning) > 0));
  if (match_.Rules().Settled() || (!useClock && !useLightning)) co_return;
  Guard held = match_.HoldClock();
  auto param = std::make_shared<UITMatchPreLevelBoostParams>();
  param->useClock = useClock;
  param->useLighting = useLightning;
  param->super = super_;
  UIViewSystem::Instance()->Open<UITMatchPreLevelBoost>(param);
  co_await Seconds(0.9);
  auto& boosters = match_.GetBoosters();
  if (useClock) boosters.Use(clock->ItemId);
  if (!useLightning) co_return;
  auto super = super_ ? ItemOf(ItemType::SuperLight) : nullptr;
  if (super) {
    BiUtil::SendGameEvent(BiUtil::GameEventSuperLightUse, "prop", Progress::MainLevel());
    if (boosters.Spend(*lightning)) boosters.Apply(*super);
  } else {
    boosters.Use(lightning->ItemId);
  }
}
