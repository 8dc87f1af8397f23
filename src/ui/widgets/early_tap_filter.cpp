#include "ui/widgets/early_tap_filter.h"

#include <utility>

#include "engine/object/loop.h"

using engine::Time;

void EarlyTapFilter::Restart() { since_ = Time().realNow; }
bool EarlyTapFilter::Blocks() const { return Time().realNow - since_ < 0.5; }
bool EarlyTapFilter::BlocksUse(bool any) const { return any ? Time().realNow - since_ < 0.35 : Blocks(); }
bool EarlyTapFilter::BlocksUnread(double least) {
  const double now = Time().realNow, shown = now - since_, before = std::exchange(tapped_, now);
  return shown < least || (shown < 2 * least && now - before < 0.4);
}
