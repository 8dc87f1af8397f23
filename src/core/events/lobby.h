#pragma once
#include "core/enums/lobby.h"
#include "core/events.h"

struct Guide;

// The lobby, its pages and what opens from it.

struct GuideFinishEvent : GameEvent<"GuideFinish"> {
  const Guide* Config = nullptr;
};

struct GuideStartEvent : GameEvent<"GuideStart"> {
  const Guide* Config = nullptr;
};

struct JumpToLobbyNavigationTypeEvent : GameEvent<"JumpToLobbyNavigationType"> {
  UILobbyNavigationBarViewUIType type = UILobbyNavigationBarViewUIType::Main;
};

struct LivesBankDataRefreshEvent : GameEvent<"LivesBankDataRefresh"> {
  bool isAdd = false;
};

struct LobbyMainShowStateEvent : GameEvent<"LobbyMainShowState"> {
  bool enable = false;
};

struct LobbyNavigationActiveTypeEvent : GameEvent<"LobbyNavigationActiveType"> {
  UILobbyNavigationBarViewUIType type = UILobbyNavigationBarViewUIType::Main;
  bool tapped = false;  // true: the player tapped its tab; false: the game switched to it
};

struct RefreshMailEvent : GameEvent<"RefreshMail"> {
  int32_t MailCount = 0;  // unread
};

namespace EventName {
inline constexpr char AvatarGiftActive[] = "AvatarGiftActive";
inline constexpr char LobbyRefreshShow[] = "LobbyRefreshShow";  // delivered immediately
inline constexpr char PortraitChange[] = "PortraitChange";
inline constexpr char SupportRedPointRefresh[] = "SupportRedPointRefresh";
}  // namespace EventName
