/*
 * Answers questions about the device and the app from what engine::Platform holds at the time of
 * the call; nothing is cached here. Both OS version getters parse the same system text through
 * ReadVersion, and the user agent is put together from other getters. Back button presses travel
 * from the platform's event through Device to its own callbacks.
 */
#include "core/reserved/device_helper.h"

#include <algorithm>

#include "engine/data/text.h"
#include "engine/platform/platform.h"
#include "engine/scene/camera.h"

using engine::Platform;

namespace {

// Reads "API-33" if the text contains such a level, otherwise the first number in it, with its minor version.
std::pair<int32_t, int32_t> ReadVersion(std::string_view system) {
  constexpr std::string_view kDigits = "0123456789", kLevel = "API-";
  // Upper-casing serves the search only and keeps the length, so the position found fits the
  // original text. "Android OS 13 / API-33" leaves "33" and gives {33, 0}.
  if (auto level = engine::UpperAscii(system).find(kLevel); level != kLevel.npos)
    system.remove_prefix(level + kLevel.size());
  else
    system.remove_prefix(std::min(system.find_first_of(kDigits), system.size()));
  // Without any digit the text is empty by now, so nothing is left to read.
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
int32_t MainOSVersion() { return ReadVersion(Platform::Get().system).first; }
int32_t SecondaryOSVersion() { return ReadVersion(Platform::Get().system).second; }
std::string GetCPU() { return Platform::Get().cpu; }
std::string GetTimezone() {
  auto& zone = Platform::Get().timeZone;
  return zone.empty() ? "UNKNOWN" : zone;
}
std::string GetPlatformString() { return "Google"; }
std::string GetUserAgent() { return Platform::Get().product + "/" + GetPlatformString() + "/" + GetAppVersion(); }
float GetScreenWHRate() {
  const engine::Vec2 size = engine::ScreenSize();
  return size.y > 0 ? size.x / size.y : 0;
}
bool IsWideScreenDevice() { return GetScreenWHRate() <= 1.5f; }

void CancelNotification(int32_t id) { Platform::Get().CancelNotice(id); }
void ScheduleLocalNotification(int32_t id, const std::string& title, const std::string& message, int64_t delaySeconds) {
  // The platform takes a point in time in milliseconds: a delay of 60 seconds becomes now + 60000.
  Platform::Get().ShowLater(
      {.id = id, .title = title, .text = message, .atMs = Platform::Get().NowMs() + delaySeconds * 1000});
}

}  // namespace DeviceHelper

void TavikU3DSDK::Device::InitImmediately() {
  Platform::Get().BackPressed.Add({this, [this] { BackButtonCallbacks(); }});
}
