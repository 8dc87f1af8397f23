#include "decoration/map/depth.h"

#include <algorithm>
#include <cmath>

#include "core/debug_util.h"
#include "engine/data/sort.h"
#include "engine/data/text.h"

using namespace engine;

namespace {

constexpr int32_t kSurface = 999;  // what all areas share
constexpr int32_t kBand = 100;
constexpr struct {
  int32_t area, z;
} kBases[] = {{103, -1000}, {300, -900}, {102, -800}, {100, -700}, {110, -600}, {101, -500},
              {104, -400},  {105, -300}, {108, -200}, {106, -100}, {107, 0},    {109, 100}};

}  // namespace

float DecorationPropertyComponent::Y2Z(float y) { return float(std::nearbyint(double(y) * 1000) / 1000); }

bool DecorationPropertyComponent::GetAreaBaseZ(int32_t area, int32_t& z) {
  auto* base = std::ranges::find(kBases, area, [](auto& b) { return b.area; });
  z = base == std::end(kBases) ? 0 : base->z;
  if (base != std::end(kBases)) return true;
  if (area != kSurface)
    DebugUtil::LogError(Format("GetAreaBaseZ error: not found area[{0}] base z, default return 0", area));
  return false;
}
bool DecorationPropertyComponent::CheckAreaZ(int32_t area, float z, std::string& error) {
  int32_t base = 0;
  error.clear();
  if (!GetAreaBaseZ(area, base) || (z >= float(base) && z <= float(base + kBand))) return true;
  error = Format("z = {0}, not in [{1}, {2}]", z, base, base + kBand);
  return false;
}
Vec3 DecorationPropertyComponent::ConvertBaseAnchorPosition(int32_t area, Vec2 at) {
  int32_t base = 0;
  GetAreaBaseZ(area, base);
  return Vec3(at, float(base));
}

std::vector<Ref<SpriteRenderer>> DecorationPropertyComponent::GetSortSpriteRendererList(const Node& root) {
  std::vector<Ref<SpriteRenderer>> all;
  root.CollectBelow(all);
  std::erase_if(all, [](auto& one) { return !*one->sprite; });
  StableSort(all, [](auto& a, auto& b) { return a->node()->WorldPosition().z < b->node()->WorldPosition().z; });
  return all;
}
std::string DecorationPropertyComponent::GetPath(const Node& node) {
  return node.Parent() ? GetPath(*node.Parent()) + "/" + node.Name() : node.Name();
}
