#pragma once
#include "config/hub/modules/pipe.h"
#include "config/mini_game_config_managers.h"
#include "engine/scene/node.h"
#include "minigames/hub/mini_game_model.h"
#include "minigames/pipe/pipe_game.h"

namespace Pipe {

using Model = PuzzleModel<StoragePipe, Config::PipeConfigManager, PipeConfig::Model>;
extern const MiniGame kGame;

// On the root of a piece, and on each of its openings.
class PipeWrap : public engine::Component {};
class Connector : public engine::Component {
 public:
  engine::Setting<int32_t> CType{0};  // ConnectorType
};
// The openings of a level's template, in the units of the board on which it stands.
std::vector<engine::Ref<Connector>> ConnectorsOf(engine::Node& level);
PipeGame GameOf(engine::Node& board, const std::vector<engine::Ref<Connector>>& connectors);

}  // namespace Pipe
