#pragma once
#include "engine/scene/node.h"

namespace engine {

// Where physics has brought a body. Below what has shrunk to nothing no way leads back from the world: there it keeps
// its place.
inline void PlaceInWorld(Node& node, Vec3 at) {
  Vec3 above = node.Parent() ? node.Parent()->WorldScale() : Vec3{1, 1, 1};
  if (above.x * above.y * above.z != 0) node.SetWorldPosition(at);
}

}  // namespace engine
