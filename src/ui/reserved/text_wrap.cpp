/*
 * Raises and turns the letters of a label along a curve, after every frame. A letter's place
 * between the first and the last one picks its height, and the curve just before and after that
 * place gives its angle.
 */
#include "ui/reserved/text_wrap.h"

#include <algorithm>
#include <cmath>

using namespace engine;

GAME_COMPONENT(TMTextWrap);

// Done in every frame, because a label lays out its letters again whenever its text, style or size changes.
void TMTextWrap::OnAfterFrame(float) {
  auto label = node()->Get<Label>();
  if (!label || !node()->Rectangle()) return;
  if (std::abs(scale_ - *CurveScale) > 0.01f) scale_ = *CurveScale;
  if (parsed_ != *VertexCurve) {
    parsed_ = *VertexCurve;
    // parsed_ is already set, so a text that can't be parsed isn't tried again in every frame. The
    // empty curve makes the method return below.
    if (!Curve::Parse(parsed_, curve_)) curve_ = {};
  }
  if (!curve_.Count()) return;
  auto& letters = label->Block().Characters();
  if (letters.empty()) return;
  auto [first, last] =
      std::minmax_element(letters.begin(), letters.end(), [](auto& a, auto& b) { return a.at.x < b.at.x; });
  // At least 1, so that a single letter doesn't divide by 0.
  float from = first->at.x, length = std::max(last->at.x - from, 1.f);
  for (auto& letter : letters) {
    constexpr float kStep = 0.01f;
    float at = (letter.at.x - from) / length, height = curve_.At(at)[0] * scale_;
    float next = curve_.At(std::min(at + kStep, 1.f))[0] * scale_,
          before = curve_.At(std::max(at - kStep, 0.f))[0] * scale_;
    letter.moved = {0, height};
    // If the text is 100 wide and the two heights differ by 2, this is atan2(2, 2), or 45 degrees.
    letter.turn = std::atan2(next - before, 2 * kStep * length) * kDegrees;
  }
}
