#include "ui/shake_manager.h"

#include "storage/global.h"
#include "storage/storage_manager.h"

bool ShakeManager::ShakeClose() const { return GetStorage<StorageGlobal>().shakeClose; }
