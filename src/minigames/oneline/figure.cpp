/*
 * Turns a figure's JSON into checked pixel paths and answers the geometric questions that come up
 * while it is drawn. Read fills the configs and hands over to Build, which takes each line's
 * stored path or has PathBetween compute one, and rejects what doesn't fit together. The functions
 * of Edge index into these paths from either end, so they rely on Build having succeeded.
 */
#include "minigames/oneline/figure.h"

#include <algorithm>
#include <cmath>

#include "engine/data/document.h"
#include "engine/data/text.h"

using namespace engine;

namespace OneLine {

int32_t Edge::GetPixelIndex(int32_t start, Pixel at) const {
  const auto found = std::find(path.rbegin(), path.rend(), at);
  // `at` must lie on the path: a missing pixel gives -1 when counted from a, and the path's size
  // when counted from b.
  const auto index = int32_t(path.rend() - found) - 1;
  return start == a ? index : int32_t(path.size()) - 1 - index;
}
Pixel Edge::GetPixelAtIndex(int32_t start, int32_t index) const {
  return path[start == a ? size_t(index) : path.size() - 1 - size_t(index)];
}
Pixel Edge::GetBestOffsetPositionOnPath(Pixel pen, Pixel moved) const {
  // A movement of (9, 3) aims at (12, 4). The division truncates, so a movement of 2 stays 2.
  const Pixel to{moved.x + moved.x / 3, moved.y + moved.y / 3};
  const float mx = std::abs(float(to.x)), my = std::abs(float(to.y));
  // The 1 avoids dividing by zero; a vertical movement then tolerates one pixel of drift to either
  // side.
  const float ex = to.x ? float(to.x) : 1, ey = to.y ? float(to.y) : 1;
  const auto within = [](float value, float limit) { return value >= 0 && value <= limit; };
  const auto inReach = [&](int32_t index) {
    const Pixel way = path[size_t(index)] - pen;
    const float rx = float(way.x) / ex, ry = float(way.y) / ey;
    // Along the main axis a pixel must lie between pen and target; across it, half as much again
    // is allowed: for (12, 4), x from 0 to 12 and y from -6 to 6.
    if (mx >= my && within(rx, 1) && std::abs(ry) <= 1.5f) return true;
    return my >= mx && (mx == my ? std::abs(ry) <= 1 : within(ry, 1)) && std::abs(rx) <= 1.5f;
  };
  const int32_t last = int32_t(path.size()) - 1, at = GetPixelIndex(a, pen);
  // The pen's own pixel is in reach, so each scan moves at least one pixel unless the pen is
  // already at that end of the path.
  int32_t back = at, on = at;
  while (back > 0 && inReach(back)) --back;
  while (on < last && inReach(on)) ++on;
  const Pixel behind = path[size_t(back)], ahead = path[size_t(on)];
  if (back == at) return ahead;
  if (on == at) return behind;
  return (behind - pen - to).sqrMagnitude() < (ahead - pen - to).sqrMagnitude() ? behind : ahead;
}

std::vector<Pixel> PathBetween(Pixel a, Pixel b, float bend) {
  const Vec2 from = a.Vec(), to = b.Vec(), way = to - from, side{-way.y, way.x};
  const Vec2 handle = (from + to) / 2 + side * (bend * 2);  // the curve reaches half as far as its handle
  // Roughly four samples per pixel of distance or more, so that neighbours round to the same or an
  // adjacent pixel. The added 1 keeps `steps` above zero when a equals b.
  const int steps = int(way.Length() * (1 + std::abs(bend) * 2)) * 4 + 1;
  std::vector<Pixel> path{a};
  for (int i = 1; i <= steps; ++i) {
    const float t = float(i) / float(steps), u = 1 - t;
    const Vec2 place = from * (u * u) + handle * (2 * u * t) + to * (t * t);
    const Pixel next = i == steps ? b : Pixel{int32_t(std::lround(place.x)), int32_t(std::lround(place.y))};
    // Leave out corners that a diagonal step can cut.
    if (path.size() > 1 && (next - path[path.size() - 2]).sqrMagnitude() <= 2) path.pop_back();
    if (next != path.back()) path.push_back(next);
  }
  return path;
}

std::string Figure::Read(const std::string& json) {
  Document file;
  if (!Document::Parse(json, file)) return "no figure";
  const auto pixel = [](const Document& at) { return Pixel{int32_t(at["x"].Integer()), int32_t(at["y"].Integer())}; };
  Toy = file["Toy"].Text();
  m_BrushSize = int32_t(file["m_BrushSize"].Integer());
  Size = pixel(file["Size"]);
  if (Size.x <= 0 || Size.y <= 0) Size = kPicture;
  m_PointConfigs.clear();
  m_EdgeConfigs.clear();
  for (auto& point : file["m_PointConfigs"].Items()) {
    auto& read = m_PointConfigs.emplace_back(PointConfig{pixel(point["Position"]), {}});
    for (auto& edge : point["Edges"].Items()) read.Edges.push_back(int32_t(edge.Integer()));
  }
  for (auto& edge : file["m_EdgeConfigs"].Items()) {
    auto& read = m_EdgeConfigs.emplace_back(
        EdgeConfig{int32_t(edge["A"].Integer()), int32_t(edge["B"].Integer()), float(edge["Bend"].Number()), {}});
    for (auto& at : edge["Path"].Items()) read.Path.push_back(pixel(at));
  }
  return Build();
}
std::string Figure::Build() {
  edges.clear();
  // Lines add their steps, not their pixels: 101 and 51 pixels make 151. OneLineGame counts the
  // same way, so its progress ends at exactly 1.
  length = 1;
  const auto points = int32_t(m_PointConfigs.size()), lines = int32_t(m_EdgeConfigs.size());
  if (points < 2 || lines < 1) return "nothing to draw";
  std::vector<int32_t> ends(size_t(points), 0);
  for (auto& line : m_EdgeConfigs) {
    if (line.A < 0 || line.A >= points || line.B < 0 || line.B >= points || line.A == line.B)
      return "a line without an end";
    const Pixel a = Point(line.A).Position, b = Point(line.B).Position;
    auto& path = edges.emplace_back(Edge{line.A, line.B, line.Path}).path;
    if (path.empty()) path = PathBetween(a, b, line.Bend);
    if (path.front() != a || path.back() != b) return "a line misses its point";
    // The brush must fit too: with size 10 and a width of 900, x may run from 10 to 889.
    for (Pixel p : path)
      if (p.x < m_BrushSize || p.y < m_BrushSize || p.x >= Size.x - m_BrushSize || p.y >= Size.y - m_BrushSize)
        return "a line leaves the picture";
    length += int32_t(path.size()) - 1;
    ++ends[size_t(line.A)], ++ends[size_t(line.B)];
  }
  for (int32_t i = 0; i < points; ++i) {
    auto& own = Point(i).Edges;
    if (int32_t(own.size()) != ends[size_t(i)]) return Format("point {0} has lost a line", i);
    for (int32_t line : own)
      if (line < 0 || line >= lines || (edges[size_t(line)].a != i && edges[size_t(line)].b != i))
        return Format("point {0} has another one's line", i);
  }
  return {};
}
int32_t Figure::GetNearestPoint(Pixel at) const {
  // Of equally near points, the first wins.
  return int32_t(
      std::ranges::min_element(m_PointConfigs, {}, [&](auto& p) { return (p.Position - at).sqrMagnitude(); }) -
      m_PointConfigs.begin());
}

}  // namespace OneLine
