#pragma once
#include <cstdint>
#include <string>

// Information about the device and the app, in the format of requests and statistics. The id by which the server knows
// this device is in the save.
namespace DeviceHelper {

enum class NetworkStatus : int32_t { Unknown, NoNetwork, Cellular, Wifi };

int64_t GetTotalMemory();  // in MB
std::string GetDeviceModel();
std::string GetLanguage();  // the system language, by its English name
std::string GetOSName();
inline std::string GetOSVersion() { return GetOSName(); }
std::string GetResolution();                   // "1080 x 1920"
constexpr int32_t GetPlatform() { return 3; }  // PLATFORM_GOOGLE of the protocol
std::string GetDeviceType();
NetworkStatus GetNetworkStatus();
inline std::string GetLocalIp() { return "0.0.0.0"; }

}  // namespace DeviceHelper

// Identifies the player in ad statistics; empty if they don't allow tracking.
namespace SystemInfomation {
std::string GetADID();
}
