#pragma once
#include <vector>
#include "engine/draw/drawable.h"
#include "engine/draw/flat_mesh.h"

// The land of the home world: grass, streets, and a terrace for each area. It is drawn from outlines, so that it stays
// sharp however close the camera is.
class MapGround : public engine::Drawable {
 public:
  struct Terrace {
    engine::Vec2 middle;
    engine::Color color;
    bool open = true;
  };
  // Half the size of an area's terrace, from the centre to the corners, and of the land that belongs to it.
  static constexpr engine::Vec2 kTerrace{7.5f, 4.25f}, kLand{8.6f, 4.9f};
  static constexpr engine::Vec2 kLake{11, 6.25f};  // around an island
  static bool OnTerrace(engine::Vec2 fromMiddle);
  static bool OnIsland(engine::Vec2 fromMiddle);

  // Sets what is drawn. Each island lies in a lake of its own.
  void Draw(engine::Rect land, const std::vector<Terrace>& terraces, const std::vector<Terrace>& islands = {});
  engine::Bounds WorldBounds() const override;
  void AddMeshes(engine::MeshPass& pass) override;

 private:
  using Outline = std::vector<engine::Vec2>;
  static Outline Lozenge(engine::Vec2 middle, engine::Vec2 half, float round);
  static Outline Spot(engine::Vec2 middle, float size);
  // An oval with slight irregularities, for shores.
  static Outline Shore(engine::Vec2 middle, engine::Vec2 half);
  // Fills an outline with a gradient from top to bottom. `feather` is the width of the soft edge.
  void Fill(const Outline& outline, engine::Color top, engine::Color bottom, float feather = 0.02f);
  void Line(engine::Vec2 from, engine::Vec2 to, float width, engine::Color color);
  void Streets(const std::vector<Terrace>& terraces);
  void Build(const Terrace& terrace);
  void Flood(const Terrace& island);

  engine::Rect land_;
  engine::FlatMesh mesh_;
};
