#pragma once
#include <cstdint>
#include <vector>
#include "config/hub/config_module.h"

namespace Ad {
// config_ad / mapping: only the first row is used.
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
  int32_t UnlockLevel = 0;       // main level; once unlocked, stays unlocked
  int32_t ScrewUnlockLevel = 0;  // screw level, needed as well
  int32_t ShowInterval = 0;      // seconds
  int32_t LimitPerDay = 0;
  std::vector<int32_t> RewardId;   // unused
  std::vector<int32_t> RewardCnt;  // only the first is used, in the shop
};

// config_ad / adinterstitial
struct AdInterstitial {
  int32_t Id = 0;
  int32_t PlaceId = 0;  // eAdInterstitial
  int32_t GroupId = 0;
  int32_t UnlockLevel = 0;       // main level; once unlocked, stays unlocked
  int32_t ScrewUnlockLevel = 0;  // screw level, needed as well
  int32_t ShowInterval = 0;      // seconds
  int32_t LimitPerDay = 0;
};

// config_ad / adbanner
struct AdBanner {
  int32_t Id = 0;
  int32_t PlaceId = 0;  // eAdBanner
  int32_t GroupId = 0;
  int32_t UnlockLevel = 0;       // main level
  int32_t ScrewUnlockLevel = 0;  // screw level, needed as well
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

class AdConfigManager : public ConfigModule<AdConfigManager, 47, 45, Ad::Mapping, Ad::AdReward, Ad::AdInterstitial,
                                            Ad::AdBanner, Ad::ScrewLuckySpinAd, Ad::ScrewBonusAd> {};
