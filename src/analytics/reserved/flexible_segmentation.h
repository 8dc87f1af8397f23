#pragma once
#include <string>
#include <vector>
#include "analytics/segmentation/rule.h"
#include "config/rows/user_segmentation.h"

// Assigns the player to a segment by the caller's own rules: the first rule that applies counts. Nothing is cached, so
// each call evaluates the rules again.
class FlexibleUserSegmentationEngine {
 public:
  // Both have the format of the tables for players' segments.
  FlexibleUserSegmentationEngine(const std::string& rules, const std::string& presets, Rules::Look measure);
  int32_t SegmentationId() const;  // -1: no rule applies

 private:
  std::vector<UserSegmentation::BehavioralRules> rules_;
  Rules::Look measure_;
};
