#include "minigames/common/draw_area.h"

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
void DrawArea::OnFrame(float) {
  if (finger_ < 0) return;
  for (auto& touch : Touches::Down())
    if (touch.finger == finger_) {
      moved(Local(touch));
      if (finger_ < 0 || touch.phase == TouchPhase::Began || touch.phase == TouchPhase::Moved) return;
      break;
    }
  if (finger_ < 0) return;
  finger_ = -1;
  lifted();
}
