#include "decoration/reserved/tile_map.h"

#include <cmath>

#include "core/text/enum_name.h"
#include "items/rewards.h"

using namespace engine;

GAME_COMPONENT(TileMapComponent);

namespace {
constexpr float kPreviewAlpha = 0.6f, kPreviewZ = -1;
}

bool ParseSetting(std::string_view text, TileMapCellLayout& layout) { return ParseEnum(text, layout); }

Vec2 TileMapComponent::WorldPositionToGridPosition(Vec2 p) const {
  const Vec2 size = CellSize, half = size * 0.5f;
  if (CellLayout == TileMapCellLayout::Rectangle)
    return {std::floor(p.x / size.x) * size.x + half.x, std::floor(p.y / size.y) * size.y + half.y};
  // The middles of cells are where one index is even and the other one odd. Takes the nearer one of two candidates.
  const float u = p.x / half.x, v = p.y / half.y;
  float d = std::nearbyint(u), e = std::nearbyint(v);
  if (std::fmod(std::abs(d + e), 2.f) < 0.5f) {
    if (std::abs(u - d) > std::abs(v - e))
      d += u >= d ? 1 : -1;
    else
      e += v >= e ? 1 : -1;
  }
  return {d * half.x, e * half.y};
}
TileMapComponent::Key TileMapComponent::KeyOf(Vec2 middle) const {
  return {int32_t(std::lround(middle.x * 100)), int32_t(std::lround(middle.y * 100))};
}
Vec2 TileMapComponent::CellAt(Vec2 world) const {
  return WorldPositionToGridPosition(node()->ToLocal(Vec3(world)).xy());
}

void TileMapComponent::Show(Ref<Node> cell, const std::string& tile, float alpha) {
  auto picture = cell->GetOrAdd<SpriteRenderer>();
  picture->sprite = CommonUtils::GetSprite(*atlas, tile, true);
  picture->SetAlpha(alpha);
}
void TileMapComponent::AddCell(Vec2 world, const std::string& tile) {
  const Vec2 at = CellAt(world);
  auto& cell = cells_[KeyOf(at)];
  if (!cell) cell = Node::Make(tile, node());
  cell->SetName(tile);
  cell->SetPosition({at.x, at.y, 0});
  Show(cell, tile);
}
void TileMapComponent::RemoveCell(Vec2 world) {
  auto cell = cells_.extract(KeyOf(CellAt(world)));
  if (cell) DestroyNow(cell.mapped());
}
void TileMapComponent::ShowPreviewCell(Vec2 world, const std::string& tile) {
  if (!preview_) preview_ = Node::Make("previewCell", node());
  const Vec2 at = CellAt(world);
  preview_->SetPosition({at.x, at.y, kPreviewZ});
  Show(preview_, tile, kPreviewAlpha);
}
void TileMapComponent::RemovePreviewCell() {
  if (preview_) DestroyNow(std::exchange(preview_, nullptr));
}

void TileMapComponent::OnEnabled() {
  RemovePreviewCell();
  cells_.clear();
  for (auto& child : node()->Children()) {
    cells_[KeyOf(child->Position().xy())] = child;
    Show(child, child->Name());
  }
}
