/*
 * Plays the line games by program, to show that a level can be won and to measure how hard it is.
 * To win, it first plans ways on a grid or along the lines of a figure, then moves a finger along
 * them through the game's own calls, so the game's rules decide the result. To measure luck, it
 * plays hundreds of random games and returns the share that succeeds, from 0 to 1, where more is
 * easier. Chance comes from the caller's generator, so the order of calls affects the results.
 * Nothing is kept between calls.
 */
#include "player.h"

#include <algorithm>
#include <queue>

#include "engine/data/sort.h"

using namespace engine;

// --- ways
std::vector<Vec2> FindWay(Rect area, Vec2 from, Vec2 to, const std::function<float(Vec2)>& cost) {
  // Finds the cheapest way with Dijkstra's algorithm on square cells of 20 units. The area of
  // Pipes, 1000 × 1400, gives 50 × 70 cells. A negative cost closes a cell.
  constexpr float kCell = 20;
  const int columns = int(area.width / kCell), rows = int(area.height / kCell);
  // Places outside the area count as the nearest cell at its border.
  const auto cellAt = [&](Vec2 at) {
    return std::clamp(int((at.y - area.y) / kCell), 0, rows - 1) * columns +
           std::clamp(int((at.x - area.x) / kCell), 0, columns - 1);
  };
  const auto placeOf = [&](int cell) {
    return Vec2{area.x + (float(cell % columns) + 0.5f) * kCell, area.y + (float(cell / columns) + 0.5f) * kCell};
  };
  const size_t count = size_t(columns * rows);
  std::vector<float> costs(count), away(count, 1e9f);
  // The cost is asked once per cell in advance, because the search looks at a cell from up to
  // eight sides and the callback may be slow.
  for (size_t i = 0; i < count; ++i) costs[i] = cost(placeOf(int(i)));
  std::vector<int> before(count, -1);
  using Item = std::pair<float, int>;
  std::priority_queue<Item, std::vector<Item>, std::greater<>> open;
  const int start = cellAt(from), end = cellAt(to);
  away[size_t(start)] = 0;
  open.emplace(0.f, start);
  while (!open.empty()) {
    const auto [steps, cell] = open.top();
    open.pop();
    if (cell == end) break;
    // A cell is queued again whenever a cheaper way to it turns up. The older entries stay in the
    // queue and are skipped here.
    if (steps > away[size_t(cell)]) continue;
    for (int dy = -1; dy <= 1; ++dy)
      for (int dx = -1; dx <= 1; ++dx) {
        const int x = cell % columns + dx, y = cell / columns + dy, next = y * columns + x;
        if ((!dx && !dy) || x < 0 || y < 0 || x >= columns || y >= rows) continue;
        // Closed cells can't be entered, except the last one, which may lie close to something
        // else.
        if (costs[size_t(next)] < 0 && next != end) continue;
        // The floor of 0.1 keeps every step positive, also into a closed last cell with its
        // negative cost. A diagonal step is longer by the root of 2.
        const float total = steps + std::max(0.1f, costs[size_t(next)]) * (dx && dy ? 1.4142f : 1);
        if (total >= away[size_t(next)]) continue;
        away[size_t(next)] = total;
        before[size_t(next)] = cell;
        open.emplace(total, next);
      }
  }
  // Either no way exists, or both places lie in the same cell. The result is empty in both cases.
  if (before[size_t(end)] < 0) return {};
  // Built backwards from the exact target through the middles of the cells, then reversed. The
  // starting place is left out, so the caller has to press there itself.
  std::vector<Vec2> way{to};
  for (int cell = before[size_t(end)]; cell != start; cell = before[size_t(cell)]) way.push_back(placeOf(cell));
  std::ranges::reverse(way);
  return way;
}

