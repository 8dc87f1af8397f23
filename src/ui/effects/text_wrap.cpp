#include "ui/effects/text_wrap.h"

#include <algorithm>
#include <cmath>

#include "engine/motion/curve.h"

using namespace engine;

GAME_COMPONENT(TMTextWrap);

void TMTextWrap::OnAfterFrame(float) {
  auto label = node()->Get<Label>();
  if (!label || !node()->Rectangle()) return;
  Vec2 box = node()->Rectangle()->Size();
  if (shown_ == label->Text() && box_ == box && std::abs(scale_ - *CurveScale) <= 0.01f) return;
  shown_ = label->Text();
  box_ = box;
  scale_ = *CurveScale;
  Curve curve;
  if (!Curve::Parse(*VertexCurve, curve)) return;
  auto& letters = label->Block().Characters();
  if (letters.empty()) return;
  auto [first, last] =
      std::minmax_element(letters.begin(), letters.end(), [](auto& a, auto& b) { return a.at.x < b.at.x; });
  float from = first->at.x, length = std::max(last->at.x - from, 1.f);
  for (auto& letter : letters) {
    constexpr float kStep = 0.01f;
    float at = (letter.at.x - from) / length, height = curve.At(at)[0] * scale_;
    float next = curve.At(std::min(at + kStep, 1.f))[0] * scale_,
          before = curve.At(std::max(at - kStep, 0.f))[0] * scale_;
    letter.moved = {0, height};
    letter.turn = std::atan2(next - before, 2 * kStep * length) * kDegrees;
  }
}
