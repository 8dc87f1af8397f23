#pragma once
#include "config/hub/modules/one_line.h"
#include "config/mini_game_config_managers.h"
#include "minigames/hub/mini_game_model.h"
#include "minigames/oneline/figure.h"

namespace OneLine {

using Model = PuzzleModel<StorageOneLine, Config::OneLineConfigManager, OneLineConfig::Model>;
extern const MiniGame kGame;

Figure LoadFigure(int32_t resource);  // throws if there is none or it can't be drawn

}  // namespace OneLine