// --- pipes
namespace {

using Pipe::PipeGame;
using Joins = std::vector<std::pair<int32_t, int32_t>>;

// Plans the connections: first as many junctions as the ends need, then the ends, mostly to something near.
Joins PlanPipes(const PipeGame& game, Random& chance) {
  auto& all = game.Connectors();
  std::vector<int32_t> open, ends;
  std::vector<std::vector<int32_t>> junctions;
  for (size_t i = 0; i < all.size(); ++i) {
    if (all[i].type == ConnectorType::Start) open.push_back(int32_t(i));
    if (all[i].type == ConnectorType::End) ends.push_back(int32_t(i));
    if (all[i].type != ConnectorType::Normal) continue;
    // Openings of one piece follow each other in the list, so a change of the piece number begins
    // a new junction.
    if (junctions.empty() || all[size_t(junctions.back()[0])].piece != all[i].piece) junctions.emplace_back();
    junctions.back().push_back(int32_t(i));
  }
  // Larger junctions come first, as they feed more ends. The stable sort keeps the shuffled order
  // among those of equal size.
  chance.Shuffle(junctions);
  StableSort(junctions, [](auto& a, auto& b) { return a.size() > b.size(); });
  // Takes the chosen connector out of the list, so it is used once. The list must not be empty.
  // Distances are stretched by 0.7 to 1.3 at random, so that repeated plans differ but mostly stay
  // short.
  const auto nearest = [&](std::vector<int32_t>& from, int32_t to) {
    auto best = std::ranges::min_element(from, {}, [&](int32_t c) {
      return (all[size_t(c)].center - all[size_t(to)].center).Length() * chance.Range(0.7f, 1.3f);
    });
    const int32_t found = *best;
    from.erase(best);
    return found;
  };
  Joins joins;
  for (auto& junction : junctions) {
    // Stops as soon as there are enough open connectors. A junction uses up one and opens all of
    // its own but the entry: with 2 tanks and 4 ends, two Threes raise the count from 2 to 3 to 4.
    // A junction is fed before its other openings are used.
    if (open.size() >= ends.size()) break;
    const int32_t in = junction[size_t(chance.Range(0, int32_t(junction.size())))];
    joins.emplace_back(nearest(open, in), in);
    for (int32_t way : junction)
      if (way != in) open.push_back(way);
  }
  if (open.size() < ends.size()) return {};
  chance.Shuffle(ends);
  for (int32_t end : ends) joins.emplace_back(nearest(open, end), end);
  return joins;
}
bool Join(PipeGame& game, Rect area, int32_t from, int32_t to) {
  auto& all = game.Connectors();
  // Closes cells near other connectors and near lines already drawn, and makes those a little
  // farther off dearer, so that a way keeps its distance where there is room. The connectors to be
  // joined are exempt, or the way could neither leave nor arrive.
  const auto way = FindWay(area, all[size_t(from)].center, all[size_t(to)].center, [&](Vec2 at) {
    float cost = 1;
    for (size_t i = 0; i < all.size(); ++i) {
      const float away = (all[i].center - at).Length();
      if (int32_t(i) != from && int32_t(i) != to && away < Pipe::kReach + 8) return -1.f;
      if (int32_t(i) != from && int32_t(i) != to && away < 120) cost += 1;
    }
    for (auto& line : game.Lines())
      for (Vec2 point : line.stroke.points) {
        const float away = (point - at).Length();
        if (away < Pipe::kWidth + 14) return -1.f;
        if (away < Pipe::kWidth + 40) cost = std::max(cost, 2.f);
      }
    return cost;
  });
  if (way.empty() || !game.Press(all[size_t(from)].center)) return false;
  // The first move that isn't None settles the attempt. The target must then be taken, since the
  // line could have ended at another connector on its way.
  for (Vec2 at : way) {
    const auto move = game.DragTo(at);
    if (move == PipeGame::Move::None) continue;
    return move != PipeGame::Move::Failed && move != PipeGame::Move::Refused && !game.IsFree(to);
  }
  return false;
}

}  // namespace

bool WinPipes(PipeGame& game, Rect area, Random& chance, int tries) {
  for (; tries > 0; --tries) {
    // Each try starts from an empty board with a new plan. One failed join ends the try, because
    // later joins count on the earlier ones. After a win the game is left in its won state.
    game.Reset();
    for (auto [from, to] : PlanPipes(game, chance))
      if (!Join(game, area, from, to)) break;
    if (game.Over() && game.IsAllConnect()) return true;
  }
  return false;
}
float LuckOfPipes(const PipeGame& game, Random& chance) {
  constexpr int kGames = 600;
  int won = 0;
  for (int i = 0; i < kGames; ++i) {
    // Plays on a copy, so the caller's game stays as it is. Free connectors are joined in random
    // pairs without drawing a way, so luck measures the choice of pairs and not the room for the
    // lines.
    PipeGame play = game;
    play.Reset();
    for (;;) {
      std::vector<int32_t> free;
      for (size_t c = 0; c < play.Connectors().size(); ++c)
        if (play.IsFree(int32_t(c))) free.push_back(int32_t(c));
      if (free.size() < 2) break;
      chance.Shuffle(free);
      play.Connect(free[0], free[1]);
      if (play.IsAllConnect()) {
        ++won;
        break;
      }
      if (!play.HasChance()) break;
    }
  }
  return float(won) / kGames;
}

