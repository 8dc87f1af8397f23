#pragma once
#include "storage/record.h"

// What the server has given and may tell again. It stands in the same save as the goods.
struct StorageTaken : StorageBase {
  StorageList<std::string> coupons;
  StorageList<std::string> fromMates;  // the latest lives and gifts
};
