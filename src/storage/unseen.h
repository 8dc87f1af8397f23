#pragma once
#include "storage/record.h"

// What the player has got and no window has shown him yet.
struct StorageUnseen : StorageBase {
  StorageDictionary<std::string, int32_t> items;  // "Portraits/1007": how many
};
