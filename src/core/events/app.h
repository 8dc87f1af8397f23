#pragma once
#include "core/events.h"

// The app as a whole.

enum class EActivityType : int32_t;

// Raised when live events have changed: their list, their state (one has begun or ended), or what they show.
struct ActivityUpdateEvent : GameEvent<"ACTIVITY_UPDATE"> {
  EActivityType activity{};  // the event that changed; NONE: any of them may have
};

struct DownloadFileError : GameEvent<"DOWNLOAD_ERROR"> {};     // alone: not raised; downloads report to their callers
struct DownloadFinishEvent : GameEvent<"DOWNLOAD_FINISH"> {};  // alone: no listener yet; a burst of downloads is over
struct OnApplicationPauseEvent : GameEvent<"OnApplicationPause"> {
  bool pause = false;  // false: the app has returned to the foreground
  int64_t away = 0;    // on return: ms spent away, by the device's clock, which also runs while the phone sleeps
};

struct PrivacyAcceptedEvent : GameEvent<"PRIVACY_ACCEPTED"> {};
struct PrivacyRefusedEvent : GameEvent<"PRIVACY_REFUSED"> {};  // alone: for a consent service that allows refusal
struct ScreenOrientationChangedEvent : GameEvent<"SCREEN_ORIENTATION_CHANGED"> {};  // alone: layouts adapt without it

namespace EventName {
inline constexpr char LANGUAGE_CHNAGE[] = "LANGUAGE_CHNAGE";
inline constexpr char LOGIN_SUCCESS[] = "LOGIN_SUCCESS";  // delivered immediately
inline constexpr char OnConfigHubUpdated[] = "OnConfigHubUpdated";
inline constexpr char POPUP_CLOSE[] = "POPUP_CLOSE";
}  // namespace EventName
