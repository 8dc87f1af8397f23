#include "net/client_facts.h"

#include "engine/platform/platform.h"
#include "net/messages.h"
#include "net/protocol/common.pb.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

ClientFacts GetClientFacts() {
  auto& device = engine::Platform::Get();
  ClientFacts facts;
  facts.platform = ValueName(wire::Platform_descriptor(), wire::PLATFORM_GOOGLE);
  facts.version = device.version;
  facts.version_code = std::to_string(device.version_code);
  facts.user_agent = device.product + "/" + facts.platform + "/" + facts.version;
  facts.device_id = device.device_id;
  if (!StorageManager::Instance().Inited()) return facts;
  // A player who changes the device keeps the id under which the server knows him.
  auto& common = GetStorage<StorageCommon>();
  if (common.deviceId->empty()) common.deviceId = device.device_id;
  facts.device_id = common.deviceId;
  facts.user_group = common.adsPredictUserGroup;
  return facts;
}
