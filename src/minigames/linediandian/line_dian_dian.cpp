#include "minigames/linediandian/line_dian_dian.h"

#include <algorithm>

#include "engine/ui/ui_rect.h"
#include "minigames/hub/little_game_manager.h"

using namespace engine;

namespace LineDianDian {

constexpr MiniGame kGame{
    .type = ELittleGameType::LineDianDian,
    .state = FsmStateType::LineDianDian,
    .ad = eAdReward::LineDianDian,
    .enter = BiUtil::GameEventPointToPointEnterLevel,
    .result = BiUtil::GameEventPointToPointExitLevel,
    .head = BiUtil::GameEventPointToPointHead,
    .reason = BiUtil::ItemChangeReason::PointToPoint,
    .key = "LineDianDian",
    .icon = "LineDianDian",
    .entry = "UIMain_Button_LineDianDian_Icon",
    .name = "UI_littlegame_enter_point",
    .atlas = "LineDianDianAtlas",
    .next = GuideTargetType::LineDianDianContinueBtn,
    .won = GuideTrigger::LineDianDianSucOpen,
    .android = {&Game::Global::LineDianDianInstallAtAndroid, &Game::Global::LineDianDianInstallAndroidBefore},
    .ios = {&Game::Global::LineDianDianInstallAtIos, &Game::Global::LineDianDianInstallIosBefore}};
static const bool joined = RegisterMiniGame<Model>(kGame);

std::vector<Ref<Node>> DotsOf(Node& level) {
  std::vector<Ref<Node>> dots;
  if (auto items = level.Find("item"))
    for (auto& dot : items->Children()) dots.push_back(dot);
  return dots;
}
DotsGame GameOf(Node& board, const std::vector<Ref<Node>>& nodes) {
  std::vector<DotsGame::Dot> dots;
  std::vector<std::string> groups;
  for (auto& node : nodes) {
    const auto group = std::ranges::find(groups, node->Name()) - groups.begin();
    if (size_t(group) == groups.size()) groups.push_back(node->Name());
    dots.push_back({board.ToLocal(node->WorldPosition()).xy(), int32_t(group)});
  }
  return {dots, board.Rectangle()->Area()};
}

}  // namespace LineDianDian
