#pragma once
#include <memory>
#include "core/events.h"

namespace wire {
class TeamInfoWithMembers;
}

// Teams.

struct TeamAskHelpActiveEvent : GameEvent<"TEAM_ASK_HELP_ACTIVE"> {};
struct TeamAskHelpSuccessEvent : GameEvent<"TEAM_ASK_HELP_SUCCESS"> {};
struct TeamChatMessageClearEvent : GameEvent<"TEAM_CHAT_MESSAGE_CLEAR"> {};
struct TeamClosePopupMainUIEvent : GameEvent<"TEAM_CLOSE_POPUP_MAIN_UI"> {};

struct TeamCreateOnSetBadgeEvent : GameEvent<"TEAM_CREATE_ON_SET_BADGE"> {
  int32_t badge = 0;
};

struct TeamCreateEvent : GameEvent<"TEAM_CREATE_SUCCESS"> {
  std::shared_ptr<const wire::TeamInfoWithMembers> teamInfo;
};

struct TeamErrorEvent : GameEvent<"TEAM_ERROR"> {
  int32_t errNo = 0;  // a number of wire::ErrorCode
  std::string errMsg;
};

struct TeamGetHelpListSuccessEvent : GameEvent<"TEAM_GET_HELP_LIST_SUCCESS"> {};
struct TeamGetRecommendTeamsEvent : GameEvent<"TEAM_GET_RECOMMEND_TEAMS_SUCCESS"> {};
struct TeamGetTeamChatsSuccessEvent : GameEvent<"TEAM_GET_TEAM_CHATS_SUCCESS"> {};
struct TeamGetTipsInfoSuccessEvent : GameEvent<"TEAM_GET_TIPS_INFO_SUCCESS"> {};
struct TeamHideMainUIEvent : GameEvent<"TEAM_HIDE_MAIN_UI"> {};

struct TeamHideMemberBubbleButtonsEvent : GameEvent<"TEAM_HIDE_MEMBER_BUBBLE_BUTTONS"> {
  int64_t showMemberId = 0;
};

struct TeamInputHasBadWordsEvent : GameEvent<"TEAM_INPUT_HAS_BAD_WORDS"> {};
struct TeamJoinTeamSuccessEvent : GameEvent<"TEAM_JOIN_TEAM_SUCCESS"> {};
struct TeamLeaveSuccessEvent : GameEvent<"TEAM_LEAVE_SUCCESS"> {};
struct TeamModifyPlayerNameSuccessEvent : GameEvent<"TEAM_MODIFY_PLAYER_NAME_SUCCESS"> {};
struct TeamModifyTeamSuccessEvent : GameEvent<"TEAM_MODIFY_TEAM_SUCCESS"> {};
struct TeamNetworkConnectedEvent : GameEvent<"TEAM_NETWORK_CONNECTED"> {};
struct TeamNetworkDisconnectEvent : GameEvent<"TEAM_NETWORK_DISCONNECT"> {};
struct TeamOpenMainUIEvent : GameEvent<"TEAM_OPEN_MAIN_UI"> {};
struct TeamOpenPopupMainUIEvent : GameEvent<"TEAM_OPEN_POPUP_MAIN_UI"> {};
struct TeamOpenTeamChatUIEvent : GameEvent<"TEAM_OPEN_TEAM_CHAT_UI"> {};
struct TeamOpenTeamLockUIEvent : GameEvent<"TEAM_OPEN_TEAM_LOCK_UI"> {};
struct TeamOpenTeamNoNetUIEvent : GameEvent<"TEAM_OPEN_TEAM_NO_NET_UI"> {};
struct TeamOpenTeamRecommendUIEvent : GameEvent<"TEAM_OPEN_TEAM_RECOMMEND_UI"> {};
struct TeamRefreshAskHelpTimerEvent : GameEvent<"TEAM_REFRESH_ASK_HELP_TIMER"> {};

struct TeamRefreshDetailEvent : GameEvent<"TEAM_REFRESH_DETAIL"> {
  std::shared_ptr<const wire::TeamInfoWithMembers> teamInfo;
};

struct TeamRefreshMyTeamEvent : GameEvent<"TEAM_REFRESH_MY_TEAM"> {};
struct TeamSearchResultEvent : GameEvent<"TEAM_SEARCH_RESULT"> {};
struct TeamSendChatSuccessEvent : GameEvent<"TEAM_SEND_CHAT_SUCCESS"> {};
struct TeamSendHelpSuccessEvent : GameEvent<"TEAM_SEND_HELP_SUCCESS"> {};
struct TeamUpdatePlayerLevelSuccessEvent : GameEvent<"TEAM_UPDATE_PLAYER_LEVEL_SUCCESS"> {};
struct UITeamCloseModifyWindowEvent : GameEvent<"UI_TEAM_CLOSE_MODIFY_WINDOW"> {};
struct UITeamOpenModifyWindowEvent : GameEvent<"UI_TEAM_OPEN_MODIFY_WINDOW"> {};

namespace EventName {
inline constexpr char TEAM_GET_PARTNERINVITE_LIST_SUCCESS[] = "TEAM_GET_PARTNERINVITE_LIST_SUCCESS";
inline constexpr char TEAM_KICK_OUT[] = "TEAM_KICK_OUT";
inline constexpr char TEAM_SEND_JOINPARTNER_SUCCESS[] = "TEAM_SEND_JOINPARTNER_SUCCESS";
inline constexpr char TEAM_SEND_PARTNERINVITE_SUCCESS[] = "TEAM_SEND_PARTNERINVITE_SUCCESS";
}  // namespace EventName
