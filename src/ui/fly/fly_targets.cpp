#include "ui/fly/fly_targets.h"

#include <algorithm>
#include <vector>

#include "ui/ui_root.h"

using namespace engine;

namespace {
auto& Targets() {
  static std::vector<FlyTarget> targets;
  return targets;
}
}  // namespace

bool RegisterFlyTarget(FlyTarget target) {
  auto& all = Targets();
  auto after = std::find_if(all.begin(), all.end(), [&](auto& t) { return t.order > target.order; });
  return all.insert(after, target), true;
}

Ref<Node> FindFlyTarget(ItemType type, FlyPlaces place) {
  for (ItemType wanted : {type, ItemType::None})
    for (auto& target : Targets())
      if (target.type == wanted && target.places & place)
        if (auto node = target.find()) return node;
  return nullptr;
}
Ref<Node> FindFlySource(ItemType type) {
  const auto source = FindFlyTarget(type, kFlyHome);
  return source ? source : Ref<Node>(UIRoot::Instance().mRoot);
}
