#include "core/device/device_helper.h"

#include <unicode/uloc.h>

#include "core/device/native_bridge.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"
#include "engine/scene/camera.h"

using engine::Platform;

namespace DeviceHelper {

int64_t GetTotalMemory() { return Platform::Get().memoryMb; }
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
std::string GetResolution() {
  const engine::Vec2 size = engine::ScreenSize();
  return engine::Format("{0} x {1}", int(size.x), int(size.y));
}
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

}  // namespace DeviceHelper

std::string SystemInfomation::GetADID() { return Platform::Get().advertisingId; }
