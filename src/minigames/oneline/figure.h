#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "engine/scene/math.h"

namespace OneLine {

// A pixel of a picture; y grows upwards.
struct Pixel {
  int32_t x = 0, y = 0;
  constexpr Pixel operator+(Pixel o) const { return {x + o.x, y + o.y}; }
  constexpr Pixel operator-(Pixel o) const { return {x - o.x, y - o.y}; }
  constexpr bool operator==(const Pixel&) const = default;
  constexpr int32_t sqrMagnitude() const { return x * x + y * y; }
  engine::Vec2 Vec() const { return {float(x), float(y)}; }
};

inline constexpr Pixel kPicture{900, 1000};  // the usual size of figures

struct PointConfig {
  Pixel Position;
  std::vector<int32_t> Edges;  // lines in the order of the solution: in, out, in...; those of point 0 begin with out
};
struct EdgeConfig {
  int32_t A = 0, B = 0;     // indices of its points
  float Bend = 0;           // how far it curves to the left on the way from A to B, relative to their distance
  std::vector<Pixel> Path;  // empty: computed from the other members
};

// A line between two points. Functions with `start` count from that end.
struct Edge {
  int32_t a = 0, b = 0;
  std::vector<Pixel> path;  // from a to b, each pixel beside the one before

  int32_t GetEndPoint(int32_t start) const { return start == a ? b : a; }
  int32_t GetPixelIndex(int32_t start, Pixel at) const;  // if it occurs twice, the one nearer to b
  Pixel GetPixelAtIndex(int32_t start, int32_t index) const;
  // Returns where the pen goes when the finger has moved by `moved`: a third further, but only along the line.
  Pixel GetBestOffsetPositionOnPath(Pixel pen, Pixel moved) const;
};

// A figure that can be drawn in one stroke.
struct Figure {
  // Read from its file
  std::string Toy;  // the toy that it shows: a picture of the game's atlas
  int32_t m_BrushSize = 0;
  std::vector<PointConfig> m_PointConfigs;
  std::vector<EdgeConfig> m_EdgeConfigs;
  Pixel Size = kPicture;
  const PointConfig& Point(int32_t index) const { return m_PointConfigs[size_t(index)]; }

  std::vector<Edge> edges;
  int32_t length = 1;  // of all lines together, in pixels

  // Returns what is wrong with the file; empty if the figure can be played.
  std::string Read(const std::string& json);
  std::string Build();  // makes `edges` from what the file contains
  int32_t GetNearestPoint(Pixel at) const;
};
std::vector<Pixel> PathBetween(Pixel a, Pixel b, float bend);

}  // namespace OneLine
