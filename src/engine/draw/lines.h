#pragma once
#include <memory>
#include <vector>
#include "engine/draw/drawable.h"
#include "engine/draw/texture.h"

namespace engine {

// A band through points of the world that always faces the camera, round at its ends and bends.
class LineRenderer : public Drawable {
 public:
  std::vector<Vec3> points;
  Setting<float> width{0.1f};
  Setting<float> end_width{-1};  // below 0: the same as width
  Setting<Color> color;
  Setting<Color> end_color;
  Setting<bool> fades{false};  // from color to end_color
  Setting<bool> closed{false};
  // If set, the line isn't a band but a row of copies of this picture, which are as wide as the line and link_distance
  // apart.
  Setting<std::shared_ptr<const Sprite>> link;
  Setting<float> link_distance{0.2f};

  void Paint(Painter& painter) override;
  Bounds WorldBounds() const override;

 private:
  void PaintLinks(Painter& painter) const;
};

// A line through the places where its node has just been.
class Trail : public LineRenderer {
 public:
  Setting<float> life{0.4f};   // seconds until a point of the line disappears
  Setting<float> step{0.05f};  // the least distance between its points
  Setting<bool> unscaled{false};
  void Clear();

  void OnEnabled() override;
  void OnAfterFrame(float delta) override;

 private:
  std::vector<double> times_;  // when each point was passed
  double now_ = 0;
};

}  // namespace engine
