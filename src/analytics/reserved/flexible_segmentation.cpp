#include "analytics/reserved/flexible_segmentation.h"

#include <algorithm>

#include "engine/data/fields.h"
#include "engine/object/log.h"

using namespace engine;

FlexibleUserSegmentationEngine::FlexibleUserSegmentationEngine(const std::string& rules, const std::string& presets,
                                                               Rules::Look measure)
    : measure_(std::move(measure)) {
  JsonReader rows(rules), texts(presets.empty() ? "[]" : presets);
  rules_ = ReadRows<UserSegmentation::BehavioralRules>(rows);
  if (rules_.empty()) LogFault("there are no segmentation rules");
  const auto known = ReadRows<UserSegmentation::Preset>(texts);
  auto preset = [&](std::string_view name) -> const std::string* {
    auto found = std::find_if(known.rbegin(), known.rend(), [&](auto& row) { return row.PresetKey == name; });
    return found == known.rend() ? nullptr : &found->PresetValue;
  };
  std::erase_if(rules_, [&](auto& rule) { return !Rules::Expand(rule.RuleExpression, preset); });
}
int32_t FlexibleUserSegmentationEngine::SegmentationId() const {
  auto first = std::ranges::find_if(rules_, [this](auto& rule) { return Rules::Holds(rule.RuleExpression, measure_); });
  return first == rules_.end() ? -1 : first->SegmentationId;
}
