#pragma once
#include <cstdint>
#include <string>

// What the device and the app say about themselves, in the words of requests and statistics. The id under which the
// server knows the player's device is in the save.
namespace DeviceHelper {

enum class NetworkStatus : int32_t { Unknown, NoNetwork, Cellular, Wifi };

int64_t GetTotalMemory();  // in MB
std::string GetDeviceModel();
std::string GetLanguage();  // the system's, by its English name
std::string GetOSName();
inline std::string GetOSVersion() { return GetOSName(); }
std::string GetResolution();                   // "1080 x 1920"
constexpr int32_t GetPlatform() { return 3; }  // the same as the protocol's number
std::string GetDeviceType();
NetworkStatus GetNetworkStatus();
uint64_t CurrentTimeMillis();
inline std::string GetLocalIp() { return "0.0.0.0"; }

}  // namespace DeviceHelper

// Which advertisements the player sees is counted by this id; empty when he doesn't allow it.
namespace SystemInfomation {
std::string GetADID();
}
