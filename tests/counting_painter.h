#pragma once
#include "engine/draw/painter.h"

// Draws nothing and counts what it was asked for.
struct CountingPainter : engine::Painter {
  int drawn = 0;
  void Triangles(const engine::DrawState&, std::span<const engine::Vertex>, std::span<const uint16_t>) override {
    ++drawn;
  }
  void Mask(const engine::DrawState&, std::span<const engine::Vertex>, std::span<const uint16_t>, bool) override {}
  engine::Vec2 ToPixels(engine::Vec3 world) const override { return world.xy(); }
};
