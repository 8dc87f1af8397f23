#pragma once
#include <cstdint>
#include <string>
#include <string_view>

// The app's door to the system it runs on. Where a system has no such thing the answers are neutral: no, nothing, -1.
namespace TavikNativeBridge {

// --- the app and the device, the same for the whole run
const std::string& GetVersionName();
int32_t GetVersionCode();
std::string getDeviceType();  // "Phone" or "Tablet"
std::string getDeivceId();
inline std::string getIMEI() { return {}; }  // nobody asks for these
inline std::string getMacAddress() { return {}; }
inline bool IsAppInstalled(std::string_view /*package*/) { return false; }
inline bool IsFacebookInstalled() { return false; }

// --- the system's own pages and windows
void OpenNotifycationSetting();
bool IsUserNotificationEnabled();
bool OpenPage(const std::string& address);  // of a social network; http and https only
inline bool RequestInAppUpdate() { return false; }
void Copy(const std::string& text);
std::string Paste();

// --- the session of the social login
inline bool isFaceBookAccessTokenActive() { return false; }
inline bool isFacebookDataAccessExpired() { return false; }

// --- short sounds and advertisements of the system, beside those of the game
inline int32_t PlaySound(std::string_view /*name*/, bool /*loop*/) { return -1; }
inline void StopSound(int32_t) {}
inline bool IsInterstitialAdReady() { return false; }
inline bool IsRVAdReady() { return false; }

// Which advertisements belong to this package: "Settings/AdUnits". Empty when none do.
struct AdUnits {
  std::string interstitial, rewardedVideo;
};
const AdUnits& GetAdUnits();

}  // namespace TavikNativeBridge
