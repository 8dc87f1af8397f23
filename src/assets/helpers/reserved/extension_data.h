#pragma once
#include <string>
#include "engine/object/object.h"
#include "storage/settings.h"

namespace CommonUtils {

// Stores four arbitrary texts under a key of the save. They are written in the next frame.
void SetExtensionData(const std::string& key, std::string param1, std::string param2, std::string param3,
                      std::string param4);
engine::Ref<StorageExtensionData> GetExtensionData(const std::string& key);  // null if nothing was stored

}  // namespace CommonUtils
