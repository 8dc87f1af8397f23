#include "minigames/touch/touch.h"

#include <algorithm>

#include "config/feature_config_managers.h"
#include "config/game_config_manager.h"
#include "core/text/string_utils.h"
#include "engine/platform/platform.h"
#include "minigames/hub/little_game_manager.h"
#include "minigames/hub/screens.h"
#include "storage/common.h"

using namespace engine;

namespace FLG {

constexpr MiniGame kGame{.type = ELittleGameType::Asmr,
                         .state = FsmStateType::FLG,
                         .ad = eAdReward::ASMR,
                         .enter = BiUtil::GameEventAsmrEnterLevel,
                         .result = BiUtil::GameEventAsmrResult,
                         .head = BiUtil::GameEventAsmrHead,
                         .reason = BiUtil::ItemChangeReason::AsmrLevelRewards,
                         .key = "FLG",
                         .entry = "UIMain_Button_FLG_Icon",
                         .name = "UI_littlegame_enter_asmr",
                         .atlas = "FLGCommon",
                         .shop = ShopPartSource::asmr,
                         .remindsLocked = true,
                         .goesOn = false};
static const bool joined = RegisterMiniGame<Model>(kGame);

namespace {

StorageASMR& Storage() { return GetStorage<StorageASMR>(); }
Ref<StorageASMRLevelInfo> InfoOf(int32_t level) {
  for (auto info : Storage().levelInfos)
    if (info->id == level) return info;
  return nullptr;
}

}  // namespace

// For players who installed the app before the one-stroke game came, and have seen no other mini-game yet.
bool Model::IsOpen() const {
  auto& global = GameConfigManager::Instance()->GlobalConfig();
  const bool ios = Platform::Get().system.starts_with("iOS");
  const uint64_t installed = GetStorage<StorageCommon>().installedAt;
  return IsOffered() && !LittleGameManager::Instance()->IsShowed() && installed != 0 &&
         installed <= StringExtension::ToULong(ios ? global.OneLineInstallAtIos : global.OneLineInstallAtAndroid) &&
         !Storage().isPopGuide;
}
bool Model::IsShowedFLG() const { return Storage().levelInfos.Count() > 0; }
bool Model::IsOffered() const {
  auto group = ASMRConfig::Model::Instance().Group();
  return !group || group->Show;
}
int32_t Model::FreePlaysADay() const {
  auto free = ASMRConfig::Model::Instance().freeCount();
  return free ? free->Count : 0;
}
MiniGameRecord Model::Record() const {
  return {.played = &Storage().played, .freePlayCount = &Storage().freePlayCount, .enterTimes = &Storage().enterTimes};
}

std::vector<const MiniGameLevel*> Model::Levels() const {
  if (levels_.empty())
    for (auto& row : FLGConfigManager::Instance()->LevelList())
      levels_.push_back({.SortId = int32_t(levels_.size()),
                         .Id = row.Id,
                         .ShowLevel = std::to_string(row.SubID),
                         .LevelType = row.LevelType,
                         .Icon = row.Icon,
                         .UnlockAvatar = row.UnlockAvatar,
                         .UnlockLevel = row.UnlockLevelID,
                         .UnlockLevel2 = row.UnlockLevelID,
                         .UnlockPreLevel = row.UnlockPreLevel,
                         .LevelRewards = row.LevelRewardIds,
                         .LevelRewardsAmount = row.LevelRewardCnts});
  std::vector<const Level*> levels;
  for (auto& level : levels_) levels.push_back(&level);
  return levels;
}
int32_t Model::GetPassTimes(int32_t level) const {
  auto info = InfoOf(level);
  return info ? *info->passTime : 0;
}
void Model::Reach(int32_t level, int32_t percent) {
  auto info = InfoOf(level);
  if (!info) {
    info = Storage().levelInfos.Add(New<StorageASMRLevelInfo>());
    info->id = level;
  }
  if (info->maxComplete < percent) info->maxComplete = percent;
}
void Model::CountPass(int32_t level) {
  Reach(level, 100);
  auto info = InfoOf(level);
  info->isFinished = true;
  ++info->passTime;
}
BiUtil::ItemChangeReasonArgs Model::ReasonOf(int32_t level) const {
  auto reason = MiniGameModel::ReasonOf(level);
  reason.data2 = "100";
  reason.data3 = game.key;
  return reason;
}

std::vector<std::string> Model::Icons() const {
  if (!IsOpen()) return {};
  return {std::string("Common02Atlas/") + game.entry};
}
bool Model::Open(LobbyTurn turn, bool guided) {
  auto param = std::make_shared<LittleGameMainViewParam>();
  param->LittleGameType = game.type;
  param->turn = std::move(turn);
  param->hasGuide = guided;
  return OpenHub(std::move(param));
}

}  // namespace FLG
