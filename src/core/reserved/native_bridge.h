#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace engine {
enum class Orientation : uint8_t;
}

// More of core/device/native_bridge.h: where a system has no such thing the answers are neutral.
namespace TavikNativeBridge {

// --- the app and the device, the same for the whole run
std::string getAndroidID();
inline std::string getIMEI() { return {}; }  // nobody asks for these
inline std::string getMacAddress() { return {}; }
int32_t GetAndroidSDKVersion();  // the system's first number
engine::Orientation GetScreenOrientation();
inline bool IsFacebookInstalled() { return false; }

// --- the system's own pages and windows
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

// --- short sounds of the system, beside those of the game
inline void InitSound(std::string_view /*folder*/) {}
inline int32_t LoadSound(std::string_view /*name*/) { return -1; }
inline int32_t PlaySound(std::string_view /*name*/, bool /*loop*/) { return -1; }
inline void StopSound(int32_t) {}
inline void ReleaseSoundPool() {}
inline void TestSound() {}

// --- advertisements of the system, beside those of the game
inline void RequestAndLoadInterstitialAd() {}
inline bool IsInterstitialAdReady() { return false; }
inline void TryShowInterstitialAd() {}
inline void RequestAndLoadRVAd() {}
inline bool IsRVAdReady() { return false; }
inline void TryShowRVAd() {}

// --- what only another system has
inline bool NeedTrackingAuthorization() { return false; }
inline void RequestTrackingAuthorization() {}
inline bool IOSSAvailableFourteenFive() { return false; }
inline int32_t ATTStatus() { return -1; }
inline void OpenSettingIOS() {}
inline void OpenAppStoreRate() {}
inline void ShowRateUsViewController() {}
inline void SaveDataToKeyChain(std::string_view /*key*/, std::string_view /*data*/) {}
inline std::string GetDataFromKeyChain(std::string_view /*key*/) { return {}; }

// Which advertisements belong to this package: "Settings/AdUnits". Empty when none do.
struct AdUnits {
  std::string interstitial, rewardedVideo;
};
const AdUnits& GetAdUnits();

}  // namespace TavikNativeBridge
