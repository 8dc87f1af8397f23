#include "decoration/map/depth.h"

#include <algorithm>
#include <cmath>

#include "decoration/tables.h"
#include "engine/data/sort.h"
#include "engine/data/text.h"
#include "engine/object/log.h"

using namespace engine;

namespace {

constexpr int32_t kSurface = 999;  // stands for the ground that all areas share
constexpr int32_t kBand = 100;
constexpr int32_t kInitialAreas[] = {100, 101, 300};
constexpr struct {
  int32_t area, z;
} kBases[] = {{103, -1000}, {300, -900}, {102, -800}, {100, -700}, {110, -600}, {101, -500},
              {104, -400},  {105, -300}, {108, -200}, {106, -100}, {107, 0},    {109, 100}};

using Renderers = DecorationPropertyComponent::Renderers;

// Adds the looks of a building point. One of them may be there from the start.
void AddPoint(const Node& point, Renderers& sorted, Renderers& defaults) {
  int32_t id = 0, item = 0;
  const bool numbered = ParseNumber(point.Name(), id);
  auto row = numbered ? DecorationConfigManager::Instance().GetNodeConfig(id) : nullptr;
  if (!row) return DecorationPropertyComponent::AddSpriteRenderer(point, sorted, &defaults);
  for (auto& look : point.Children()) {
    const bool isDefault = ParseNumber(look->Name(), item) && item == row->defaultItem;
    DecorationPropertyComponent::AddSpriteRenderer(*look, sorted, isDefault ? &defaults : nullptr);
  }
}

}  // namespace

float DecorationPropertyComponent::Y2Z(float y) { return float(std::nearbyint(double(y) * 1000) / 1000); }

bool DecorationPropertyComponent::GetAreaBaseZ(int32_t area, int32_t& z) {
  auto* base = std::ranges::find(kBases, area, [](auto& b) { return b.area; });
  z = base == std::end(kBases) ? 0 : base->z;
  if (base != std::end(kBases)) return true;
  if (area != kSurface) LogFault(Format("GetAreaBaseZ error: not found area[{0}] base z, default return 0", area));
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

DecorationPropertyComponent::Renderers DecorationPropertyComponent::GetSortSpriteRendererList(Renderers all) {
  std::erase_if(all, [](auto& one) { return !*one->sprite; });
  StableSort(all, [](auto& a, auto& b) { return a->node()->WorldPosition().z < b->node()->WorldPosition().z; });
  return all;
}
DecorationPropertyComponent::Renderers DecorationPropertyComponent::GetSortSpriteRendererList(const Node& root) {
  Renderers all;
  root.CollectBelow(all);
  return GetSortSpriteRendererList(std::move(all));
}
void DecorationPropertyComponent::AddSpriteRenderer(const Node& root, Renderers& all, Renderers* defaults) {
  const Renderers below = GetSortSpriteRendererList(root);
  all.insert(all.end(), below.begin(), below.end());
  if (defaults) defaults->insert(defaults->end(), below.begin(), below.end());
}
void DecorationPropertyComponent::GenerateSortSpriteRenderer(const Node& map, Renderers& sorted, Renderers& defaults) {
  sorted.clear();
  defaults.clear();
  if (auto surface = map.Find("Surface")) AddSpriteRenderer(*surface, sorted, nullptr);
  auto areas = map.Find("Areas");
  for (size_t i = 0; areas && i < areas->ChildCount(); ++i) {
    const Node& area = *areas->Child(i);
    int32_t id = 0;
    ParseNumber(area.Name(), id);
    if (std::ranges::find(kInitialAreas, id) != std::end(kInitialAreas)) {
      AddSpriteRenderer(area, sorted, nullptr);
      continue;
    }
    for (auto& part : area.Children())
      if (part->Name() != area.Name())
        AddSpriteRenderer(*part, sorted, &defaults);
      else
        for (auto& point : part->Children()) AddPoint(*point, sorted, defaults);
  }
  sorted = GetSortSpriteRendererList(std::move(sorted));
  defaults = GetSortSpriteRendererList(std::move(defaults));
}

std::string DecorationPropertyComponent::GetPath(const Node& node) {
  return node.Parent() ? GetPath(*node.Parent()) + "/" + node.Name() : node.Name();
}
