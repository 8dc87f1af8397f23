#pragma once
#include "core/events.h"

// The app as a whole.

enum class EActivityType : int32_t;

// Live events have changed: another list, a time that has begun, or what they show.
struct ActivityUpdateEvent : GameEvent<"ACTIVITY_UPDATE"> {
  EActivityType activity{};  // the one that has; none: any may have
};

struct DownloadFileError : GameEvent<"DOWNLOAD_ERROR"> {};     // alone: downloads answer who asked
struct DownloadFinishEvent : GameEvent<"DOWNLOAD_FINISH"> {};  // alone: once a burst of downloads is over
struct OnApplicationPauseEvent : GameEvent<"OnApplicationPause"> {
  bool pause = false;  // false: it is back
  int64_t away = 0;    // then: how long it was, in ms of the device's clock, which also goes on while a phone sleeps
};

struct PrivacyAcceptedEvent : GameEvent<"PRIVACY_ACCEPTED"> {};
struct PrivacyRefusedEvent : GameEvent<"PRIVACY_REFUSED"> {};  // alone: for a consent service that can say no
struct ScreenOrientationChangedEvent : GameEvent<"SCREEN_ORIENTATION_CHANGED"> {};  // alone: screens lay themselves out

namespace EventName {
inline constexpr char LANGUAGE_CHNAGE[] = "LANGUAGE_CHNAGE";
inline constexpr char LOGIN_SUCCESS[] = "LOGIN_SUCCESS";  // delivered at once
inline constexpr char OnConfigHubUpdated[] = "OnConfigHubUpdated";
inline constexpr char POPUP_CLOSE[] = "POPUP_CLOSE";
}  // namespace EventName
