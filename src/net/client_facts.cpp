/*
 * Gathers the facts afresh on each call, so a save that is loaded later shows up in the next
 * result.
 */
#include "net/client_facts.h"

#include "engine/platform/platform.h"
#include "net/messages.h"
#include "net/protocol/common.pb.h"
#include "storage/common.h"
#include "storage/device_id.h"
#include "storage/storage_manager.h"

ClientFacts GetClientFacts() {
  auto& device = engine::Platform::Get();
  ClientFacts facts;
  facts.platform = ValueName(wire::Platform_descriptor(), wire::PLATFORM_GOOGLE);
  facts.version = device.version;
  facts.versionCode = std::to_string(device.versionCode);
  // Joins fields that were filled above, so it must come after them.
  facts.userAgent = device.product + "/" + facts.platform + "/" + facts.version;
  facts.deviceId = DeviceHelper::GetDeviceId();
  // Before the storage is ready, the group stays nullopt, which differs from group 0.
  if (StorageManager::Instance().Inited()) facts.userGroup = GetStorage<StorageCommon>().adsPredictUserGroup;
  return facts;
}
