/*
 * Lets code announce what happens to a team without knowing who listens. Most events are empty
 * types whose arrival is the whole message; only the badge choice and the created team carry data.
 */
#pragma once
#include <memory>
#include "core/events.h"

namespace wire {
// Declared by name only, which is enough for the shared_ptr below; code that reads the team's
// fields needs the full definition.
class TeamInfoWithMembers;
}

struct TeamAskHelpSuccessEvent : GameEvent<"TEAM_ASK_HELP_SUCCESS"> {};
struct TeamCreateOnSetBadgeEvent : GameEvent<"TEAM_CREATE_ON_SET_BADGE"> {
  int32_t badge = 0;
};

struct TeamCreateEvent : GameEvent<"TEAM_CREATE_SUCCESS"> {
  // Null unless the sender sets it.
  std::shared_ptr<const wire::TeamInfoWithMembers> teamInfo;
};

struct TeamGetTipsInfoSuccessEvent : GameEvent<"TEAM_GET_TIPS_INFO_SUCCESS"> {};
struct TeamJoinTeamSuccessEvent : GameEvent<"TEAM_JOIN_TEAM_SUCCESS"> {};
struct TeamLeaveSuccessEvent : GameEvent<"TEAM_LEAVE_SUCCESS"> {};
struct TeamModifyPlayerNameSuccessEvent : GameEvent<"TEAM_MODIFY_PLAYER_NAME_SUCCESS"> {};
struct TeamNetworkConnectedEvent : GameEvent<"TEAM_NETWORK_CONNECTED"> {};
struct TeamNetworkDisconnectEvent : GameEvent<"TEAM_NETWORK_DISCONNECT"> {};
struct TeamSendHelpSuccessEvent : GameEvent<"TEAM_SEND_HELP_SUCCESS"> {};
struct TeamUpdatePlayerLevelSuccessEvent : GameEvent<"TEAM_UPDATE_PLAYER_LEVEL_SUCCESS"> {};
struct UITeamOpenModifyWindowEvent : GameEvent<"UI_TEAM_OPEN_MODIFY_WINDOW"> {};

namespace EventName {
inline constexpr char TEAM_KICK_OUT[] = "TEAM_KICK_OUT";
inline constexpr char TEAM_SEND_JOINPARTNER_SUCCESS[] = "TEAM_SEND_JOINPARTNER_SUCCESS";
}  // namespace EventName
