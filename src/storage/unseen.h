#pragma once
#include "storage/record.h"

// What is the player's, though he hasn't come to it yet.
struct StorageUnseen : StorageBase {
  StorageDictionary<std::string, int32_t> items;  // "Portraits/1007": how many no window has shown him yet
  StorageDictionary<int32_t, int32_t> untaken;    // how many of an item he has paid for, for the next run of its event
};
