#pragma once
#include <cstdint>
#include <vector>
#include "config/hub/config_module.h"

namespace IAP {
// config_iap / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t IapGroup = 0;
  int32_t RemoveAdGroup = 0;
  int32_t PigbankGroup = 0;
  int32_t AvatarGiftGroup = 0;
  int32_t SignGroup = 0;
  int32_t SignWheelGroup = 0;  // GroupId of SignWheel
};

// config_iap / store
struct Store {
  int32_t Id = 0;
  int32_t IapGroup = 0;
  int32_t ShopId = 0;
  int32_t OrderId = 0;  // lowest first
  int32_t PopUp = 0;    // 1: offered in the popup, except in the case of PopUp2
  int32_t PopUp2 = 0;   // 1: offered if over 100 coins are missing, until the player has refused a few times
};

// config_iap / removead
struct RemoveAd {
  int32_t Id = 0;
  int32_t GroupId = 0;
  int32_t UnlockLevel = 0;
  int32_t ShowInterval = 0;  // seconds
  int32_t LimitPerDay = 0;
  std::vector<int32_t> ShopIds;  // two packs; the popup offers the second
};

// config_iap / avatargift
struct AvatarGift {
  int32_t Id = 0;
  int32_t GroupId = 0;
  int32_t ShopId = 0;
};

// config_iap / piggybank
struct Piggybank {
  int32_t Id = 0;
  int32_t PigbankGroup = 0;
  bool Show = false;
};

// config_iap / sign
struct Sign {
  int32_t Id = 0;
  int32_t GroupId = 0;   // also the UserGroup of PaySign
  int32_t ShopId1 = 0;   // for one day
  int32_t ShopId2 = 0;   // for seven days
  int32_t Discount = 0;  // percent
};

// config_iap / signwheel
struct SignWheel {
  int32_t Id = 0;
  int32_t GroupId = 0;
  int32_t SignInRewardsId = 0;  // number of the row in SignInRewards, from 1; row 1 is the free wheel
};
}  // namespace IAP

class IAPConfigManager : public ConfigModule<IAPConfigManager, 39, 37, IAP::Mapping, IAP::Store, IAP::RemoveAd,
                                             IAP::AvatarGift, IAP::Piggybank, IAP::Sign, IAP::SignWheel> {};
