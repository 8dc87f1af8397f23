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
inline bool IsAppInstalled(std::string_view /*package*/) { return false; }

// --- the system's own pages and windows
void OpenNotifycationSetting();
bool IsUserNotificationEnabled();
bool OpenPage(const std::string& address);  // of a social network; http and https only
inline bool OpenFacebookAndroid(const std::string& address, std::string_view /*page*/) { return OpenPage(address); }

// --- short sounds of the system, beside those of the game
inline void PauseAllSound() {}
inline void ResumeAllSound() {}

}  // namespace TavikNativeBridge
