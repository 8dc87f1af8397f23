#include "minigames/pipe/pipe.h"

#include <algorithm>

#include "engine/ui/ui_rect.h"
#include "minigames/hub/little_game_manager.h"

using namespace engine;

namespace Pipe {

GAME_COMPONENT(PipeWrap);
GAME_COMPONENT(Connector);

constexpr MiniGame kGame{.type = ELittleGameType::Pipe,
                         .state = FsmStateType::Pipe,
                         .ad = eAdReward::Pipe,
                         .enter = BiUtil::GameEventWaterPipesEnterLevel,
                         .result = BiUtil::GameEventWaterPipesExitLevel,
                         .head = BiUtil::GameEventWaterPipesHead,
                         .reason = BiUtil::ItemChangeReason::WaterPipes,
                         .key = "Pipe",
                         .icon = "Pipe",
                         .entry = "UIMain_Button_Pipe_Icon",
                         .name = "UI_waterpipes_name",
                         .atlas = "PipeAtlas",
                         .next = GuideTargetType::PipeContinueBtn,
                         .won = GuideTrigger::PipeSucOpen,
                         .android = {&Game::Global::PipeInstallAtAndroid, &Game::Global::PipeInstallAndroidBefore},
                         .ios = {&Game::Global::PipeInstallAtIos, &Game::Global::PipeInstallIosBefore}};
static const bool joined = RegisterMiniGame<Model>(kGame);

std::vector<Ref<Connector>> ConnectorsOf(Node& level) {
  std::vector<Ref<PipeWrap>> pieces;
  level.CollectBelow(pieces, false);
  std::vector<Ref<Connector>> all;
  for (auto& piece : pieces) piece->node()->CollectBelow(all, false);
  return all;
}
PipeGame GameOf(Node& board, const std::vector<Ref<Connector>>& connectors, Ref<Node> area) {
  std::vector<PipeGame::Connector> openings;
  Ref<PipeWrap> piece;
  int32_t pieces = 0;
  for (auto& connector : connectors) {
    auto own = connector->node()->GetAbove<PipeWrap>();
    if (own != piece) piece = own, ++pieces;
    // Openings are larger in the first levels.
    const Rect seen = connector->node()->Rectangle()->Area();
    const Vec2 center = board.ToLocal(connector->node()->WorldPosition()).xy(),
               rim = board.ToLocal(connector->node()->ToWorld({seen.Right(), seen.Center().y, 0})).xy();
    openings.push_back({center, ConnectorType(*connector->CType), pieces, std::max(kReach, (rim - center).Length())});
  }
  if (!area) return {openings, board.Rectangle()->Area()};
  const Rect own = area->Rectangle()->Area();
  const Vec2 low = board.ToLocal(area->ToWorld({own.x, own.y, 0})).xy(),
             high = board.ToLocal(area->ToWorld({own.Right(), own.Top(), 0})).xy();
  return {openings, Rect{low.x, low.y, high.x - low.x, high.y - low.y}};
}

}  // namespace Pipe
