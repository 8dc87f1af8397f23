/*
 * Describes this minigame in one constant, registers it with the hub during static initialisation,
 * and turns a resource number into a figure that has passed Build's checks.
 */
#include "minigames/oneline/one_line.h"

#include <stdexcept>

#include "engine/data/text.h"
#include "engine/scene/asset.h"
#include "minigames/hub/little_game_manager.h"

using namespace engine;

namespace OneLine {

// The header's extern declaration gives this external linkage, which constexpr alone would not;
// screen.cpp needs it as a template argument.
constexpr MiniGame kGame{
    .type = ELittleGameType::OneLine,
    .state = FsmStateType::OneLine,
    .ad = eAdReward::OneLine,
    .enter = BiUtil::GameEventLineEnterLevel,
    .result = BiUtil::GameEventLineExitLevel,
    .head = BiUtil::GameEventLineHead,
    .reason = BiUtil::ItemChangeReason::LineStreak,
    .key = "OneLine",
    .icon = "OneLine",
    .entry = "UIMain_Button_Oneline_Icon",
    .name = "UI_littlegame_enter_1line",
    .atlas = "OneLine",
    .next = GuideTargetType::OnelineContinueBtn,
    .won = GuideTrigger::OnelineSucOpen,
    .android = {&Game::Global::OneLineInstallAtAndroid, &Game::Global::OneLineInstallAndroidBefore},
    .ios = {&Game::Global::OneLineInstallAtIos, &Game::Global::OneLineInstallIosBefore}};
static const bool joined = RegisterMiniGame<Model>(kGame);

Figure LoadFigure(int32_t resource) {
  auto file = LoadAsset<TextAsset>(Format("OneLine/Config/{0}", resource));
  if (!file) throw std::runtime_error("no such figure");
  Figure figure;
  // Read returns the fault as text, so a partly built figure ends in an exception instead of
  // reaching the caller.
  if (auto fault = figure.Read(file->Text()); !fault.empty()) throw std::runtime_error(fault);
  return figure;
}

}  // namespace OneLine
