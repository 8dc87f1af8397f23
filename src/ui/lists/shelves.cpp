#include <algorithm>

#include "engine/ui/layout.h"

using namespace engine;

namespace {

// A column of shop items. On a tablet it becomes two columns with slightly smaller items; each item goes where there is
// room first.
class Shelves : public LayoutGroup {
 public:
  Vec2 PreferredSize() const override { return {-1, Put(false)}; }

 protected:
  void Place() override { Put(true); }

 private:
  static constexpr float kWide = 1.4f;  // two columns if the room is wider than this many times the widest item

  float Put(bool places) const {
    const auto items = Items();
    float widest = 1;
    for (auto& item : items) widest = std::max(widest, item.size.x);
    const float room = Room().x, between = (*gap).x;
    const bool two = room > widest * kWide;
    const float scale = two ? std::min((room - between) / 2 / widest, 1.f) : 1, breadth = widest * scale;
    const float from = left + (room - (two ? 2 * breadth + between : breadth)) / 2;
    float foot[2] = {top, top};
    for (auto& item : items) {
      const size_t side = two && foot[1] < foot[0];
      const Vec2 size = item.size * scale;
      if (places) {
        const Vec2 corner{from + float(side) * (breadth + between) + (breadth - size.x) / 2, foot[side]};
        const Vec2 pivot = item.rect->Pivot(), spare = item.size - size;  // it shrinks towards its pivot
        item.rect->node()->SetScale(scale);
        PutAt(*item.rect, corner - Vec2{spare.x * pivot.x, spare.y * (1 - pivot.y)}, item.size);
      }
      foot[side] += size.y + (*gap).y;
    }
    return std::max(foot[0], foot[1]) - (items.empty() ? 0 : (*gap).y) + bottom;
  }
};
GAME_COMPONENT(Shelves);

}  // namespace
