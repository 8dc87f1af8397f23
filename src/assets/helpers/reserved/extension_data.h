#pragma once
#include <string>
#include "engine/object/object.h"
#include "storage/settings.h"

namespace CommonUtils {

// Four free texts under a key of the save, written with the next frame.
void SetExtensionData(const std::string& key, std::string param1, std::string param2, std::string param3,
                      std::string param4);
engine::Ref<StorageExtensionData> GetExtensionData(const std::string& key);  // none when nobody stored any

}  // namespace CommonUtils
