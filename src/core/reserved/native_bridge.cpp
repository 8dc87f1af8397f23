/*
 * Passes calls for the device, the screen and the clipboard on to engine::Platform or
 * DeviceHelper; only the ad units come from a built-in JSON file.
 */
#include "core/reserved/native_bridge.h"

#include "core/reserved/device_helper.h"
#include "engine/data/document.h"
#include "engine/object/log.h"
#include "engine/platform/built_in.h"
#include "engine/platform/platform.h"

using engine::Platform;

namespace TavikNativeBridge {

std::string getAndroidID() { return Platform::Get().deviceId; }
int32_t GetAndroidSDKVersion() { return DeviceHelper::MainOSVersion(); }
engine::Orientation GetScreenOrientation() { return Platform::Get().orientation; }

void Copy(const std::string& text) { Platform::Get().SetClipboard(text); }
std::string Paste() { return Platform::Get().Clipboard(); }

const AdUnits& GetAdUnits() {
  // Runs once, on the first call, and the result is kept for good, even an empty one after a
  // failed read. Later calls return the same object, so references to it stay valid.
  static const AdUnits units = [] {
    AdUnits found;
    std::string json;
    engine::Document list;
    if (!engine::ReadBuiltIn("Settings/AdUnits", json)) return found;
    if (!engine::Document::Parse(json, list)) return engine::LogFault("Settings/AdUnits can't be read"), found;
    // The first entry with this package wins; without one, both ids stay empty.
    for (auto& app : list.Items())
      if (app["package"].Text() == Platform::Get().package) return AdUnits{app["inter-a"].Text(), app["rv-a"].Text()};
    return found;
  }();
  return units;
}

}  // namespace TavikNativeBridge
