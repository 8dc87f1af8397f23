#pragma once
#include <cstdint>
#include <string>
#include <vector>

// How players are sorted into segments.

namespace UserSegmentation {
// Configs/UserSegmentation/base: one row.
struct Base {
  int32_t Version = 0;  // a higher one clears the player's records
};

// Configs/UserSegmentation/preset
struct Preset {
  std::string PresetKey;    // rules name it {so} or 《so》
  std::string PresetValue;  // may name others
};

// Configs/UserSegmentation/basicrules: the first that holds gives the segment.
struct BasicRules {
  int32_t SegmentationId = 0;
  std::string RuleExpression;  // empty: always holds
};

// Configs/UserSegmentation/behavioralrules: only ids that belong to the basic segment.
struct BehavioralRules {
  int32_t SegmentationId = 0;
  std::string RuleExpression;  // empty: always holds
};

// Configs/UserSegmentation/mapping: segment -> groups of offers and ads.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;  // behavioural segment
  int32_t StartGiftPack = 0;
  int32_t BeginnerGiftPack = 0;
  int32_t AdReward = 0;
  int32_t AdInterstitial = 0;
  int32_t AdBanner = 0;
};
}  // namespace UserSegmentation
