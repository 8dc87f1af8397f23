#include "minigames/cooking/cooking.h"

#include "config/filled_text.h"
#include "config/localization_manager.h"
#include "core/services/analytics_service.h"
#include "engine/data/text.h"
#include "minigames/hub/little_game_manager.h"

using namespace engine;

namespace MiniCooking {

constexpr MiniGame kGame{
    .type = ELittleGameType::MiniCooking,
    .state = FsmStateType::MiniCooking,
    .ad = eAdReward::MiniCooking,
    .enter = BiUtil::GameEventMinicookingEnterLevel,
    .result = BiUtil::GameEventMinicookingExitLevel,
    .head = BiUtil::GameEventMinicookingPipesHead,
    .reason = BiUtil::ItemChangeReason::Minicooking,
    .key = "MiniCooking",
    .icon = "Cooking",
    .entry = "UIMain_Button_Cooking_Icon",
    .name = "UI_littlegame_enter_minicooking",
    .atlas = "MiniCookingAtlas",
    .closesOnOutsideTap = false,
    .android = {&Game::Global::MiniCookingInstallAtAndroid, &Game::Global::MiniCookingInstallAndroidBefore},
    .ios = {&Game::Global::MiniCookingInstallAtIos, &Game::Global::MiniCookingInstallIosBefore}};
static const bool joined = RegisterMiniGame<Model>(kGame);

int32_t Model::GetPassTimes(int32_t level) const {
  for (auto record : GetStorage<StorageMiniCooking>().levels)
    if (record->id == level) return record->passTime;
  return 0;
}
void Model::CountPass(int32_t level) {
  for (auto record : GetStorage<StorageMiniCooking>().levels)
    if (record->id == level) ++record->passTime;
}
void Model::SendResultBi(std::string_view result) const {
  auto* level = Find(GetCurPlayLevel());
  const int32_t progress = result == "pass" || !level ? 100 : Kitchen(*level).Progress();
  BiUtil::SendGameEvent(game.result, GetCurPlayLevel(), result, Format("{0}%", progress), ResultType());
}

std::string Model::GetTitle(const MiniGameLevel& level) const {
  return LocalizationManager::Instance().GetLocalizedString(Kitchen(level).Config().Name);
}
std::string Model::GetListTitle(const MiniGameLevel& level) const {
  return MiniGameModel::GetTitle(level) + " " + GetTitle(level);
}
MiniGameModel::Progress Model::GetProgress(const MiniGameLevel& level) const {
  const int32_t progress = Kitchen(level).MainProgress();
  return {float(progress) / 100, Percent(progress)};
}
// Leaves the name out if the task was only to earn money.
MiniGameModel::Feat Model::GetFeat(const MiniGameLevel& level) const {
  const Kitchen::Goal goal = Kitchen(level).Main();
  if (!goal.task) return {};
  return {.name = EarnsMoney(*goal.task) ? std::string() : GetTitle(level),
          .icon = Format("{0}/{1}", game.atlas, goal.task->Icon),
          .count = goal.target};
}

}  // namespace MiniCooking
