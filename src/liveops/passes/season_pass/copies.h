#pragma once
#include <array>
#include <string>
#include "core/enums/activity.h"

// The season passes share one class for each role, and each season has a row here. A new season also needs a kind in
// core/enums/activity.h, a controller in common_controller.cpp and core/composition.cpp, a category in
// debug_options.cpp, rows in buttonorder.json and shop.json, a calendar file, a folder with a file "all.like", a scene
// in PassParts, an emblem, a badge and its texts.
struct PassCopy {
  int32_t number;
  EActivityType kind;
  const char* theme;  // part of the keys of its own texts: UI_mgbp_desc7
  bool higherTier = true, sellsLevels = true;
  bool everybodyTookPart = false;  // even players who reach its level after its end

  // Names of what belongs to a season contain its number, except for the first season: "GoldenPass7MainPopup".
  std::string Named(std::string_view before, std::string_view after = "") const {
    return std::string(before).append(number > 1 ? std::to_string(number) : "").append(after);
  }
  std::string ViewName(std::string_view role) const { return Named("GoldenPass", role); }
  std::string Folder() const { return Named("Activities/GoldenPass"); }
  std::string Emblem() const { return "pass-" + std::to_string(number); }  // in UIIconAllAtlas
};

inline constexpr auto kPassCopies = [] {
  using enum EActivityType;
  return std::to_array<PassCopy>({
      {1, OPS_EVENT_TYPE_GOLDEN_PASS, "bp"},
      {2, OPS_EVENT_TYPE_GOLDEN_PASS2, "MAbp"},
      {3, OPS_EVENT_TYPE_GOLDEN_PASS3, "STbp"},
      {4, OPS_EVENT_TYPE_GOLDEN_PASS4, "IDbp"},
      {5, OPS_EVENT_TYPE_GOLDEN_PASS5, "tgbp"},
      {6, OPS_EVENT_TYPE_GOLDEN_PASS6, "summerbp", false, false, true},
      {7, OPS_EVENT_TYPE_GOLDEN_PASS7, "mgbp"},
      {8, OPS_EVENT_TYPE_GOLDEN_PASS8, "egbp"},
      {9, OPS_EVENT_TYPE_GOLDEN_PASS9, "AHbp"},
      {10, OPS_EVENT_TYPE_GOLDEN_PASS10, "ws2bp", false, false},
      {11, OPS_EVENT_TYPE_GOLDEN_PASS11, "TDbp", false},
      {12, OPS_EVENT_TYPE_GOLDEN_PASS12, "NYbp"},
  });
}();
