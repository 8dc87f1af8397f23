#include "ui/widgets/first_moment.h"

#include <utility>

#include "engine/object/loop.h"

using engine::Time;

void FirstMoment::Begin() { since_ = Time().realNow; }
bool FirstMoment::Lasts() const { return Time().realNow - since_ < 0.5; }
bool FirstMoment::LastsForUse(bool any) const { return any ? Time().realNow - since_ < 0.35 : Lasts(); }
bool FirstMoment::LastsForCoins() {
  const double now = Time().realNow, shown = now - since_, before = std::exchange(tapped_, now);
  return shown < 1 || (shown < 2 && now - before < 0.4);
}
