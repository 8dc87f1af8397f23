#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "engine/scene/math.h"

namespace OneLine {

// Of a picture: y grows upwards.
struct Pixel {
  int32_t x = 0, y = 0;
  constexpr Pixel operator+(Pixel o) const { return {x + o.x, y + o.y}; }
  constexpr Pixel operator-(Pixel o) const { return {x - o.x, y - o.y}; }
  constexpr bool operator==(const Pixel&) const = default;
  constexpr int32_t sqrMagnitude() const { return x * x + y * y; }
  engine::Vec2 Vec() const { return {float(x), float(y)}; }
};

inline constexpr Pixel kPicture{900, 1000};  // the size of all figures

struct PointConfig {
  Pixel Position;
  std::vector<int32_t> Edges;  // the solution: out, in, out, in; point 0 first out
};
struct EdgeConfig {
  int32_t A = 0, B = 0;     // points
  float Bend = 0;           // to the left of the way from A to B, in parts of its length
  std::vector<Pixel> Path;  // none: drawn between its points
};

// A line between two points. Whoever asks names the point from which it is counted.
struct Edge {
  int32_t a = 0, b = 0;
  std::vector<Pixel> path;  // from a to b, each pixel beside the one before

  int32_t GetEndPoint(int32_t start) const { return start == a ? b : a; }
  int32_t GetPixelIndex(int32_t start, Pixel at) const;  // searched from its end
  Pixel GetPixelAtIndex(int32_t start, int32_t index) const;
  // Where the pen goes when the finger has moved so far: a third further, along the line alone.
  Pixel GetBestOffsetPositionOnPath(Pixel pen, Pixel moved) const;
};

// What is to be drawn in one stroke.
struct Figure {
  // As its file has them
  std::string Toy;  // that it shows: a picture of the game's atlas
  int32_t m_BrushSize = 0;
  std::vector<PointConfig> m_PointConfigs;
  std::vector<EdgeConfig> m_EdgeConfigs;
  const PointConfig& Point(int32_t index) const { return m_PointConfigs[size_t(index)]; }

  std::vector<Edge> edges;
  int32_t length = 1;  // of all lines together, in pixels

  // What is wrong with it; empty: it can be played.
  std::string Read(const std::string& json);
  std::string Build();  // its lines, from what the file has
  int32_t GetNearestPoint(Pixel at) const;
};
std::vector<Pixel> PathBetween(Pixel a, Pixel b, float bend);

}  // namespace OneLine
