#include "minigames/common/draw_area.h"

#include <ranges>

#include "engine/ui/canvas.h"

using namespace engine;

GAME_COMPONENT(DrawArea);

Vec2 DrawArea::Local(const Touch& touch) const {
  Vec2 at;
  ScreenToLocal(*node(), touch.at, at);
  return at;
}
void DrawArea::OnPress(const Touch& touch) {
  if (finger_ >= 0) return;
  finger_ = touch.finger;
  pressed(Local(touch));
}
// Handles drags in addition to OnFrame, because a quick finger may turn within a frame, and the next finger may come
// down before that frame is over.
void DrawArea::OnDrag(const Touch& touch) {
  if (touch.finger == finger_) moved(Local(touch));
}
void DrawArea::OnRelease(const Touch& touch) {
  if (touch.finger != finger_ || touch.phase == TouchPhase::Moved) return;
  moved(Local(touch));
  Lift();
}
void DrawArea::OnFrame(float) {
  if (finger_ < 0) return;
  auto& down = Touches::Down();
  for (auto& touch : std::views::reverse(down))  // latest first: the same finger may have come down again
    if (touch.finger == finger_) {
      moved(Local(touch));
      if (touch.phase == TouchPhase::Began || touch.phase == TouchPhase::Moved) return;
      break;
    }
  Lift();
}
void DrawArea::Lift() {
  if (finger_ < 0) return;
  finger_ = -1;
  lifted();
}
