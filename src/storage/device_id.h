#pragma once
#include <string>

namespace DeviceHelper {
// Under which the server knows the player's device. A player who moves to another one keeps it: it is in the save.
std::string GetDeviceId();
}  // namespace DeviceHelper
