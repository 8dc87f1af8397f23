#include "storage/device_id.h"

#include "engine/platform/platform.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

std::string DeviceHelper::GetDeviceId() {
  auto& device = engine::Platform::Get().deviceId;
  if (!StorageManager::Instance().Inited()) return device;
  auto& common = GetStorage<StorageCommon>();
  if (common.deviceId->empty()) common.deviceId = device;
  return common.deviceId;
}
