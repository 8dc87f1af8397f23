#include "tests/wander/targets.h"

#include "engine/scene/camera.h"
#include "engine/ui/touch.h"

using namespace engine;

namespace {

void CollectTargets(Node& from, std::string name, std::vector<std::pair<Node*, std::string>>& found) {
  if (!from.Active()) return;
  name += "/" + from.Name();
  for (auto& component : from.Components())
    if (auto* handler = dynamic_cast<TouchHandler*>(component.get());
        handler && handler->Wants() & TouchHandler::kClick) {
      found.emplace_back(&from, name);
      break;
    }
  for (auto& child : from.Children()) CollectTargets(*child, name, found);
}

}  // namespace

std::vector<Target> TargetsOf(const Player& player) {
  std::vector<std::pair<Node*, std::string>> found;
  CollectTargets(*player.Root(), "", found);
  std::vector<Target> seen;
  for (auto& [node, name] : found) {
    const Vec2 at = player.PixelsOf(*node), screen = ScreenSize();
    if (at.x < 0 || at.y < 0 || at.x >= screen.x || at.y >= screen.y) continue;
    if (auto hit = Touches::Topmost(at); hit && hit->IsBelow(node)) seen.push_back({node, name, at});
  }
  return seen;
}
