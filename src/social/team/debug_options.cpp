#include "core/debug_values.h"
#include "social/team/team_manager.h"

[[maybe_unused]] static const bool help = AddDebugOptions(
    "[其它]公会", {Press("ClearPlayerHelpCD", "清除玩家帮助冷却", 0, [] { TheTeam().ClearPlayerHelpCD(); })});
