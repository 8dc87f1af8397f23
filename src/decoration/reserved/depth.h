#pragma once
#include <string>
#include <vector>
#include "config/reserved/decoration_atlas.h"
#include "decoration/map/depth.h"
#include "engine/data/sort.h"

// Additions to decoration/map/depth.h.
namespace DecorationPropertyComponent {

inline engine::Vec3 ConvertMaxAnchorPosition(engine::Vec3 anchor, engine::Vec2 at) {
  return ConvertBuildingPosition(anchor, at);
}
inline engine::Vec3 ConvertGroundPosition(engine::Vec3 maxAnchor, engine::Vec2 at) { return {at.x, at.y, maxAnchor.z}; }
// Flat things are far behind everything that stands. A higher index is further in front.
engine::Vec3 ConvertSurfacePosition(int32_t area, engine::Vec2 at, int32_t index);
engine::Vec3 ConvertCommonSurfacePosition(engine::Vec2 at, int32_t index, float parentZ);

// Depths as integers, in millionths.
int32_t FloatZToIntZ(float z);
inline float IntZToFloatZ(int32_t z) { return float(z) / 1e6f; }
int32_t CompareFloatZ(float a, float b);
inline int32_t CompareIntZ(int32_t a, int32_t b) { return (a > b) - (a < b); }

// Returns the components below a node by depth, the foremost first.
template <class T>
std::vector<engine::Ref<T>> GenerateSortComponentList(const engine::Node& root) {
  std::vector<engine::Ref<T>> all;
  root.CollectBelow(all);
  engine::StableSort(all, [](auto& a, auto& b) {
    return CompareFloatZ(a->node()->WorldPosition().z, b->node()->WorldPosition().z) < 0;
  });
  return all;
}

// Returns the indexes of the atlases of an area that contain a picture: found by its depth, or else by its name.
std::vector<int32_t> CalculateAtlasNames(int32_t area, const std::string& sprite,
                                         const std::vector<DecorationAtlasConfig>& atlases, float z);

}  // namespace DecorationPropertyComponent
