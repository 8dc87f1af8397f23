#include "decoration/reserved/depth.h"

#include <algorithm>
#include <cmath>

using namespace engine;

constexpr float kAreaSurfaces = 2000, kCommonSurfaces = 3000, kAbove = -0.01f;

Vec3 DecorationPropertyComponent::ConvertSurfacePosition(int32_t area, Vec2 at, int32_t index) {
  return {at.x, at.y, float(index) * kAbove + kAreaSurfaces + ConvertBaseAnchorPosition(area, at).z};
}
Vec3 DecorationPropertyComponent::ConvertCommonSurfacePosition(Vec2 at, int32_t index, float parentZ) {
  return {at.x, at.y, float(index) * kAbove + kCommonSurfaces + parentZ};
}

int32_t DecorationPropertyComponent::FloatZToIntZ(float z) {
  constexpr double kMost = 2147483647;
  return int32_t(std::clamp(std::floor(double(z * 1e6f)), -kMost, kMost));
}
int32_t DecorationPropertyComponent::CompareFloatZ(float a, float b) {
  const double apart = double(a - b);
  return (apart > 1e-6) - (apart < -1e-6);
}

std::vector<int32_t> DecorationPropertyComponent::CalculateAtlasNames(int32_t area, const std::string& sprite,
                                                                      const std::vector<DecorationAtlasConfig>& atlases,
                                                                      float z) {
  constexpr float kSame = 1e-5f;
  std::vector<int32_t> named;
  for (size_t i = 0; i < atlases.size(); ++i) {
    const DecorationAtlasConfig& atlas = atlases[i];
    if (atlas.AreaId != area) continue;
    if (atlas.MaxZ + kSame >= z) {
      const bool border = i + 1 < atlases.size() && atlases[i + 1].AreaId == area && atlases[i + 1].MinZ == atlas.MaxZ;
      return border ? std::vector{int32_t(i), int32_t(i) + 1} : std::vector{int32_t(i)};
    }
    if (atlas.Sprites.contains(sprite)) named.push_back(int32_t(i));
  }
  return named;
}
