#pragma once
#include "storage/record.h"

// What the server has granted and may send again. It is in the same save as the goods, so that nothing is granted
// twice.
struct StorageTaken : StorageBase {
  StorageList<std::string> coupons;
  StorageList<std::string> fromMates;  // ids of the latest lives and gifts from teammates
  // Ids of teammates' requests to which the player has sent a life, until the server answers and they get their coin.
  StorageList<int64_t> unpaidHelps{Save::NextFrame};
  Stored<int32_t> invitation;  // of the player, once they reach the level that pays their friend; InviteController
};
