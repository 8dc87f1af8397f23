#include "ui/reserved/polygon.h"

#include "engine/data/text.h"
#include "engine/object/log.h"

using namespace engine;

GAME_COMPONENT(UIPolygon);

void UIPolygon::OnCreated() {
  corners_.clear();
  for (auto text : Split(*points, ',', false)) {
    Vec2 corner;
    if (ParseSetting(Trim(text), corner))
      corners_.push_back(corner);
    else
      LogFault(Format("{0}: '{1}' is not a valid corner", node()->Name(), text));
  }
}
bool UIPolygon::Contains(Vec2 at) const {
  bool inside = false;
  for (size_t i = 0, k = corners_.size() - 1; i < corners_.size(); k = i++) {
    Vec2 a = corners_[i], b = corners_[k];
    if ((a.y > at.y) != (b.y > at.y) && at.x < (b.x - a.x) * (at.y - a.y) / (b.y - a.y) + a.x) inside = !inside;
  }
  return inside;
}
