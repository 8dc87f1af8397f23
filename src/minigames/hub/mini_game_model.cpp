#include "minigames/hub/mini_game_model.h"

#include <algorithm>
#include <limits>

#include "assets/resources.h"
#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "config/mini_game_config_managers.h"
#include "config/rewards.h"
#include "core/game.h"
#include "core/services/currency_service.h"
#include "core/services/mini_games_service.h"
#include "core/text/enum_name.h"
#include "core/text/string_utils.h"
#include "economy/purchase/iap_controller.h"
#include "engine/platform/platform.h"
#include "items/rewards.h"
#include "lobby/lobby_task_system.h"
#include "minigames/hub/little_game_manager.h"
#include "minigames/hub/screens.h"
#include "progress/pending_reward.h"
#include "sdk/ads/ad_logic_manager.h"
#include "sdk/ads/watch_video.h"
#include "storage/common.h"
#include "storage/storage_manager.h"
#include "ui/notices/notice.h"

using namespace engine;

namespace {

constexpr auto kNormal = int32_t(ELittleGameTabType::Normal), kVip = int32_t(ELittleGameTabType::Vip);

const char* NameOf(LevelEntry how) {
  return how == LevelEntry::Play ? "normal" : how == LevelEntry::Video ? "rv" : "continue";
}

}  // namespace

void MiniGameModel::PrepareScene() const {
  if (*game.scene) PrepareAtlas(game.scene);
}
bool MiniGameModel::IsOpen() const {
  if (!IsOffered() || TouchGame::Get().ExcludesOtherGames()) return false;
  const auto& window = Platform::Get().system.starts_with("iOS") ? game.ios : game.android;
  if (!window.from) return false;
  auto& global = GameConfigManager::Instance()->GlobalConfig();
  const uint64_t installed = GetStorage<StorageCommon>().installedAt;
  const uint64_t last = window.to ? StringExtension::ToULong(global.*window.to) : std::numeric_limits<uint64_t>::max();
  return StringExtension::ToULong(global.*window.from) <= installed && installed <= last &&
         (game.includesEndTime || installed != last);
}
bool MiniGameModel::IsShowed() const {
  const auto record = Record();
  return (record.clickedEnterBtn && **record.clickedEnterBtn) || (record.played && **record.played);
}
void MiniGameModel::SetClickedEnterBtn() const {
  if (auto* clicked = Record().clickedEnterBtn) *clicked = true;
}
bool MiniGameModel::IsFirstSelectGame() const { return LittleGameManager::Instance()->GetFirstGameType() == game.type; }
bool MiniGameModel::GameIsUnlocked() const {
  if (IsFirstSelectGame()) return true;
  if (LittleGameManager::Instance()->GetOpenedGameModels().size() == 1 && IsOpen()) return true;
  return Currency::Get().MainLevel() >= GameConfigManager::Instance()->GlobalConfig().LittlegameUnlock;
}
bool MiniGameModel::AwaitsFirstWin(const Level& level) const {
  return GetLevelStatus(level.Id) == LevelStatus::UnLock &&
         (level.LevelType != kVip || IAPController::Instance()->HasPurchased());
}
bool MiniGameModel::IsReminder() const {
  return IsOpen() && (game.remindsLocked || GameIsUnlocked()) &&
         std::ranges::any_of(Levels(), [&](auto* row) { return AwaitsFirstWin(*row); });
}
bool MiniGameModel::IsVIPReminder() const {
  return IsOpen() &&
         std::ranges::any_of(Levels(ELittleGameTabType::Vip), [&](auto* row) { return AwaitsFirstWin(*row); });
}
int32_t MiniGameModel::GetGameOrder() const {
  return LittleGameCommonConfigManager::Instance()->GetOrderByGameType(int32_t(game.type));
}
std::string MiniGameModel::IconName(int32_t kind) const {
  return Format("LittleGameAtlas/ui_MiniGame_{0}_icon{1}", game.icon, kind);
}

const ViewKind& MiniGameModel::Page() const { return kViewKind<LittleGameScrollView>; }

