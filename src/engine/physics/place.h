#pragma once
#include "engine/scene/node.h"

namespace engine {

// Moves a node to where physics has brought its body. If a node above is scaled to 0, no local position leads there, so
// the node stays where it is.
inline void PlaceInWorld(Node& node, Vec3 at) {
  Vec3 above = node.Parent() ? node.Parent()->WorldScale() : Vec3{1, 1, 1};
  if (above.x * above.y * above.z != 0) node.SetWorldPosition(at);
}

}  // namespace engine
