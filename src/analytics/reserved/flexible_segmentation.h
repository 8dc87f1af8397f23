#pragma once
#include <string>
#include <vector>
#include "analytics/segmentation/rule.h"
#include "config/rows/user_segmentation.h"

// Sorts by rules of the caller's own: the first that holds gives the segment. Nothing is kept, each question is
// answered anew.
class FlexibleUserSegmentationEngine {
 public:
  // Rules and presets as the tables of the players' segments write them.
  FlexibleUserSegmentationEngine(const std::string& rules, const std::string& presets, Rules::Look measure);
  int32_t SegmentationId() const;  // -1: none holds

 private:
  std::vector<UserSegmentation::BehavioralRules> rules_;
  Rules::Look measure_;
};
