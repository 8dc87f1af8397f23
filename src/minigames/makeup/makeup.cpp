#include "minigames/makeup/makeup.h"

#include <algorithm>

#include "config/filled_text.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "engine/data/text.h"
#include "minigames/hub/little_game_manager.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace MakeUp {

constexpr MiniGame kGame{.type = ELittleGameType::MakeUp,
                         .state = FsmStateType::MakeUp,
                         .ad = eAdReward::MakeUp,
                         .enter = BiUtil::GameEventMakeoverEnterLevel,
                         .result = BiUtil::GameEventMakeoverExitLevel,
                         .head = BiUtil::GameEventMakeoverPipesHead,
                         .reason = BiUtil::ItemChangeReason::Makerover,
                         .key = "MakeUp",
                         .icon = "Makeup",
                         .entry = "UIMain_Button_Makeup_Icon",
                         .name = "UI_littlegame_enter_makeup",
                         .atlas = "MakeUpListAtlas",
                         .scene = "MakeUpAtlas",
                         .next = GuideTargetType::MakeUpContinueBtn,
                         .won = GuideTrigger::MakeUpSucOpen,
                         .android = {&Game::Global::MakeUpInstallAtAndroid, &Game::Global::MakeUpInstallAndroidBefore},
                         .ios = {&Game::Global::MakeUpInstallAtIos, &Game::Global::MakeUpInstallIosBefore}};
static const bool joined = RegisterMiniGame<Model>(kGame);

namespace {
Config::MakeUpConfigManager& Tables() { return *Config::MakeUpConfigManager::Instance(); }
}  // namespace

bool Model::GroupIsComplete(int32_t group) const {
  return group == 0 || GetStorage<StorageMakeUp>().passGroupIds.Contains(group);
}
int32_t Model::GetGroupUnlockLevel(GroupRow group) const {
  return IsFirstSelectGame() ? group->UnlockLevel : group->UnlockLevel2;
}
bool Model::GroupIsOpen(GroupRow group) const {
  return Currency::Get().MainLevel() >= GetGroupUnlockLevel(group) && GroupIsComplete(group->UnlockGroupId);
}
GroupRow Model::GetNextGroup(int32_t level, int32_t group) const {
  auto game = Tables().GetGameCfg(level);
  if (!game) return nullptr;
  auto at = std::ranges::find(game->GroupIds, group);
  if (at == game->GroupIds.end() || at + 1 == game->GroupIds.end()) return nullptr;
  return Tables().GetGroup(at[1]);
}
bool Model::LevelIsPassed(int32_t level) const {
  auto game = Tables().GetGameCfg(level);
  return GetPassTimes(level) > 0 ||
         (game && std::ranges::all_of(game->MainGroupIds, [&](int32_t id) { return GroupIsComplete(id); }));
}
MiniGameModel::Progress Model::GetProgress(const MiniGameLevel& level) const {
  auto game = Tables().GetGameCfg(level.Id);
  if (GetPassTimes(level.Id) > 0 || !game || game->MainGroupIds.empty()) return {1, "100%"};
  const auto done = std::ranges::count_if(game->MainGroupIds, [&](int32_t id) { return GroupIsComplete(id); });
  return {float(done) / float(game->MainGroupIds.size()), ProgressText(done, game->MainGroupIds.size())};
}
bool Model::AwaitsFirstWin(const MiniGameLevel& level) const {
  auto game = Tables().GetGameCfg(level.Id);
  return PuzzleModel::AwaitsFirstWin(level) && game && std::ranges::any_of(game->GroupIds, [&](int32_t id) {
           auto group = Tables().GetGroup(id);
           return group && !GroupIsComplete(id) && GroupIsOpen(group);
         });
}

Model::Passed Model::WinGroup(int32_t level, int32_t group) {
  Passed passed;
  BookTogether([&] {
    auto& done = GetStorage<StorageMakeUp>().passGroupIds;
    if (!done.Contains(group)) done.Add(group);
    if (LevelIsPassed(level)) {
      passed.first = GetPassTimes(level) == 0;  // maybe by a repeated group, if an update has removed the missing one
      passed.counts = passed.first || Tables().IsLastGroupInLevel(group);
      if (passed.counts)
        passed.won = Win(level);
      else
        CountPass(level);
    }
  });
  return passed;
}
void Model::SendResultBi(std::string_view result) const {
  BiUtil::SendGameEvent(game.result, GetCurPlayLevel(), result, GroupId, ResultType());
}
void Model::TellSkip() const {
  BiUtil::SendGameEvent(BiUtil::GameEventMakeoverClickSkip, GetCurPlayLevel(), GroupId, ResultType());
}

}  // namespace MakeUp
