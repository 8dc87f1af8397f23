#pragma once
#include <map>
#include <string>
#include "core/enums/decoration_life.h"
#include "engine/draw/sprite_renderer.h"

bool ParseSetting(std::string_view text, TileMapCellLayout& layout);

// A layer of tiles on a grid. Each cell is a child node with the name of its tile: <Thing name="grass" at="1.5 0.5"/>
// below a <TileMapComponent atlas="DecoCommonAtlas" CellSize="1 1"/>. If there are two in one place, the later one
// counts.
class TileMapComponent : public engine::Component {
 public:
  engine::Setting<std::string> atlas;
  engine::Setting<TileMapCellLayout> CellLayout{TileMapCellLayout::Rectangle};
  engine::Setting<engine::Vec2> CellSize{engine::Vec2{1, 1}};

  engine::Vec2 WorldPositionToGridPosition(engine::Vec2 local) const;  // the middle of the cell that contains it
  void AddCell(engine::Vec2 world, const std::string& tile);           // replaces the tile that is there
  void RemoveCell(engine::Vec2 world);
  void ShowPreviewCell(engine::Vec2 world, const std::string& tile);  // shows where the next tile would be
  void RemovePreviewCell();
  size_t Count() const { return cells_.size(); }

  void OnEnabled() override;

 private:
  using Key = std::pair<int32_t, int32_t>;
  Key KeyOf(engine::Vec2 middle) const;
  engine::Vec2 CellAt(engine::Vec2 world) const;
  void Show(engine::Ref<engine::Node> cell, const std::string& tile, float alpha = 1);
  std::map<Key, engine::Ref<engine::Node>> cells_;
  engine::Ref<engine::Node> preview_;
};
