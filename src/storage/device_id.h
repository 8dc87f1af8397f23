#pragma once
#include <string>

namespace DeviceHelper {
// Returns the id by which the server knows the player's device. It is in the save, so players keep it when they move to
// another device.
std::string GetDeviceId();
}  // namespace DeviceHelper
