#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace engine {
enum class Orientation : uint8_t;
}

// Additions to core/device/native_bridge.h. What a system doesn't support returns a neutral value.
namespace TavikNativeBridge {

// --- the app and the device
std::string getAndroidID();
inline std::string getIMEI() { return {}; }
inline std::string getMacAddress() { return {}; }
int32_t GetAndroidSDKVersion();  // the API level or, without one, the first number of the system's version
engine::Orientation GetScreenOrientation();
inline bool IsFacebookInstalled() { return false; }

// --- pages and windows of the system
inline bool IsNotificationPermissionOpen() { return true; }
inline bool OpenTwitterAndroid(std::string_view /*name*/, std::string_view /*page*/) { return false; }
inline bool OpenInstagramAndroid(std::string_view /*name*/, std::string_view /*page*/) { return false; }
inline void ShowPrivacy() {}  // the game shows its own window
inline bool RequestInAppUpdate() { return false; }
void Copy(const std::string& text);
std::string Paste();

// --- the session of the social login
inline bool isFaceBookAccessTokenActive() { return false; }
inline bool isFacebookDataAccessExpired() { return false; }

// --- sounds that the system plays, besides those of the game
inline void InitSound(std::string_view /*folder*/) {}
inline int32_t LoadSound(std::string_view /*name*/) { return -1; }
inline int32_t PlaySound(std::string_view /*name*/, bool /*loop*/) { return -1; }
inline void StopSound(int32_t) {}
inline void ReleaseSoundPool() {}
inline void TestSound() {}

// --- ads of the system, besides those of the game
inline void RequestAndLoadInterstitialAd() {}
inline bool IsInterstitialAdReady() { return false; }
inline void TryShowInterstitialAd() {}
inline void RequestAndLoadRVAd() {}
inline bool IsRVAdReady() { return false; }
inline void TryShowRVAd() {}

// --- only on other systems
inline bool NeedTrackingAuthorization() { return false; }
inline void RequestTrackingAuthorization() {}
inline bool IOSSAvailableFourteenFive() { return false; }
inline int32_t ATTStatus() { return -1; }
inline void OpenSettingIOS() {}
inline void OpenAppStoreRate() {}
inline void ShowRateUsViewController() {}
inline void SaveDataToKeyChain(std::string_view /*key*/, std::string_view /*data*/) {}
inline std::string GetDataFromKeyChain(std::string_view /*key*/) { return {}; }

// The ad units for this package, from "Settings/AdUnits"; empty if there are none.
struct AdUnits {
  std::string interstitial, rewardedVideo;
};
const AdUnits& GetAdUnits();

}  // namespace TavikNativeBridge
