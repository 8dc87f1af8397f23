#pragma once
#include <array>
#include <bitset>
#include "engine/ui/graphic.h"

// A picture that a finger rubs away, or paints back.
class ScratchCard : public engine::Graphic {
 public:
  engine::Setting<std::shared_ptr<const engine::Sprite>> sprite;

  void Fill(float alpha);                                                  // sets the opacity of the whole picture
  void Rub(engine::Vec2 from, engine::Vec2 to, float radius, bool erase);  // in the node's coordinates
  float Removed() const;                                                   // 0 to 1; transparent parts don't count
  engine::Vec2 FindRemaining(bool erase) const;                            // where most is left to do
  void Paint(engine::Painter& painter, engine::DrawState state, engine::Color tint) const override;

 private:
  engine::Rect Shown() const;  // where the picture is, without its empty margins

  static constexpr int kPieces = 36;  // cells along each side
  static constexpr size_t kCorners = (kPieces + 1) * (kPieces + 1);
  static engine::Vec2 Corner(size_t i, const engine::Rect& area);
  std::array<float, kCorners> alpha_ = [] {
    std::array<float, kCorners> full;
    full.fill(1);
    return full;
  }();
  std::bitset<kCorners> seen_ = std::bitset<kCorners>().set();  // where the picture isn't empty
};