std::vector<const MiniGameLevel*> MiniGameModel::Levels(ELittleGameTabType tab) const {
  auto levels = Levels();
  std::erase_if(levels, [&](auto* row) { return row->LevelType != int32_t(tab); });
  StableSort(levels, [](auto* a, auto* b) { return a->SortId < b->SortId; });
  return levels;
}
const MiniGameLevel* MiniGameModel::Find(int32_t level) const {
  for (auto* row : Levels())
    if (row->Id == level) return row;
  return nullptr;
}
int32_t MiniGameModel::GetUnlockLevel(const Level& level) const {
  return IsFirstSelectGame() ? level.UnlockLevel : level.UnlockLevel2;
}
LevelStatus MiniGameModel::GetLevelStatus(int32_t level) const {
  if (GetPassTimes(level) > 0) return LevelStatus::Passed;
  auto* row = Find(level);
  const int32_t unlock = row ? GetUnlockLevel(*row) : std::numeric_limits<int32_t>::max();
  if (unlock < 1 || Currency::Get().MainLevel() < unlock) return LevelStatus::Lock;
  return row->UnlockPreLevel == 0 || GetPassTimes(row->UnlockPreLevel) > 0 ? LevelStatus::UnLock : LevelStatus::Lock;
}
bool MiniGameModel::CanEnterFree(int32_t level) const {
  auto* row = Find(level);
  if (row && row->LevelType == kVip) return true;
  auto* used = Record().freePlayCount;
  return !used || **used < FreePlaysADay();
}
int32_t MiniGameModel::GetNextPlayLevelId(int32_t level) const {
  auto* row = Find(level);
  if (!row) return 0;
  const auto levels = Levels(ELittleGameTabType(row->LevelType));
  const auto at = std::ranges::find(levels, row);
  return at == levels.end() || at + 1 == levels.end() ? 0 : at[1]->Id;
}
std::string MiniGameModel::GetTitle(const Level& level) const {
  return FilledText("UI_ASMR_level_id", level.ShowLevel);
}
std::string MiniGameModel::GetAvatarInfoString(int32_t id) const {
  for (auto tab : {ELittleGameTabType::Normal, ELittleGameTabType::Vip})
    for (auto* row : Levels(tab))
      if (std::ranges::find(row->UnlockAvatar, id) != row->UnlockAvatar.end()) {
        auto& texts = LocalizationManager::Instance();
        return texts.GetLocalizedStringWithFormats(
            tab == ELittleGameTabType::Normal ? "UI_littlegame_avatar_normal" : "UI_littlegame_avatar_vip",
            {texts.GetLocalizedString(game.name), row->ShowLevel});
      }
  return {};
}

void MiniGameModel::Begin(int32_t level, LevelEntry how) {
  LittleGameManager::Instance()->Begin(how);
  helped_ = false;
  lost_ = 0;
  current_ = level;
  const auto record = Record();
  if (record.enterTimes) record.enterTimes->Set(level, record.enterTimes->Get(level) + 1);
  if (record.played) *record.played = true;
  if (how != LevelEntry::Video) CountReplay(level);
}
void MiniGameModel::CountReplay(int32_t level) {
  auto* used = Record().freePlayCount;
  auto* row = Find(level);
  if (used && row && row->LevelType == kNormal && GetPassTimes(level) > 0) ++*used;
}
bool MiniGameModel::Replay(int32_t level) {
  if (!CanEnterFree(level) && GetPassTimes(level) > 0) return false;
  CountReplay(level);
  return true;
}
void MiniGameModel::EnterLevel(int32_t level, LevelEntry how, bool force) {
  Begin(level, how);
  Main::Game()->Fsm().ChangeState(game.state, ParamOf(level), force);
  TellEntry(level, how);
}
void MiniGameModel::TellEntry(int32_t level, LevelEntry how) const {
  auto* row = Find(level);
  BiUtil::SendGameEvent(game.enter, level, row ? row->LevelType : kNormal, EntryNumber(level), NameOf(how));
}
Task<bool> MiniGameModel::WatchVideo() const {
  auto& videos = AdLogicManager::Instance();
  if (!videos.ShouldShowRV(game.ad)) {
    const bool tomorrow = videos.IsRewardCountdMeetCap(game.ad);
    OpenNotice({.text = tomorrow ? "&key.UI_dailygift_finish" : "&key.UI_button_loading_ADS"});
    co_return false;
  }
  co_return co_await ::WatchVideo(game.ad);
}
Task<> MiniGameModel::EnterByVideo(int32_t level) {
  if (!co_await WatchVideo()) co_return;
  OnAdSuc(level);
  EnterLevel(level, LevelEntry::Video);
}
Task<> MiniGameModel::Start() {
  BiUtil::SendGameEvent(BiUtil::GameEventAsmrOpenChoose, EnumName(game.type));
  LittleGameManager::Instance()->SetFirstGameType(game.type);
  LobbyTaskSystem::Instance()->BreakTaskList();
  co_await NextFrame();
  co_await NextFrame();
  EnterLevel(1, LevelEntry::Play);
}
BiUtil::ItemChangeReasonArgs MiniGameModel::ReasonOf(int32_t level) const {
  return {.reason = game.reason, .data1 = std::to_string(level)};
}
std::vector<ItemData> MiniGameModel::Win(int32_t level) {
  std::vector<ItemData> won;
  LittleGameManager::Instance()->ForgetRewarded();
  BookTogether([&] {
    auto* row = Find(level);
    const bool first = GetPassTimes(level) == 0;
    if (!first)
      LittleGameManager::Instance()->RewardAvatar(level, game.head);
    else if (row)
      LittleGameManager::Instance()->UnLockAvatar(row->UnlockAvatar);
    CountPass(level);
    if (first && row) won = CommonUtils::AsGranted(Rewards(row->LevelRewards, row->LevelRewardsAmount));
    if (!won.empty()) PendingReward::Put(won, ReasonOf(level));
  });
  return won;
}
std::string MiniGameModel::ResultType() const {
  return NameOf(LittleGameManager::Instance()->GetEnterType()) + std::string(helped_ ? "_rv" : "");
}
void MiniGameModel::SendResultBi(std::string_view result) const {
  BiUtil::SendGameEvent(game.result, current_, result, lost_, ResultType());
}
void MiniGameModel::NewDay() const {
  if (auto* used = Record().freePlayCount) *used = 0;
}
