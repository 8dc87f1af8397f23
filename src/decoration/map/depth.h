#pragma once
#include <string>
#include <vector>
#include "engine/draw/sprite_renderer.h"

// Depth on the map: what stands higher up lies further back, as far from its anchor as it is above it. Maps whose areas
// are prepared one by one give each area a band of its own.
class DecorationPropertyComponent {
 public:
  static float Y2Z(float y);  // to three places
  static float ConvertBuildingZ(engine::Vec3 anchor, float y) { return anchor.z + Y2Z(y - anchor.y); }
  static engine::Vec3 ConvertBuildingPosition(engine::Vec3 anchor, engine::Vec2 at, float extraZ = 0) {
    return {at.x, at.y, ConvertBuildingZ(anchor, at.y) + extraZ};
  }

  static bool GetAreaBaseZ(int32_t area, int32_t& z);  // false: it has no band, and z is 0
  static bool CheckAreaZ(int32_t area, float z, std::string& error);
  static engine::Vec3 ConvertBaseAnchorPosition(int32_t area, engine::Vec2 at);

  // All that show a picture, the foremost first.
  static std::vector<engine::Ref<engine::SpriteRenderer>> GetSortSpriteRendererList(const engine::Node& root);
  static std::string GetPath(const engine::Node& node);
};

// The town has one anchor for all: who walks there goes from area to area.
inline engine::Vec3 OnMap(engine::Vec2 at, float extraZ = 0) {
  return DecorationPropertyComponent::ConvertBuildingPosition({}, at, extraZ);
}
