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
  Setting<float> end_width{-1};  // less than 0: the same
  Setting<Color> color;
  Setting<Color> end_color;
  Setting<bool> fades{false};  // from color to end_color
  Setting<bool> closed{false};
  // In place of the band: a picture that stands along the line again and again, as wide as the line, so far apart.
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
  Setting<float> life{0.4f};   // seconds until the line has caught up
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
