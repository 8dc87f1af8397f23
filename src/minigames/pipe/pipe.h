#pragma once
#include "config/hub/modules/pipe.h"
#include "config/mini_game_config_managers.h"
#include "engine/scene/node.h"
#include "minigames/hub/mini_game_model.h"
#include "minigames/pipe/pipe_game.h"

namespace Pipe {

using Model = PuzzleModel<StoragePipe, Config::PipeConfigManager, PipeConfig::Model>;
extern const MiniGame kGame;

// PipeWrap marks the root of a piece, Connector each of its openings.
class PipeWrap : public engine::Component {};
class Connector : public engine::Component {
 public:
  engine::Setting<int32_t> CType{0};  // ConnectorType
};
// The openings of a level's template. GameOf converts them to the coordinates of the board. Lines stay within `area`,
// or else on the board.
std::vector<engine::Ref<Connector>> ConnectorsOf(engine::Node& level);
PipeGame GameOf(engine::Node& board, const std::vector<engine::Ref<Connector>>& connectors,
                engine::Ref<engine::Node> area = nullptr);

}  // namespace Pipe
