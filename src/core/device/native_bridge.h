#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace engine {
enum class Orientation : uint8_t;
}

// The app's door to the system it runs on. Where a system has no such thing the answers are neutral: no, nothing, -1.
namespace TavikNativeBridge {

// --- the app and the device, the same for the whole run
const std::string& GetVersionName();
int32_t GetVersionCode();
std::string getDeviceType();  // "Phone" or "Tablet"
std::string getDeivceId();
std::string getAndroidID();
inline std::string getIMEI() { return {}; }  // nobody asks for these
inline std::string getMacAddress() { return {}; }
int32_t GetAndroidSDKVersion();  // the system's first number
engine::Orientation GetScreenOrientation();
inline bool IsAppInstalled(std::string_view /*package*/) { return false; }
inline bool IsFacebookInstalled() { return false; }

// --- the system's own pages and windows
void OpenNotifycationSetting();
bool IsUserNotificationEnabled();
inline bool IsNotificationPermissionOpen() { return true; }
bool OpenPage(const std::string& address);  // of a social network; http and https only
inline bool OpenFacebookAndroid(const std::string& address, std::string_view /*page*/) { return OpenPage(address); }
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
inline void PauseAllSound() {}
inline void ResumeAllSound() {}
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
