/*
 * Turns a press and its release into clicks on hot spots. OnPress() stores the starting point,
 * OnRelease() checks the time and distance, and OnPointerClick() goes through everything at the
 * point of release, so hot spots that overlap are all clicked.
 */
#include "ui/reserved/ck_scroll_view.h"

#include "engine/object/loop.h"
#include "engine/ui/canvas.h"

using namespace engine;

GAME_COMPONENT(CKEmptyRaycast);
GAME_COMPONENT(CKEmptyButton);
GAME_COMPONENT(CKScrollView);

namespace {
constexpr double kShortest = 0.05;  // seconds
constexpr float kFurthest = 120;    // units of the screen
}  // namespace

void CKScrollView::OnPress(const Touch& touch) {
  IsTouched = true;
  LastTouchPoint = touch.at;
  OnTapScreen();
}
void CKScrollView::OnRelease(const Touch& touch) {
  IsTouched = false;
  auto canvas = Canvas::TopOf(*node());
  // Only the start and the end count, not the path between. At 0.5 units per pixel, 200 pixels are
  // 100 units and still a click. Without a canvas, pixels count as units.
  const float moved = (touch.at - LastTouchPoint).Length() * (canvas ? canvas->UnitsPerPixel() : 1);
  if (!TouchLock::Locked() && Time().realNow - touch.since >= kShortest && moved < kFurthest) OnPointerClick(touch);
}
void CKScrollView::OnPointerClick(const Touch& touch) {
  for (auto& hit : Touches::AllAt(touch.at))
    if (auto button = hit ? hit->Get<CKEmptyButton>() : nullptr) button->OnClick();
}
