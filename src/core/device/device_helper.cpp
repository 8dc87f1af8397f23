#include "core/device/device_helper.h"

#include <unicode/uloc.h>

#include <utility>

#include "core/device/native_bridge.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"

using engine::Platform;

namespace {

// The first number behind the mark, and the one behind its point.
std::pair<int32_t, int32_t> ReadVersion(std::string_view system) {
  constexpr std::string_view kDigits = "0123456789", kLevel = "API-";
  if (auto level = engine::UpperAscii(system).find(kLevel); level != kLevel.npos)
    system.remove_prefix(level + kLevel.size());
  else
    system.remove_prefix(std::min(system.find_first_of(kDigits), system.size()));
  system = system.substr(0, system.find_first_not_of("0123456789."));
  auto parts = engine::Split(system, '.', false);
  std::pair<int32_t, int32_t> version;
  if (parts.size() > 0) engine::ParseNumber(parts[0], version.first);
  if (parts.size() > 1) engine::ParseNumber(parts[1], version.second);
  return version;
}

}  // namespace

namespace DeviceHelper {

std::string GetAppVersion() { return Platform::Get().version; }
int64_t GetTotalMemory() { return Platform::Get().memory_mb; }
std::string GetDeviceModel() { return Platform::Get().model; }
std::string GetLanguage() {
  UErrorCode fault = U_ZERO_ERROR;
  char full[ULOC_FULLNAME_CAPACITY], script[ULOC_SCRIPT_CAPACITY];
  uloc_addLikelySubtags(Platform::Get().language.c_str(), full, sizeof full, &fault);
  uloc_getScript(full, script, sizeof script, &fault);
  UChar name[64];
  const int32_t length = uloc_getDisplayLanguage(full, "en", name, std::size(name), &fault);
  if (U_FAILURE(fault)) return "Unknown";
  std::string language;
  for (int32_t i = 0; i < length; ++i) engine::AppendCharacter(language, name[i]);
  if (language == "Chinese") language += script == std::string_view("Hant") ? "Traditional" : "Simplified";
  return language;
}
std::string GetOSName() { return Platform::Get().system; }
int32_t MainOSVersion() { return ReadVersion(Platform::Get().system).first; }
int32_t SecondaryOSVersion() { return ReadVersion(Platform::Get().system).second; }
std::string GetCPU() { return Platform::Get().cpu; }
std::string GetResolution() {
  auto size = Platform::Get().screen;
  return engine::Format("{0} x {1}", int(size.x), int(size.y));
}
std::string GetTimezone() {
  auto& zone = Platform::Get().time_zone;
  return zone.empty() ? "UNKNOWN" : zone;
}
std::string GetPlatformString() { return "Google"; }
std::string GetDeviceType() { return TavikNativeBridge::getDeviceType(); }
NetworkStatus GetNetworkStatus() {
  switch (Platform::Get().reach) {
    case engine::Reach::None:
      return NetworkStatus::NoNetwork;
    case engine::Reach::Carrier:
      return NetworkStatus::Cellular;
    case engine::Reach::Local:
      return NetworkStatus::Wifi;
  }
  return NetworkStatus::Unknown;
}
std::string GetUserAgent() { return Platform::Get().product + "/" + GetPlatformString() + "/" + GetAppVersion(); }
uint64_t CurrentTimeMillis() { return uint64_t(Platform::Get().NowMs()); }
float GetScreenWHRate() {
  auto size = Platform::Get().screen;
  return size.y > 0 ? size.x / size.y : 0;
}
bool IsWideScreenDevice() { return GetScreenWHRate() <= 1.5f; }

void CancelNotification(int32_t id) { Platform::Get().CancelNotice(id); }
void ScheduleLocalNotification(int32_t id, const std::string& title, const std::string& message, int64_t delaySeconds) {
  Platform::Get().ShowLater(
      {.id = id, .title = title, .text = message, .at_ms = Platform::Get().NowMs() + delaySeconds * 1000});
}

}  // namespace DeviceHelper

void TavikU3DSDK::Device::InitImmediately() {
  Platform::Get().BackPressed.Add({this, [this] { BackButtonCallbacks(); }});
}
std::string SystemInfomation::GetADID() { return Platform::Get().advertising_id; }
