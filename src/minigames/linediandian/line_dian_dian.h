#pragma once
#include "config/hub/modules/line_dian_dian.h"
#include "config/mini_game_config_managers.h"
#include "minigames/hub/mini_game_model.h"
#include "minigames/linediandian/dots_game.h"

namespace LineDianDian {

using Model = PuzzleModel<StorageLineDianDian, Config::LineDianDianConfigManager, LineDianDianConfigHub::Model>;
extern const MiniGame kGame;

// The dots of a level's template, below its node "item". Two dots with the same name are a pair.
std::vector<engine::Ref<engine::Node>> DotsOf(engine::Node& level);
DotsGame GameOf(engine::Node& board, const std::vector<engine::Ref<engine::Node>>& dots);

}  // namespace LineDianDian