// --- dots
Vec2 DotCell(int column, int row) { return {float(column - kColumns / 2) * 108, float(row - kRows / 2) * 122}; }

namespace {

using LineDianDian::DotsGame;

// The reverse of DotCell: rounds to the nearest column and row, and numbers the cells row by row.
int CellOf(Vec2 at) {
  return int(std::lround(at.y / 122) + kRows / 2) * kColumns + int(std::lround(at.x / 108)) + kColumns / 2;
}
// Joins all pairs in this order, each by a shortest path through free cells. Returns nothing if there is none for one
// of them.
std::vector<std::vector<int>> JoinDots(const DotsGame& game, const std::vector<int>& order, Random& chance) {
  // The cells of all dots are taken from the start, so no way can run over the dot of another
  // pair.
  std::vector<bool> taken(kColumns * kRows);
  for (auto& dot : game.Dots()) taken[size_t(CellOf(dot.at))] = true;
  // Ways are stored by group and not by their place in the order, so groups must be numbered from
  // 0 without gaps.
  std::vector<std::vector<int>> ways(order.size());
  for (int group : order) {
    int ends[2] = {-1, -1};
    for (auto& dot : game.Dots())
      if (dot.group == group) ends[ends[0] < 0 ? 0 : 1] = CellOf(dot.at);
    std::vector<int> before(taken.size(), -1), queue{ends[0]};
    // The first dot is its own predecessor, which marks it as visited.
    before[size_t(ends[0])] = ends[0];
    for (size_t i = 0; i < queue.size() && before[size_t(ends[1])] < 0; ++i) {
      const int cell = queue[i];
      // Sides are tried in random order, so that one of several equally short ways is picked by
      // chance.
      std::vector<std::pair<int, int>> sides{{1, 0}, {-1, 0}, {0, 1}, {0, -1}};
      chance.Shuffle(sides);
      for (auto [dx, dy] : sides) {
        const int x = cell % kColumns + dx, y = cell / kColumns + dy, next = y * kColumns + x;
        if (x < 0 || y < 0 || x >= kColumns || y >= kRows || before[size_t(next)] >= 0) continue;
        if (taken[size_t(next)] && next != ends[1]) continue;
        before[size_t(next)] = cell;
        queue.push_back(next);
      }
    }
    if (before[size_t(ends[1])] < 0) return {};
    auto& way = ways[size_t(group)];
    // Follows the predecessors from the second dot back to the first, both included, and closes
    // these cells to the pairs still to come.
    for (int cell = ends[1];; cell = before[size_t(cell)]) {
      way.push_back(cell);
      taken[size_t(cell)] = true;
      if (cell == ends[0]) break;
    }
  }
  return ways;
}
std::vector<int> Groups(const DotsGame& game) {
  std::vector<int> groups;
  // Each group has two dots, so there are half as many groups as dots.
  for (size_t i = 0; i < game.Dots().size() / 2; ++i) groups.push_back(int(i));
  return groups;
}

}  // namespace

bool WinDots(DotsGame& game, Random& chance, int tries) {
  auto order = Groups(game);
  for (; tries > 0; --tries) {
    // An early way can block a later one, so each try joins the pairs in another order.
    chance.Shuffle(order);
    const auto ways = JoinDots(game, order, chance);
    if (ways.empty()) continue;
    // The game is touched only once a full set of ways exists. That set is played a single time,
    // and its result is final even if tries are left.
    game.Reset();
    for (auto& way : ways) {
      game.Press(DotCell(way[0] % kColumns, way[0] / kColumns));
      for (int cell : way)
        if (game.DragTo(DotCell(cell % kColumns, cell / kColumns)) != DotsGame::Move::None) break;
      if (game.Lift()) return false;
    }
    return game.Over();
  }
  return false;
}
float LuckOfDots(const DotsGame& game, Random& chance) {
  constexpr int kGames = 400;
  int won = 0;
  auto order = Groups(game);
  for (int i = 0; i < kGames; ++i) {
    // Only the order and the choice among shortest ways vary. No move is made in the game itself.
    chance.Shuffle(order);
    won += !JoinDots(game, order, chance).empty();
  }
  return float(won) / kGames;
}

