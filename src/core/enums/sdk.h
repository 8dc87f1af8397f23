#pragma once
#include <cstdint>

// Constants for the platform's plug-ins: vibration, notifications, login, payments, ads, loading times.

enum class HapticTypes : int32_t {
  Selection,
  Success,
  Warning,
  Failure,
  Light,
  Medium,
  Heavy,
  None,
};

enum class VibrationType : int32_t {
  End = 1,
  Continuous = 2,
};

enum class MobileNotificationImportance : int32_t {
  None = 0,
  Low = 2,  // 1 is unused
  Default = 3,
  High = 4,
};

enum class PauseReasonMask : uint8_t {
  BindFacebook = 1,  // the values are bits
  LikeUs = 2,
  RateUs = 4,
  Pay = 8,
  Share = 16,
};

enum class iOSATTManagerNeedTrackingType : int32_t {
  NONE_NEEDED,
  NEED,
  ALREADY,  // player has answered
};

namespace Ombrel::Constants {
inline constexpr int32_t kUnknownService = 0;
inline constexpr int32_t kOSUtilService = 1;
inline constexpr int32_t kPayService = 2;
inline constexpr int32_t kUserLoginService = 3;
inline constexpr int32_t kAdsService = 4;
inline constexpr int32_t kDataStatService = 5;
inline constexpr int32_t kLogService = 6;
inline constexpr int32_t kErrorSuccess = 0;
inline constexpr int32_t kErrorHasInProgress = 1;
inline constexpr int32_t kErrorNetworkError = 2;
inline constexpr int32_t kErrorUserCanceled = 3;
inline constexpr int32_t kErrorParameterError = 4;
inline constexpr int32_t kErrorUnknown = 5;
inline constexpr int32_t kErrorPluginMalformed = 6;
inline constexpr int32_t kErrorNotSupported = 7;
inline constexpr int32_t kErrorChannelError = 8;
inline constexpr int32_t kErrorNotInitialize = 9;
inline constexpr int32_t kErrorNotLogin = 10;
inline constexpr int32_t kErrorTokenExpired = 11;
inline constexpr int32_t kErrorTargetNotFound = 12;
inline constexpr int32_t kErrorDelayed = 13;
inline constexpr int32_t kErrorNotReady = 14;
inline constexpr int32_t kErrorAppleCredentialsRevoked = 15;
inline constexpr int32_t kLoginStatusNotLogin = 0;
inline constexpr int32_t kLoginStatusGuestLogin = 1;
inline constexpr int32_t kLoginStatusUserLogin = 2;
inline constexpr int32_t kLoginStatusUnknown = 3;
inline constexpr int32_t kUserPermissionLoginToken = 1;
inline constexpr int32_t kUserPermissionBasicInfo = 2;
inline constexpr int32_t kUserPermissionPublish = 3;
inline constexpr int32_t kUserPermissionFriendList = 4;
inline constexpr int32_t kProductTypeSubscript = 1;
inline constexpr int32_t kProductTypeConsume = 2;
inline constexpr int32_t kProductTypeUnknown = 3;
inline constexpr int32_t kMessageTypeLoginOver = 1;
inline constexpr int32_t kMessageTypeLogoutOver = 2;
inline constexpr int32_t kMessageTypeRefreshUserInfoOver = 3;
inline constexpr int32_t kMessageTypeChangePermissionOver = 4;
inline constexpr int32_t kMessageTypePayOver = 5;
inline constexpr int32_t kMessageTypeRestoreOver = 6;
inline constexpr int32_t kMessageTypeConsumeOver = 7;
inline constexpr int32_t kMessageTypeGetUnfinishedOver = 8;
inline constexpr int32_t kMessageTypeGetProductListOver = 9;
inline constexpr int32_t kMessageTypeAdsLoaded = 10;
inline constexpr int32_t kMessageTypeAdsWatched = 11;
inline constexpr int32_t kMessageTypeAdsPlayFinished = 12;
inline constexpr int32_t kMessageTypeAdsAvailabilityChanged = 13;
inline constexpr int32_t kMessageTypeNetworkStatusChanged = 14;
inline constexpr int32_t kAdsTypeUnknown = 0;
inline constexpr int32_t kAdsTypeInterstitial = 1;
inline constexpr int32_t kAdsTypeRewardVideo = 2;
inline constexpr int32_t kAdsTypeCrossPromotion = 3;
inline constexpr int32_t kAdsTypeBanner = 4;
inline constexpr int32_t kAdsTypeOfferWall = 5;
inline constexpr int32_t kAdsTypeCount = 6;  // 6, because this list lacks MREC
inline constexpr int32_t kUrgentLevelCrash = 1;
inline constexpr int32_t kUrgentLevelError = 2;
inline constexpr int32_t kUrgentLevelWarning = 3;
inline constexpr int32_t kUrgentLevelDefect = 4;
inline constexpr int32_t kNetworkStatusUnknown = 0;
inline constexpr int32_t kNetworkStatusNoNetwork = 1;
inline constexpr int32_t kNetworkStatusCellular = 2;
inline constexpr int32_t kNetworkStatusWifi = 3;
inline constexpr int32_t kSocialPrivacyEveryone = 1;
inline constexpr int32_t kSocialPrivacyFriendOnly = 2;
inline constexpr int32_t kSocialPrivacyMeOnly = 3;
}  // namespace Ombrel::Constants

enum class TuningLoadingState : int32_t { Unknown, FirstRun, ColdStart, WarmStart, HotStart, InterLevel };

enum class TuningState : int32_t {
  Invalid,
  Launch,
  Login,
  Decoration,
  Cooking,
  Dress,
  Activity,
  Cg,
  Chaptermap,
  Transition
};

enum class TuningWorld : int32_t { Invalid, W1, W2, W3, W4, W5, W6, W7, W8, W9, W10, Max };

enum class TuningMap : int32_t {
  Invalid,
  M1,
  M2,
  M3,
  M4,
  M5,
  M6,
  M7,
  M8,
  M9,
  M10,
  M11,
  M12,
  M13,
  M14,
  M15,
  M16,
  M17,
  M18,
  M19,
  M20,
  M21,
  M22,
  M23,
  M24,
  M25,
  M26,
  M27,
  M28,
  M29,
  M30,
  M31,
  M32,
  M33,
  M34,
  M35,
  M36,
  M37,
  M38,
  M39,
  M40,
  Max
};

enum class TuningScene : int32_t { Invalid, AssetsScenesInitscene, AssetsScenesPvpscene };
