#pragma once
#include <cstdint>
#include <string>
#include <utility>
#include "core/device/device_helper.h"
#include "core/manager.h"
#include "engine/object/event.h"

// Additions to core/device/device_helper.h.
namespace DeviceHelper {

std::string GetAppVersion();
inline std::string GetRegion() { return GetLanguage(); }
inline std::string GetCountry() { return GetLanguage(); }
int32_t MainOSVersion();  // 16 of "Linux 16.1", 33 of "Android OS 13 / API-33"
int32_t SecondaryOSVersion();
std::string GetCPU();
std::string GetTimezone();
std::string GetPlatformString();
std::string GetUserAgent();  // "Product/Google/1.0.0"
bool IsWideScreenDevice();   // aspect ratio (width / height) of at most 1.5
float GetScreenWHRate();
inline std::string GetSchemeParams() { return {}; }
constexpr bool IsNative() { return true; }
constexpr bool IsIOSOrAndroid() { return true; }
constexpr bool IsFullScreenIOS() { return false; }
constexpr bool IsFullScreenIOS_Portrait() { return false; }

void CancelNotification(int32_t id);
void ScheduleLocalNotification(int32_t id, const std::string& title, const std::string& message, int64_t delaySeconds);

}  // namespace DeviceHelper

namespace TavikU3DSDK {

// The device's back button.
class Device : public Manager<Device> {
 public:
  void AddBackButtonCallback(engine::Callback<void()> pressed) { BackButtonCallbacks.Add(std::move(pressed)); }
  void RemoveBackButtonCallback(const engine::Callback<void()>& pressed) { BackButtonCallbacks.Remove(pressed); }
  void InitImmediately() override;
  engine::Event<> BackButtonCallbacks;
};

}  // namespace TavikU3DSDK

// Calls actions every frame.
class GeneralUpdate : public Manager<GeneralUpdate> {
 public:
  void Register(engine::Callback<void()> action) { updates_.Add(std::move(action)); }
  void OnFrame(float) override { updates_(); }

 private:
  engine::Event<> updates_;
};

// Marks the scene's node that carries the plug-ins.
class SDKManager : public engine::Component {};

// Reports when the app loses or regains the focus, and when it is paused or resumed.
class ManagerBehaviour : public Manager<ManagerBehaviour> {
 public:
  void AddApplicationFocusDelegate(engine::Callback<void(bool)> heard) { focus_.Add(std::move(heard)); }
  void AddApplicationPauseDelegate(engine::Callback<void(bool)> heard) { pause_.Add(std::move(heard)); }
  void OnFocus(bool focus) override { focus_(focus); }
  void OnPause(bool paused) override { pause_(paused); }

 private:
  engine::Event<bool> focus_, pause_;
};