// --- strokes
namespace {

using OneLine::OneLineGame;
using OneLine::Pixel;

// Returns all pixels of these lines, one after the other.
std::vector<Pixel> WayOf(const OneLine::Figure& figure, int32_t point, const std::vector<int32_t>& order) {
  std::vector<Pixel> way{figure.Point(point).Position};
  for (int32_t edge : order) {
    auto& line = figure.edges[size_t(edge)];
    // Starts at 1, because pixel 0 of a line is the point where the way already stands. Pixels are
    // counted from that point, whichever end of the line it is.
    for (int32_t i = 1; i < int32_t(line.path.size()); ++i) way.push_back(line.GetPixelAtIndex(point, i));
    point = line.GetEndPoint(point);
  }
  return way;
}
// Returns all pixels of the solution that is stored in the figure.
std::vector<Pixel> WayOf(const OneLine::Figure& figure) {
  std::vector<int32_t> order;
  // Reads the order that Tell has stored: after arriving by a line, the way goes on by the one
  // behind it in the point's list. With the list 0, 1, 5, 6, a way that comes in by 5 leaves by 6.
  // Point 0 needs at least one line.
  for (int32_t point = 0, edge = figure.Point(0).Edges[0]; order.size() < figure.edges.size();) {
    order.push_back(edge);
    point = figure.edges[size_t(edge)].GetEndPoint(point);
    auto& ways = figure.Point(point).Edges;
    const auto next = std::ranges::find(ways, edge) + 1;
    if (next == ways.end()) break;
    edge = *next;
  }
  return WayOf(figure, 0, order);
}

// The pen may lag behind the finger. A player sees that, and pulls it on to the end of the way. Returns true if that
// wins.
bool PullOn(OneLineGame& game, const std::vector<Pixel>& way, int32_t pixels) {
  for (int frames = 0; game.IsDrawing() && frames < 4000; ++frames) {
    // Progress times the size counts the pixels drawn, so a quarter of 200 gives 50 and index 49.
    // A count of 0 wraps round to a huge index, which the next line refuses, as it does a pen that
    // has left the planned way.
    const size_t at = size_t(std::lround(game.Progress() * float(way.size()))) - 1;
    if (at >= way.size() || way[at] != game.Pen()) return false;
    const Pixel move = way[std::min(way.size() - 1, at + size_t(pixels))] - way[at];
    // Nothing is left to pull towards, and the game still isn't won.
    if (move == Pixel{}) return false;
    if (game.Draw(move) == OneLineGame::Step::Won) return true;
  }
  return false;
}

}  // namespace

