#include "core/debug_values.h"
#include "net/api_manager.h"
#include "net/protocol/team_api.pb.h"

[[maybe_unused]] static const bool help =
    AddDebugOptions("[其它]公会", {Press("ClearPlayerHelpCD", "清除玩家帮助冷却", 0, [] {
                      wire::CTeamDebug ask;
                      ask.set_action_type(wire::TEAM_DEBUG_ACTION_CLEAR_HELP_CD);
                      APIManager::Instance().Send<wire::CTeamDebug, wire::STeamDebug>(ask);
                    })});
