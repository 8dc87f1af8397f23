#include "engine/physics/triangulate.h"

#include <algorithm>

namespace engine {
namespace {

using Outline = std::vector<Vec2>;

float Turn(Vec2 a, Vec2 b, Vec2 c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); }
float Area(const Outline& o) {
  float area = 0;
  for (size_t i = 0, k = o.size() - 1; i < o.size(); k = i++) area += o[k].x * o[i].y - o[i].x * o[k].y;
  return area / 2;
}
bool InTriangle(Vec2 p, Vec2 a, Vec2 b, Vec2 c) {
  return Turn(a, b, p) >= 0 && Turn(b, c, p) >= 0 && Turn(c, a, p) >= 0;
}

// Joins a hole to the outline around it by a cut from the hole's right end to a corner that is visible from there.
void CutOpen(Outline& around, const Outline& hole) {
  auto right =
      size_t(std::max_element(hole.begin(), hole.end(), [](Vec2 a, Vec2 b) { return a.x < b.x; }) - hole.begin());
  Vec2 from = hole[right];
  // The edge that a ray to the right meets first.
  float nearest = INFINITY;
  size_t corner = around.size();
  for (size_t i = 0; i < around.size(); ++i) {
    Vec2 a = around[i], b = around[(i + 1) % around.size()];
    if ((a.y > from.y) == (b.y > from.y) && a.y != from.y && b.y != from.y) continue;
    if (a.y == b.y) continue;
    float x = a.x + (from.y - a.y) / (b.y - a.y) * (b.x - a.x);
    if (x < from.x || x >= nearest) continue;
    nearest = x;
    corner = a.x > b.x ? i : (i + 1) % around.size();
  }
  if (corner == around.size()) return;  // not inside: the hole is left out
  // Other corners in the triangle between the ray and the end of that edge may hide this end. The one with the smallest
  // angle to the ray is visible.
  Vec2 hit{nearest, from.y}, end = around[corner];
  float best = INFINITY;
  size_t seen = corner;
  for (size_t i = 0; i < around.size(); ++i) {
    Vec2 p = around[i], before = around[(i + around.size() - 1) % around.size()],
         after = around[(i + 1) % around.size()];
    if (p == end || Turn(before, p, after) > 0 || p.x < from.x) continue;
    bool inside = end.y < from.y ? InTriangle(p, from, end, hit) : InTriangle(p, from, hit, end);
    float slope = std::abs(p.y - from.y) / std::max(p.x - from.x, 1e-9f);
    if (inside && slope < best) best = slope, seen = i;
  }
  // After earlier cuts, the outline may contain this corner several times. Take the one that is open towards the hole.
  const size_t count = around.size();
  for (size_t i = 0; i < count; ++i) {
    Vec2 p = around[i], before = around[(i + count - 1) % count], after = around[(i + 1) % count];
    if (p != around[seen]) continue;
    bool a = Turn(p, after, from) >= 0, b = Turn(p, from, before) >= 0;
    if (Turn(before, p, after) > 0 ? a && b : a || b) {
      seen = i;
      break;
    }
  }
  Outline cut(around.begin(), around.begin() + ptrdiff_t(seen) + 1);
  for (size_t i = 0; i <= hole.size(); ++i) cut.push_back(hole[(right + i) % hole.size()]);
  cut.insert(cut.end(), around.begin() + ptrdiff_t(seen), around.end());
  around = std::move(cut);
}

void ClipEars(Outline o, std::vector<std::array<Vec2, 3>>& out) {
  size_t at = 0, failed = 0;
  while (o.size() > 3) {
    size_t n = o.size();
    size_t i = at % n;
    Vec2 a = o[(i + n - 1) % n], b = o[i], c = o[(i + 1) % n];
    float turn = Turn(a, b, c);
    bool ear = turn > 0;
    for (size_t k = 0; ear && k < n; ++k)
      if (o[k] != a && o[k] != b && o[k] != c && InTriangle(o[k], a, b, c)) ear = false;
    // Corners on a straight line are removed without a triangle. If outlines cross, there may be no ear left; then any
    // corner is removed.
    if (ear || turn == 0 || failed > n) {
      if (turn > 0) out.push_back({a, b, c});
      o.erase(o.begin() + ptrdiff_t(i));
      failed = 0;
      at = i;
    } else {
      ++failed;
      ++at;
    }
  }
  if (o.size() == 3 && Turn(o[0], o[1], o[2]) > 0) out.push_back({o[0], o[1], o[2]});
}

}  // namespace