bool TraceFigure(const OneLine::Figure& figure, float pixels) {
  const auto way = WayOf(figure);
  OneLineGame game(figure);
  game.BeginDraw(way[0]);
  Pixel finger = way[0];
  for (float at = pixels; game.IsDrawing(); at += pixels) {
    // The index is capped, so the finger stays on the last pixel once the way is used up. It then
    // stops moving, and PullOn brings the pen after it.
    const Pixel to = way[std::min(way.size() - 1, size_t(at))];
    if (to == finger) return PullOn(game, way, 12);
    if (game.Draw(to - finger) == OneLineGame::Step::Won) return true;
    finger = to;
  }
  return false;
}
bool TraceAtAllSpeeds(const OneLine::Figure& figure) {
  // Pixels per frame. At high speeds the finger jumps past corners and short lines, where a pen
  // could take a wrong turn.
  constexpr float kSpeeds[] = {1, 2, 3, 4, 6, 8, 12, 16, 20, 26, 34, 45, 60};
  return std::ranges::all_of(kSpeeds, [&](float pixels) { return TraceFigure(figure, pixels); });
}
std::vector<int32_t> SolveStroke(const std::vector<OneLine::EdgeConfig>& edges, int32_t start, Random& chance) {
  std::vector<int32_t> order, free;
  std::vector<bool> drawn(edges.size());
  for (int32_t at = start; order.size() < edges.size();) {
    free.clear();
    for (size_t i = 0; i < edges.size(); ++i)
      if (!drawn[i] && (edges[i].A == at || edges[i].B == at)) free.push_back(int32_t(i));
    // Stuck with lines left over. There is no going back, so the caller has to try again; an empty
    // order means failure.
    if (free.empty()) return {};
    const int32_t next = free[size_t(chance.Range(0, int32_t(free.size())))];
    drawn[size_t(next)] = true;
    order.push_back(next);
    at = edges[size_t(next)].A == at ? edges[size_t(next)].B : edges[size_t(next)].A;
  }
  return order;
}
float HandsOnFigure(const OneLine::Figure& figure, Random& chance, int games) {
  constexpr float kBeside = 12;
  constexpr int kCorner = 12;  // how many pixels before a corner the hand begins to turn
  std::vector<int32_t> starts;
  for (int32_t i = 0; i < int32_t(figure.m_PointConfigs.size()); ++i)
    if (figure.Point(i).Edges.size() % 2) starts.push_back(i);
  // In a closed figure, point 0 is where the stored solution begins.
  if (starts.empty()) starts.push_back(0);
  int won = 0;
  // Strokes that got stuck aren't counted, so the figure must have a solution, or the loop
  // wouldn't end. FindSolution calls this only with a figure it has just solved.
  for (int played = 0; played < games;) {
    const int32_t start = starts[size_t(chance.Range(0, int32_t(starts.size())))];
    const auto order = SolveStroke(figure.m_EdgeConfigs, start, chance);
    if (order.empty()) continue;
    ++played;
    const auto way = WayOf(figure, start, order);
    OneLineGame game(figure);
    game.BeginDraw(way[0]);
    Pixel finger = way[0];
    Vec2 beside, drift;
    float speed = 5, wanted = 5;
    bool done = false;
    for (float at = 0; game.IsDrawing() && at < float(way.size()); at += speed) {
      // About once in 12 frames the hand picks a new speed and a new direction in which it slips.
      if (chance.Range(0, 12) == 0) {
        wanted = chance.Range(2.f, 32.f);
        drift = {chance.Range(-1.5f, 1.5f), chance.Range(-1.5f, 1.5f)};
      }
      // Closes a fifth of the gap per frame, so that speed changes smoothly: from 5 towards 30 it
      // goes to 10, then 14.
      speed += (wanted - speed) * 0.2f;
      beside = beside + drift;
      // The slip adds up from frame to frame, but never takes the hand more than 12 pixels off.
      if (const float far = beside.Length(); far > kBeside) beside = beside * (kBeside / far);
      // Averages the place with those 12 pixels before and after, which cuts corners: at a right
      // angle the hand passes 4 pixels inside in both directions. The distance shrinks to 0 at
      // both ends, so the hand still starts and finishes on the points.
      const size_t here = size_t(at), round = std::min({size_t(kCorner), here, way.size() - 1 - here});
      const Vec2 place = (way[here - round].Vec() + way[here].Vec() + way[here + round].Vec()) / 3 + beside;
      const Pixel to{int32_t(std::lround(place.x)), int32_t(std::lround(place.y))};
      if (to != finger) done = game.Draw(to - finger) == OneLineGame::Step::Won;
      finger = to;
    }
    // A pen that lags at the end gets the same help as in TraceFigure. PullOn runs only if the
    // game isn't won yet.
    won += done || PullOn(game, way, 12);
  }
  return float(won) / float(games);
}
float LuckOfFigure(const OneLine::Figure& figure, Random& chance) {
  constexpr int kGames = 1000;
  int won = 0;
  for (int i = 0; i < kGames; ++i) {
    std::vector<bool> drawn(figure.edges.size());
    // Starts at any point, even one from which the figure can't be completed, and follows random
    // undrawn lines until none is left there. The game is won if that took in every line. A plain
    // ring such as cheese gives 1.
    int32_t at = chance.Range(0, int32_t(figure.m_PointConfigs.size()));
    size_t count = 0;
    for (;; ++count) {
      std::vector<int32_t> free;
      for (int32_t edge : figure.Point(at).Edges)
        if (!drawn[size_t(edge)]) free.push_back(edge);
      if (free.empty()) break;
      const int32_t edge = free[size_t(chance.Range(0, int32_t(free.size())))];
      drawn[size_t(edge)] = true;
      at = figure.edges[size_t(edge)].GetEndPoint(at);
    }
    won += count == figure.edges.size();
  }
  return float(won) / kGames;
}
