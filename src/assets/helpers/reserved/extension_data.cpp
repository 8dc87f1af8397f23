#include "assets/helpers/reserved/extension_data.h"

#include "storage/global.h"
#include "storage/storage_manager.h"

namespace CommonUtils {

void SetExtensionData(const std::string& key, std::string param1, std::string param2, std::string param3,
                      std::string param4) {
  auto entry = GetStorage<StorageGlobal>().extensionData.GetOrAdd(key);
  entry->parm1 = std::move(param1);
  entry->parm2 = std::move(param2);
  entry->parm3 = std::move(param3);
  entry->parm4 = std::move(param4);
}
engine::Ref<StorageExtensionData> GetExtensionData(const std::string& key) {
  return GetStorage<StorageGlobal>().extensionData.Get(key);
}

}  // namespace CommonUtils
