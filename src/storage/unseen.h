#pragma once
#include "storage/record.h"

// What the player owns but hasn't seen, or can't use yet.
struct StorageUnseen : StorageBase {
  StorageDictionary<std::string, int32_t> items;  // "Portraits/1007" -> how many of them no window has shown yet
  StorageDictionary<int32_t, int32_t> untaken;    // item -> number paid for, waiting for the next run of its event
};
