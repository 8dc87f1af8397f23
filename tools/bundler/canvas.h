#pragma once
#include <array>
#include <string>
#include <vector>

#include "picture.h"

// A picture that is being drawn: one plane for each channel, premultiplied, with the first row at the top.
class Canvas {
 public:
  using Plane = std::vector<float>;
  using Ink = std::array<float, 3>;
  Canvas(const std::vector<uint32_t>& pixels, int width, int height);  // not premultiplied, red in the lowest byte

  void Light(float size, float bright, float dark, Ink ink);  // bright along upper edges, dark along lower ones
  void Outline(float size, Ink ink);
  void Shadow(int dx, int dy, float blur, float strength);

  int Width() const { return width_; }
  int Height() const { return height_; }
  const Plane& Alpha() const { return a_; }

  // Reduces `step` × `step` pixels to one, cuts off transparent edges and returns the picture with its measures. `room`
  // is the margin around the picture's own `size`, both in screen units. A `page` keeps its transparent edges. Throws
  // if the picture is empty.
  Picture Finish(const std::string& name, engine::Vec2 size, float room, float density, int step, bool page) const;

 private:
  void Under(size_t i, float strength, Ink ink);
  Plane Shifted(const Plane& from, int dx, int dy) const;
  Plane Distance() const;
  void Blur(Plane& plane, float sigma) const;
  const int width_, height_;
  Plane r_, g_, b_, a_;
};
