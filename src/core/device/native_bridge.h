#pragma once
#include <cstdint>
#include <string>
#include <string_view>

// Access to the operating system. What a system doesn't support returns a neutral value, such as false.
namespace TavikNativeBridge {

// --- the app and the device; constant while the game runs
const std::string& GetVersionName();
int32_t GetVersionCode();
std::string getDeviceType();  // "Phone" or "Tablet"
std::string getDeivceId();
inline bool IsAppInstalled(std::string_view /*package*/) { return false; }

// --- pages and settings of the system
void OpenNotifycationSetting();
bool IsUserNotificationEnabled();
bool OpenPage(const std::string& address);  // page of a social network; only http and https
inline bool OpenFacebookAndroid(const std::string& address, std::string_view /*page*/) { return OpenPage(address); }

// --- sounds that the system plays, besides those of the game
inline void PauseAllSound() {}
inline void ResumeAllSound() {}

}  // namespace TavikNativeBridge
