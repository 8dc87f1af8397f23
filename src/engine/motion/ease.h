#pragma once
#include <cstdint>
#include <string_view>

namespace engine {

enum class Ease : uint8_t {
  OutQuad,  // the default of tweens
  Linear,
  InQuad,
  InOutQuad,
  InCubic,
  OutCubic,
  InOutCubic,
  InQuart,
  OutQuart,
  InSine,
  OutSine,
  InOutSine,
  InBack,  // InBack and OutBack overshoot
  OutBack,
  OutElastic,
  OutBounce,
  Hold,  // keeps the start value until the end
};

float Eased(Ease ease, float part);                    // part: how much of the time is over, 0 to 1
bool ParseSetting(std::string_view text, Ease& ease);  // "out-quad"

}  // namespace engine
