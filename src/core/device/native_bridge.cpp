#include "core/device/native_bridge.h"

#include "engine/platform/platform.h"

using engine::Platform;

namespace TavikNativeBridge {

const std::string& GetVersionName() { return Platform::Get().version; }
int32_t GetVersionCode() {
  static const int32_t code = Platform::Get().versionCode;
  return code;
}
std::string getDeviceType() { return Platform::Get().tablet ? "Tablet" : "Phone"; }
std::string getDeivceId() { return Platform::Get().deviceId; }

void OpenNotifycationSetting() { Platform::Get().OpenNoticeSettings(); }
bool IsUserNotificationEnabled() { return Platform::Get().noticesAllowed; }
bool OpenPage(const std::string& address) { return Platform::Get().OpenAddress(address); }

}  // namespace TavikNativeBridge
