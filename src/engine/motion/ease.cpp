#include "engine/motion/ease.h"

#include <cmath>
#include <iterator>
#include <numbers>

namespace engine {
namespace {
constexpr float kPi = std::numbers::pi_v<float>;
constexpr float kOvershoot = 1.70158f;

float InBack(float t) { return t * t * ((kOvershoot + 1) * t - kOvershoot); }
float OutBounce(float t) {
  constexpr float kHeight = 7.5625f, kWidth = 2.75f;
  if (t < 1 / kWidth) return kHeight * t * t;
  if (t < 2 / kWidth) return t -= 1.5f / kWidth, kHeight * t * t + 0.75f;
  if (t < 2.5f / kWidth) return t -= 2.25f / kWidth, kHeight * t * t + 0.9375f;
  return t -= 2.625f / kWidth, kHeight * t * t + 0.984375f;
}
float InOut(float (*in)(float), float t) { return t < 0.5f ? in(2 * t) / 2 : 1 - in(2 - 2 * t) / 2; }
}  // namespace

float Eased(Ease ease, float t) {
  auto quad = [](float x) { return x * x; };
  auto cubic = [](float x) { return x * x * x; };
  float u = 1 - t;
  switch (ease) {
    case Ease::Linear:
      return t;
    case Ease::InQuad:
      return t * t;
    case Ease::OutQuad:
      return 1 - u * u;
    case Ease::InOutQuad:
      return InOut(quad, t);
    case Ease::InCubic:
      return t * t * t;
    case Ease::OutCubic:
      return 1 - u * u * u;
    case Ease::InOutCubic:
      return InOut(cubic, t);
    case Ease::InQuart:
      return t * t * t * t;
    case Ease::OutQuart:
      return 1 - u * u * u * u;
    case Ease::InSine:
      return 1 - std::cos(t * kPi / 2);
    case Ease::OutSine:
      return std::sin(t * kPi / 2);
    case Ease::InOutSine:
      return (1 - std::cos(t * kPi)) / 2;
    case Ease::InBack:
      return InBack(t);
    case Ease::OutBack:
      return 1 - InBack(u);
    case Ease::OutElastic:
      return t <= 0 ? 0 : t >= 1 ? 1 : std::pow(2.f, -10 * t) * std::sin((t - 0.075f) * 2 * kPi / 0.3f) + 1;
    case Ease::OutBounce:
      return OutBounce(t);
    case Ease::Hold:
      return t < 1 ? 0 : 1;
  }
  return t;
}

bool ParseSetting(std::string_view text, Ease& ease) {
  constexpr std::string_view kNames[] = {"out-quad",   "linear",       "in-quad",  "in-out-quad", "in-cubic",
                                         "out-cubic",  "in-out-cubic", "in-quart", "out-quart",   "in-sine",
                                         "out-sine",   "in-out-sine",  "in-back",  "out-back",    "out-elastic",
                                         "out-bounce", "hold"};
  for (size_t i = 0; i < std::size(kNames); ++i)
    if (kNames[i] == text) return ease = Ease(i), true;
  return false;
}

}  // namespace engine
