#pragma once
#include <cstdint>
#include <string>
#include <vector>

// How players are sorted into segments.

namespace UserSegmentation {
// Configs/UserSegmentation/base: one row.
struct Base {
  int32_t Version = 0;  // when it rises, the player's segments are determined again
};

// Configs/UserSegmentation/preset
struct Preset {
  std::string PresetKey;    // rules refer to it as {key} or 《key》
  std::string PresetValue;  // may refer to other presets
};

// Configs/UserSegmentation/basicrules: the first rule that holds decides the basic segment.
struct BasicRules {
  int32_t SegmentationId = 0;
  std::string RuleExpression;  // empty: always holds
};

// Configs/UserSegmentation/behavioralrules: the same for the behavioural segment. Only ids within the basic segment are
// tried: 1000 contains 1100 and 1900, but not 2100.
struct BehavioralRules {
  int32_t SegmentationId = 0;
  std::string RuleExpression;  // empty: always holds
};

// Configs/UserSegmentation/mapping: segment -> groups of offers.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;  // behavioural segment
  int32_t StartGiftPack = 0;
  int32_t BeginnerGiftPack = 0;
  int32_t AdReward = 0;        // unused
  int32_t AdInterstitial = 0;  // unused
  int32_t AdBanner = 0;        // unused
};
}  // namespace UserSegmentation
