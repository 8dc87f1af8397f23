// Figures for one stroke: two mirrored halves on a lattice.
#include <algorithm>
#include <cstdio>
#include <map>

#include "maker.h"

using namespace engine;
using namespace OneLine;

namespace {

constexpr int kLevels = 36, kBrush = 10;
constexpr float kClear = 50, kLeast = 25;  // units to other lines; degrees between two lines at a point

struct Made {
  Figure figure;
  float luck = 0;
};
struct Draft {
  std::vector<Pixel> points;
  std::vector<EdgeConfig> edges;
};

// Lines only meet at points, and there at an angle that a finger can tell.
bool IsClear(const Figure& figure) {
  for (size_t i = 0; i < figure.edges.size(); ++i)
    for (size_t k = 0; k < figure.edges.size(); ++k) {
      if (i == k) continue;
      auto& one = figure.edges[i];
      auto& other = figure.edges[k];
      for (int32_t end : {one.a, one.b}) {
        if (end != other.a && end != other.b) continue;
        const auto away = [&](const Edge& edge) {
          return Normalized(Vec3((edge.GetPixelAtIndex(end, 11) - figure.Point(end).Position).Vec()));
        };
        if (Dot(away(one), away(other)) > std::cos(kLeast / kDegrees)) return false;
      }
      const auto shared = [&](Pixel at) {
        for (int32_t end : {one.a, one.b})
          if ((end == other.a || end == other.b) && (figure.Point(end).Position - at).sqrMagnitude() < 130 * 130)
            return true;
        return false;
      };
      for (size_t p = 0; p < one.path.size(); p += 9) {
        if (shared(one.path[p])) continue;
        for (size_t q = 0; q < other.path.size(); q += 9)
          if (float((one.path[p] - other.path[q]).sqrMagnitude()) < kClear * kClear) return false;
      }
    }
  for (auto& edge : figure.edges)
    for (size_t i = 0; i < figure.m_PointConfigs.size(); ++i)
      if (int32_t(i) != edge.a && int32_t(i) != edge.b)
        for (size_t p = 0; p < edge.path.size(); p += 9)
          if ((edge.path[p] - figure.Point(int32_t(i)).Position).sqrMagnitude() < 60 * 60) return false;
  return true;
}

// One solution, as a list of lines from its first point on; empty: it got stuck.
std::vector<int32_t> Solve(const std::vector<EdgeConfig>& edges, int32_t start, Random& chance) {
  std::vector<int32_t> order, free;
  std::vector<bool> drawn(edges.size());
  for (int32_t at = start; order.size() < edges.size();) {
    free.clear();
    for (size_t i = 0; i < edges.size(); ++i)
      if (!drawn[i] && (edges[i].A == at || edges[i].B == at)) free.push_back(int32_t(i));
    if (free.empty()) return {};
    const int32_t next = free[size_t(chance.Range(0, int32_t(free.size())))];
    drawn[size_t(next)] = true;
    order.push_back(next);
    at = edges[size_t(next)].A == at ? edges[size_t(next)].B : edges[size_t(next)].A;
  }
  return order;
}
// The figure with this solution in the order of its points' lines, which begins at point 0.
Figure Tell(Draft draft, int32_t start, const std::vector<int32_t>& order) {
  std::swap(draft.points[0], draft.points[size_t(start)]);
  for (auto& edge : draft.edges)
    for (int32_t* end : {&edge.A, &edge.B}) *end = *end == start ? 0 : *end == 0 ? start : *end;
  Figure figure;
  figure.m_BrushSize = kBrush;
  figure.m_EdgeConfigs = draft.edges;
  for (Pixel at : draft.points) figure.m_PointConfigs.push_back({at, {}});
  int32_t at = 0;
  for (int32_t edge : order) {
    auto& line = draft.edges[size_t(edge)];
    figure.m_PointConfigs[size_t(at)].Edges.push_back(edge);
    at = line.A == at ? line.B : line.A;
    figure.m_PointConfigs[size_t(at)].Edges.push_back(edge);
  }
  if (auto fault = figure.Build(); !fault.empty()) figure.edges.clear();
  return figure;
}
// Of 40 solutions the first that a finger draws by tracing it, slowly and quickly.
bool FindSolution(const Draft& draft, Random& chance, Figure& found) {
  std::vector<int> ends(draft.points.size());
  for (auto& edge : draft.edges) ++ends[size_t(edge.A)], ++ends[size_t(edge.B)];
  std::vector<int32_t> starts;
  for (size_t i = 0; i < ends.size(); ++i)
    if (ends[i] % 2) starts.push_back(int32_t(i));
  if (starts.size() > 2) return false;
  if (starts.empty())
    for (size_t i = 0; i < ends.size(); ++i)
      if (ends[i] == 2) starts.push_back(int32_t(i));
  if (starts.empty()) starts.push_back(0);
  for (int tries = 0, solved = 0; tries < 4000 && solved < 40; ++tries) {
    const int32_t start = starts[size_t(chance.Range(0, int32_t(starts.size())))];
    const auto order = Solve(draft.edges, start, chance);
    if (order.empty()) continue;
    ++solved;
    found = Tell(draft, start, order);
    if (found.edges.empty() || (solved == 1 && !IsClear(found))) return false;
    if (TraceFigure(found, 6) && TraceFigure(found, 12) && TraceFigure(found, 20)) return true;
  }
  return false;
}

// In the middle of the sheet, and as large as it may be.
void Fill(std::vector<Pixel>& points) {
  Pixel low = points[0], high = low;
  for (Pixel p : points) {
    low = {std::min(low.x, p.x), std::min(low.y, p.y)};
    high = {std::max(high.x, p.x), std::max(high.y, p.y)};
  }
  const Pixel size = high - low;
  const float across = std::min(1.6f, 680.f / float(std::max(size.x, 1))),
              up = std::min(1.6f, 780.f / float(std::max(size.y, 1)));
  for (Pixel& p : points)
    p = {450 + int32_t(std::lround(float(2 * p.x - low.x - high.x) / 2 * across)),
         500 + int32_t(std::lround(float(2 * p.y - low.y - high.y) / 2 * up))};
}

Draft MakeDraft(int wanted, Random& chance) {
  // Places of the right half, the middle column first; some rows and columns are left out.
  const int xs[] = {0, 130 + 20 * chance.Range(0, 3), 340}, ys[] = {100, 290, 500, 710, 900};
  struct Place {
    int column, row;
    auto operator<=>(const Place&) const = default;
  };
  std::map<Place, int32_t> known;
  Draft draft;
  const auto point = [&](int column, int row) {
    auto [at, isNew] = known.try_emplace({column, row}, int32_t(draft.points.size()));
    const int x = xs[std::abs(column)] * (column < 0 ? -1 : 1);
    if (isNew) draft.points.push_back({450 + x, ys[row]});
    return at->second;
  };
  const auto has = [&](int32_t a, int32_t b) {
    return std::ranges::any_of(draft.edges, [&](auto& e) { return (e.A == a && e.B == b) || (e.A == b && e.B == a); });
  };
  std::vector<Place> reached{{0, chance.Range(0, 5)}};
  for (int tries = 0; int(draft.edges.size()) < wanted && tries < 60; ++tries) {
    const Place from = reached[size_t(chance.Range(0, int32_t(reached.size())))];
    const Place to{chance.Range(0, 3), chance.Range(0, 5)};
    if (from == to || std::abs(from.column - to.column) + std::abs(from.row - to.row) > 3) continue;
    if (from.column == to.column && std::abs(from.row - to.row) > 1) continue;
    const int32_t a = point(from.column, from.row), b = point(to.column, to.row);
    if (has(a, b)) continue;
    const float bend = chance.Range(0, 4) == 0 ? (chance.Range(0, 2) ? 0.22f : -0.22f) : 0;
    reached.push_back(to);
    if (from.column == 0 && to.column == 0) {
      draft.edges.push_back({a, b, 0, {}});
      continue;
    }
    draft.edges.push_back({a, b, bend, {}});
    draft.edges.push_back({point(-from.column, from.row), point(-to.column, to.row), -bend, {}});
    // What only touches the middle is closed there now and then.
    if (chance.Range(0, 3) == 0 && from.column == to.column && from.column > 0)
      draft.edges.push_back({a, point(-from.column, from.row), 0, {}});
  }
  Fill(draft.points);
  return draft;
}

std::string Write(const Figure& figure) {
  std::string points, edges;
  for (auto& p : figure.m_PointConfigs) {
    std::vector<std::string> own;
    for (int32_t edge : p.Edges) own.push_back(std::to_string(edge));
    points += Format("{0}{\"Position\":{\"x\":{1},\"y\":{2}},\"Edges\":[{3}]}", points.empty() ? "" : ",\n",
                     p.Position.x, p.Position.y, Join(own, ","));
  }
  for (auto& e : figure.m_EdgeConfigs)
    edges += Format("{0}{\"A\":{1},\"B\":{2}{3}}", edges.empty() ? "" : ",\n", e.A, e.B,
                    e.Bend == 0 ? std::string() : Format(",\"Bend\":{0}", e.Bend > 0 ? "0.22" : "-0.22"));
  return Format("{\"m_BrushSize\":{0},\n\"m_PointConfigs\":[\n{1}],\n\"m_EdgeConfigs\":[\n{2}]}\n", figure.m_BrushSize,
                points, edges);
}
std::string Picture(const Figure& figure) {
  std::string d;
  for (auto& edge : figure.edges)
    for (size_t i = 0; i < edge.path.size();
         i += i + 40 < edge.path.size() || i + 1 == edge.path.size() ? 40 : edge.path.size() - 1 - i) {
      const Pixel at = edge.path[i];
      d += Format("{0}{1} {2}", i ? "L" : "M", 28 + at.x * 144 / 900, 176 - at.y * 152 / 1000);
    }
  return Card("blue",
              Format("<path d=\"{0}\" fill=\"none\" stroke=\"#fff\" stroke-width=\"9\" stroke-linecap=\"round\" "
                     "stroke-linejoin=\"round\"/>\n",
                     d));
}

// The lesson's figures: closed, and two lines at the point where the hand begins.
Made ByHand(std::vector<Pixel> points, std::vector<EdgeConfig> edges, std::vector<int32_t> order, Random& chance) {
  Made made{Tell({std::move(points), std::move(edges)}, 0, order), 0};
  made.luck = LuckOfFigure(made.figure, chance);
  std::printf("by hand: %d lines, traced %d\n", int(made.figure.edges.size()), TraceFigure(made.figure, 12));
  return made;
}

}  // namespace