std::vector<std::vector<Vec2>> JoinConvex(const std::vector<std::array<Vec2, 3>>& triangles, size_t most) {
  std::vector<std::vector<Vec2>> pieces;
  for (auto& t : triangles) pieces.push_back({t[0], t[1], t[2]});
  // Returns the outline of both pieces together, or an empty one if they share no edge, would have too many corners, or
  // wouldn't be convex.
  auto joined = [most](const std::vector<Vec2>& a, const std::vector<Vec2>& b) {
    std::vector<Vec2> whole;
    if (a.size() + b.size() - 2 > most) return whole;
    for (size_t x = 0; x < a.size(); ++x) {
      auto y = size_t(std::find(b.begin(), b.end(), a[(x + 1) % a.size()]) - b.begin());
      if (y == b.size() || b[(y + 1) % b.size()] != a[x]) continue;
      for (size_t n = 0; n < a.size(); ++n) whole.push_back(a[(x + 1 + n) % a.size()]);
      for (size_t n = 2; n < b.size(); ++n) whole.push_back(b[(y + n) % b.size()]);
      for (size_t n = 0; n < whole.size(); ++n)
        if (Turn(whole[n], whole[(n + 1) % whole.size()], whole[(n + 2) % whole.size()]) <= 1e-5f) return whole = {};
      break;
    }
    return whole;
  };
  for (size_t i = 0; i < pieces.size(); ++i)
    for (size_t k = i + 1; k < pieces.size(); ++k)
      if (auto whole = joined(pieces[i], pieces[k]); !whole.empty()) {
        pieces[i] = std::move(whole);
        pieces.erase(pieces.begin() + ptrdiff_t(k));
        k = i;  // the larger piece may now share edges with others
      }
  return pieces;
}

bool InsideOutline(std::span<const Vec2> o, Vec2 p) {
  bool inside = false;
  for (size_t i = 0, k = o.size() - 1; i < o.size(); k = i++)
    if ((o[i].y > p.y) != (o[k].y > p.y) && p.x < (o[k].x - o[i].x) * (p.y - o[i].y) / (o[k].y - o[i].y) + o[i].x)
      inside = !inside;
  return inside;
}
bool InsideOutlines(std::span<const std::vector<Vec2>> outlines, Vec2 point) {
  bool inside = false;
  for (auto& o : outlines) inside ^= InsideOutline(o, point);
  return inside;
}

std::vector<std::array<Vec2, 3>> Triangulate(std::span<const std::vector<Vec2>> outlines) {
  struct Part {
    Outline outline;
    int depth = 0;
  };
  std::vector<Part> parts;
  for (auto& o : outlines)
    if (o.size() >= 3 && Area(o) != 0) parts.push_back({o});
  for (auto& part : parts) {
    for (auto& other : parts) part.depth += &other != &part && InsideOutline(other.outline, part.outline[0]);
    bool hole = part.depth % 2;
    if ((Area(part.outline) > 0) == hole) std::reverse(part.outline.begin(), part.outline.end());
  }
  std::vector<std::array<Vec2, 3>> triangles;
  for (auto& part : parts) {
    if (part.depth % 2) continue;
    std::vector<const Outline*> holes;
    for (auto& other : parts)
      if (other.depth == part.depth + 1 && InsideOutline(part.outline, other.outline[0]))
        holes.push_back(&other.outline);
    auto right = [](const Outline* o) {
      float x = -INFINITY;
      for (Vec2 p : *o) x = std::max(x, p.x);
      return x;
    };
    std::sort(holes.begin(), holes.end(), [&](auto* a, auto* b) { return right(a) > right(b); });
    Outline whole = part.outline;
    for (auto* hole : holes) CutOpen(whole, *hole);
    ClipEars(std::move(whole), triangles);
  }
  return triangles;
}

}  // namespace engine
