#pragma once
#include <string>
#include <vector>
#include "config/decoration_atlas.h"
#include "engine/data/sort.h"
#include "engine/draw/sprite_renderer.h"

// Depth on the map: what stands higher up lies further back, as far from its area's anchor as it is above it. Maps
// whose areas are prepared one by one give each area a band of its own.
class DecorationPropertyComponent {
 public:
  using Renderers = std::vector<engine::Ref<engine::SpriteRenderer>>;

  static float Y2Z(float y);  // to three places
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

  static bool GetAreaBaseZ(int32_t area, int32_t& z);  // false: it has no band, and z is 0
  static bool CheckAreaZ(int32_t area, float z, std::string& error);
  static engine::Vec3 ConvertBaseAnchorPosition(int32_t area, engine::Vec2 at);
  // What lies flat is far behind all that stands, the later ones in front.
  static engine::Vec3 ConvertSurfacePosition(int32_t area, engine::Vec2 at, int32_t index);
  static engine::Vec3 ConvertCommonSurfacePosition(engine::Vec2 at, int32_t index, float parentZ);

  // Depths as whole millionths.
  static int32_t FloatZToIntZ(float z);
  static float IntZToFloatZ(int32_t z) { return float(z) / 1e6f; }
  static int32_t CompareFloatZ(float a, float b);
  static int32_t CompareIntZ(int32_t a, int32_t b) { return (a > b) - (a < b); }

  // The foremost first.
  template <class T>
  static std::vector<engine::Ref<T>> GenerateSortComponentList(const engine::Node& root);
  static Renderers GetSortSpriteRendererList(Renderers all);  // those that show a picture
  static Renderers GetSortSpriteRendererList(const engine::Node& root);
  // Of a whole map, and which of them are there before anything is built.
  static void GenerateSortSpriteRenderer(const engine::Node& map, Renderers& sorted, Renderers& defaults);
  static void AddSpriteRenderer(const engine::Node& root, Renderers& all, Renderers* defaults);

  static std::string GetPath(const engine::Node& node);
  // Which atlases of an area have a picture: by its depth, else by its name.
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

// The town's anchors all lie on one slope: who walks there goes from area to area.
inline engine::Vec3 OnMap(engine::Vec2 at, float extraZ = 0) {
  return DecorationPropertyComponent::ConvertBuildingPosition({}, at, extraZ);
}
