#pragma once
#include <string>
#include <vector>
#include "config/decoration_atlas.h"
#include "engine/data/sort.h"
#include "engine/draw/sprite_renderer.h"

// Depth on the map: what is higher up on the map is further back. An object is as far behind its area's anchor as it is
// above it. On maps whose areas are prepared separately, each area has its own range of depths.
class DecorationPropertyComponent {
 public:
  using Renderers = std::vector<engine::Ref<engine::SpriteRenderer>>;

  static float Y2Z(float y);  // rounded to three decimals
  static float ConvertBuildingZ(engine::Vec3 anchor, float y) { return anchor.z + Y2Z(y - anchor.y); }
  static engine::Vec3 ConvertBuildingPosition(engine::Vec3 anchor, engine::Vec2 at, float extraZ = 0) {
    return {at.x, at.y, ConvertBuildingZ(anchor, at.y) + extraZ};
  }
  static engine::Vec3 ConvertMaxAnchorPosition(engine::Vec3 anchor, engine::Vec2 at) {
    return ConvertBuildingPosition(anchor, at);
  }
  static engine::Vec3 ConvertGroundPosition(engine::Vec3 maxAnchor, engine::Vec2 at) {
    return {at.x, at.y, maxAnchor.z};
  }

  static bool GetAreaBaseZ(int32_t area, int32_t& z);  // false: it has no range, and z is 0
  static bool CheckAreaZ(int32_t area, float z, std::string& error);
  static engine::Vec3 ConvertBaseAnchorPosition(int32_t area, engine::Vec2 at);
  // Flat things are far behind everything that stands. A higher index is further in front.
  static engine::Vec3 ConvertSurfacePosition(int32_t area, engine::Vec2 at, int32_t index);
  static engine::Vec3 ConvertCommonSurfacePosition(engine::Vec2 at, int32_t index, float parentZ);

  // Depths as integers, in millionths.
  static int32_t FloatZToIntZ(float z);
  static float IntZToFloatZ(int32_t z) { return float(z) / 1e6f; }
  static int32_t CompareFloatZ(float a, float b);
  static int32_t CompareIntZ(int32_t a, int32_t b) { return (a > b) - (a < b); }

  // Returns the components below a node by depth, the foremost first.
  template <class T>
  static std::vector<engine::Ref<T>> GenerateSortComponentList(const engine::Node& root);
  static Renderers GetSortSpriteRendererList(Renderers all);  // only those with a picture
  static Renderers GetSortSpriteRendererList(const engine::Node& root);
  // Sorts the renderers of a whole map. `defaults` are those that exist before anything is built, without the ground
  // and the first areas.
  static void GenerateSortSpriteRenderer(const engine::Node& map, Renderers& sorted, Renderers& defaults);
  static void AddSpriteRenderer(const engine::Node& root, Renderers& all, Renderers* defaults);

  static std::string GetPath(const engine::Node& node);
  // Returns the indexes of the atlases of an area that contain a picture: found by its depth, or else by its name.
  static std::vector<int32_t> CalculateAtlasNames(int32_t area, const std::string& sprite,
                                                  const std::vector<DecorationAtlasConfig>& atlases, float z);
};

template <class T>
std::vector<engine::Ref<T>> DecorationPropertyComponent::GenerateSortComponentList(const engine::Node& root) {
  std::vector<engine::Ref<T>> all;
  root.CollectBelow(all);
  engine::StableSort(all, [](auto& a, auto& b) {
    return CompareFloatZ(a->node()->WorldPosition().z, b->node()->WorldPosition().z) < 0;
  });
  return all;
}

// Returns a position on the map with its depth. All areas of the town use the same anchor, because people walk from one
// to another.
inline engine::Vec3 OnMap(engine::Vec2 at, float extraZ = 0) {
  return DecorationPropertyComponent::ConvertBuildingPosition({}, at, extraZ);
}
