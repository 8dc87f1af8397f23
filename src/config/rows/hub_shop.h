#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Hub modules: advertising, the shop, and the rules that all modules have.

namespace Ad {
// config_ad / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t AdReward = 0;        // GroupId of the reward tables
  int32_t AdInterstitial = 0;  // GroupId
  int32_t AdBanner = 0;        // GroupId
  int32_t BonusAd = 0;         // unused
};

// config_ad / adreward
struct AdReward {
  int32_t Id = 0;
  int32_t PlaceId = 0;  // eAdReward
  int32_t GroupId = 0;
  int32_t UnlockLevel = 0;       // main level; once open, stays open
  int32_t ScrewUnlockLevel = 0;  // and screw level
  int32_t ShowInterval = 0;      // seconds
  int32_t LimitPerDay = 0;
  std::vector<int32_t> RewardId;   // unused
  std::vector<int32_t> RewardCnt;  // the first counts in the shop
};

// config_ad / adinterstitial
struct AdInterstitial {
  int32_t Id = 0;
  int32_t PlaceId = 0;  // eAdInterstitial
  int32_t GroupId = 0;
  int32_t UnlockLevel = 0;       // main level; once open, stays open
  int32_t ScrewUnlockLevel = 0;  // and screw level
  int32_t ShowInterval = 0;      // seconds
  int32_t LimitPerDay = 0;
};

// config_ad / adbanner
struct AdBanner {
  int32_t Id = 0;
  int32_t PlaceId = 0;  // eAdBanner
  int32_t GroupId = 0;
  int32_t UnlockLevel = 0;       // main level
  int32_t ScrewUnlockLevel = 0;  // and screw level
};

// config_ad / screwluckyspinad
struct ScrewLuckySpinAd {
  int32_t Id = 0;
  int32_t GroupId = 0;
  std::vector<int32_t> RewardId1;  // first spin of the day
  std::vector<int32_t> RewardCnt1;
  std::vector<int32_t> RewardPro1;  // weights
  std::vector<int32_t> RewardId2;   // later spins
  std::vector<int32_t> RewardCnt2;
  std::vector<int32_t> RewardPro2;  // weights
};

// config_ad / screwbonusad
struct ScrewBonusAd {
  int32_t Id = 0;
  int32_t GroupId = 0;
  std::vector<int32_t> AdNum;  // ads watched today, ascending
  std::vector<int32_t> RewardId;
  std::vector<int32_t> RewardCnt;
};
}  // namespace Ad

namespace IAP {
// config_iap / mapping: the first row counts.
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
  int32_t PopUp = 0;    // 1: also in the popup
  int32_t PopUp2 = 0;   // 1: in the popup when over 100 coins are missing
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
  int32_t ShopId1 = 0;   // one day
  int32_t ShopId2 = 0;   // seven days
  int32_t Discount = 0;  // percent
};

// config_iap / signwheel
struct SignWheel {
  int32_t Id = 0;
  int32_t GroupId = 0;
  int32_t SignInRewardsId = 0;  // place in SignInRewards, from 1; 1 is the free one
};
}  // namespace IAP

namespace ReviveGiftPack {
// config_revivegiftpack / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t ReviveGroup = 0;
};

// config_revivegiftpack / revive
struct Revive {
  int32_t Id = 0;
  int32_t ReviveGroup = 0;
  bool IsOpen = false;
  int32_t OpenLevel = 0;
  int32_t FirstShow = 0;       // price level at the start, 1 to 3
  int32_t Cd = 0;              // seconds
  std::vector<int32_t> Gift1;  // ReviveGiftPack rows at price level 1; one is drawn
  std::vector<int32_t> Gift2;  // price level 2
  std::vector<int32_t> Gift3;  // price level 3
};
}  // namespace ReviveGiftPack

// rules: in every hub module's built-in file; each has its own.
struct Rules {
  std::string GroupName;  // unused
  int32_t GroupId = 0;    // player group; says which groups the file knows
  std::string DataKey;    // unused
  std::string Operator;   // unused
  std::string DataType;   // unused
  std::string DataValue;  // unused
  std::string Desc;       // unused
};
