#pragma once
#include <string>
#include <vector>
#include "engine/draw/sprite_renderer.h"

// Depth on the map: what is higher up on the map is further back. An object is as far behind its area's anchor as it is
// above it. On maps whose areas are prepared separately, each area has its own range of depths.
namespace DecorationPropertyComponent {

float Y2Z(float y);  // rounded to three decimals
inline float ConvertBuildingZ(engine::Vec3 anchor, float y) { return anchor.z + Y2Z(y - anchor.y); }
inline engine::Vec3 ConvertBuildingPosition(engine::Vec3 anchor, engine::Vec2 at, float extraZ = 0) {
  return {at.x, at.y, ConvertBuildingZ(anchor, at.y) + extraZ};
}

bool GetAreaBaseZ(int32_t area, int32_t& z);  // false: it has no range, and z is 0
bool CheckAreaZ(int32_t area, float z, std::string& error);
engine::Vec3 ConvertBaseAnchorPosition(int32_t area, engine::Vec2 at);

using Renderers = std::vector<engine::Ref<engine::SpriteRenderer>>;
Renderers GetSortSpriteRendererList(Renderers all);  // only those with a picture, the foremost first
Renderers GetSortSpriteRendererList(const engine::Node& root);
// Sorts the renderers of a whole map. `defaults` are those that exist before anything is built, without the ground
// and the first areas.
void GenerateSortSpriteRenderer(const engine::Node& map, Renderers& sorted, Renderers& defaults);
void AddSpriteRenderer(const engine::Node& root, Renderers& all, Renderers* defaults);

std::string GetPath(const engine::Node& node);

}  // namespace DecorationPropertyComponent

// Returns a position on the map with its depth. All areas of the town use the same anchor, because people walk from one
// to another.
inline engine::Vec3 OnMap(engine::Vec2 at, float extraZ = 0) {
  return DecorationPropertyComponent::ConvertBuildingPosition({}, at, extraZ);
}
