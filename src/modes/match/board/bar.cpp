#include "modes/match/board/bar.h"

#include <algorithm>

using namespace engine;

size_t Bar::CountOf(int32_t id) const {
  return size_t(std::count_if(toys_.begin(), toys_.end(), [&](auto& toy) { return toy->Id() == id; }));
}
Bar::Taken Bar::Take(Ref<Toy> toy) {
  Taken taken;
  auto last = std::find_if(toys_.rbegin(), toys_.rend(), [&](auto& other) { return other->Id() == toy->Id(); });
  if (last != toys_.rend()) taken.behind = *last;
  auto at = toys_.insert(last == toys_.rend() ? toys_.end() : last.base(), toy);
  if (CountOf(toy->Id()) < 3) return taken;
  taken.matched.assign(at - 2, at + 1);
  toys_.erase(at - 2, at + 1);
  matched_ += 3;
  return taken;
}
void Bar::Remove(Ref<Toy> toy) { std::erase(toys_, toy); }
