#pragma once
#include "config/hub/modules/one_line.h"
#include "config/mini_game_config_managers.h"
#include "minigames/hub/mini_game_model.h"
#include "minigames/oneline/figure.h"

namespace OneLine {

using Model = PuzzleModel<StorageOneLine, Config::OneLineConfigManager, OneLineConfig::Model>;
extern const MiniGame kGame;

Figure LoadFigure(int32_t resource);  // throws when there is none that can be drawn

}  // namespace OneLine