void MakeFigures(const std::string& content) {
  Random chance(2027);
  std::vector<Made> levels{
      ByHand({{450, 850}, {120, 220}, {780, 220}}, {{0, 1, 0, {}}, {1, 2, 0, {}}, {2, 0, 0, {}}}, {0, 1, 2}, chance),
      ByHand({{450, 900}, {200, 560}, {700, 560}, {200, 120}, {700, 120}},
             {{0, 1, 0, {}}, {1, 3, 0, {}}, {3, 4, 0, {}}, {4, 2, 0, {}}, {2, 0, 0, {}}}, {0, 1, 2, 3, 4}, chance)};
  std::vector<Made> made;
  std::vector<std::string> seen;
  for (int i = 0; i < kLevels - 2; ++i) {
    const int wanted = 5 + i * 11 / (kLevels - 3);
    const float luck = 0.85f * std::pow(0.03f / 0.85f, float(i) / float(kLevels - 3));
    Made best;
    float nearest = 1e9f;
    for (int tries = 0, good = 0; tries < 60000 && good < 6; ++tries) {
      const Draft draft = MakeDraft(wanted, chance);
      if (std::abs(int(draft.edges.size()) - wanted) > 1 || draft.points.size() < 4) continue;
      Made one;
      if (!FindSolution(draft, chance, one.figure)) continue;
      one.luck = LuckOfFigure(one.figure, chance);
      if (one.luck <= 0 || std::ranges::find(seen, Write(one.figure)) != seen.end()) continue;
      ++good;
      const float off = std::abs(std::log(one.luck / luck));
      if (off < nearest) nearest = off, best = one;
    }
    seen.push_back(Write(best.figure));
    made.push_back(std::move(best));
  }
  InWaves(made);
  for (auto& one : made) levels.push_back(std::move(one));
  for (size_t i = 0; i < levels.size(); ++i) {
    std::printf("figure %d: %d lines, luck %.2f\n", int(i + 1), int(levels[i].figure.edges.size()), levels[i].luck);
    ReplaceFile(Format("{0}/OneLine/Config/{1}.json", content, i + 1), Write(levels[i].figure));
    ReplaceFile(Format("{0}/SpriteAtlas/OneLine/oneline_{1}.svg", content, i + 1), Picture(levels[i].figure));
  }
}
