// Makes levels of Dots: lays paths that don't meet on a grid, and keeps only their ends.
#include <algorithm>
#include <cstdio>

#include "maker.h"

using namespace engine;
using LineDianDian::DotsGame;

namespace {

constexpr Rect kArea{-500, -700, 1000, 1400};
constexpr int kLevels = 30, kLessons = 3;
// Both lists are indexed by the number of the pair and must keep the same order. Their length of
// seven is also the largest number of pairs that MakeDots asks for.
constexpr const char *kColors[] = {"red", "blue", "green", "orange", "purple", "pink", "lakeblue"},
                     *kHues[] = {"red", "blue", "green", "orange", "purple", "pink", "teal"};

// A way lists its cells in order, each as row * kColumns + column.
struct Made {
  std::vector<std::vector<int>> ways;
  float luck = 0;
};

// The ends of way i become dots 2i and 2i + 1 with group i. Hints finds its pairs by this order.
DotsGame GameOf(const Made& made) {
  std::vector<DotsGame::Dot> dots;
  for (size_t i = 0; i < made.ways.size(); ++i)
    for (int cell : {made.ways[i].front(), made.ways[i].back()})
      dots.push_back({DotCell(cell % kColumns, cell / kColumns), int32_t(i)});
  return {dots, kArea};
}
// Counts a diagonal step as one: two columns and one row apart gives 2.
int Away(int a, int b) {
  return std::max(std::abs(a % kColumns - b % kColumns), std::abs(a / kColumns - b / kColumns));
}
// Lays paths that wander over free cells. Returns false if a path gets too short, or if two ends are too close.
bool Lay(int pairs, int longest, Made& made, Random& chance) {
  made.ways.clear();
  std::vector<bool> taken(kColumns * kRows);
  for (int i = 0; i < pairs; ++i) {
    std::vector<int> way;
    for (int tries = 0; tries < 60 && way.size() < 4; ++tries) {
      // Gives back the cells of the last try, which was too short. A start on a taken cell clears
      // the way below, so that this never frees cells of another path.
      for (int cell : way) taken[size_t(cell)] = false;
      way = {chance.Range(0, kColumns * kRows)};
      if (taken[size_t(way[0])]) {
        way.clear();
        continue;
      }
      taken[size_t(way[0])] = true;
      int dx = 0, dy = 0;
      for (int steps = 4 + chance.Range(0, longest); steps > 0; --steps) {
        std::vector<int> next;
        const int x = way.back() % kColumns, y = way.back() / kColumns;
        for (auto [sx, sy] : {std::pair{1, 0}, {-1, 0}, {0, 1}, {0, -1}}) {
          if (x + sx < 0 || y + sy < 0 || x + sx >= kColumns || y + sy >= kRows) continue;
          const int cell = way.back() + sy * kColumns + sx;
          if (taken[size_t(cell)]) continue;
          // Going straight on counts four times, which makes long runs likelier than zigzags. With
          // three free neighbours, one of them ahead, the path goes straight in 4 of 6 cases.
          for (int weight = sx == dx && sy == dy ? 4 : 1; weight > 0; --weight) next.push_back(cell);
        }
        if (next.empty()) break;
        const int cell = next[size_t(chance.Range(0, int32_t(next.size())))];
        dx = cell % kColumns - x, dy = cell / kColumns - y;
        way.push_back(cell);
        taken[size_t(cell)] = true;
      }
    }
    // The ends of one pair must be at least 3 cells apart, and those of different pairs at least
    // 2, so they don't even touch diagonally.
    if (way.size() < 4 || Away(way.front(), way.back()) < 3) return false;
    for (auto& other : made.ways)
      for (int a : {way.front(), way.back()})
        for (int b : {other.front(), other.back()})
          if (Away(a, b) < 2) return false;
    made.ways.push_back(way);
  }
  return true;
}

// Returns true if the dots are centred on the board, as those of a lesson must be.
bool IsCentred(const Made& made) {
  Vec2 middle;
  const DotsGame game = GameOf(made);
  for (auto& dot : game.Dots()) middle = middle + dot.at / float(game.Dots().size());
  return middle.Length() < 70;
}

// Returns the curves that a lesson shows, with one bend each. Empty if they always cross.
std::vector<std::array<Vec2, 3>> Hints(const Made& made, Random& chance) {
  for (int tries = 0; tries < 80; ++tries) {
    DotsGame game = GameOf(made);
    std::vector<std::array<Vec2, 3>> hints;
    for (size_t i = 0; i < made.ways.size(); ++i) {
      const Vec2 from = game.Dots()[i * 2].at, to = game.Dots()[i * 2 + 1].at, way = to - from;
      // Moves the middle sideways by up to 0.8 of the distance. From (0, 0) to (100, 0), a draw of
      // 0.5 puts the bend at (50, 50).
      const Vec2 bend = (from + to) / 2 + Vec2{-way.y, way.x} * chance.Range(-0.8f, 0.8f);
      // Write prints whole numbers, so the bend is rounded before it is tried and the tested curve
      // is the written one.
      hints.push_back({from, Vec2{std::round(bend.x), std::round(bend.y)}, to});
      game.Press(from);
      // Follows the quadratic curve in 50 steps, the last of which lands on the second dot. Any
      // move other than None ends the drag early.
      for (int step = 1; step <= 50; ++step) {
        const float t = float(step) / 50, u = 1 - t;
        if (game.DragTo(from * (u * u) + hints.back()[1] * (2 * u * t) + to * (t * t)) != DotsGame::Move::None) break;
      }
      if (game.Lift()) break;
    }
    // The loop above can stop before the last pair, so the number of curves is compared too.
    if (game.Over() && hints.size() == made.ways.size() && game.LineOf(int32_t(hints.size()) - 1)) return hints;
  }
  return {};
}

std::string Write(const Made& made, const std::vector<std::array<Vec2, 3>>& hints) {
  std::string text = "<Node anchor=\"fill\">\n  <Node name=\"item\" anchor=\"fill\">\n";
  const DotsGame game = GameOf(made);
  for (auto& dot : game.Dots())
    text += Format("    <Use part=\"LineDianDian/Prefab/Item/Dot\" name=\"{0}\" at=\"{1} {2}\"/>\n",
                   kColors[size_t(dot.group)], int(dot.at.x), int(dot.at.y));
  text += "  </Node>\n";
  if (!hints.empty()) {
    text += "  <Node name=\"guide\" anchor=\"fill\">\n";
    for (auto& hint : hints) {
      text += "    <Node anchor=\"fill\">";
      for (Vec2 at : hint) text += Format("<Node at=\"{0} {1}\"/>", int(at.x), int(at.y));
      text += "</Node>\n";
    }
    text += "  </Node>\n";
  }
  return text + "</Node>\n";
}
// Scales the board to the card: x from -500 to 500 becomes 17.5 to 182.5. The sign of y turns,
// because y points down in an SVG.
std::string Picture(const Made& made) {
  std::string inside;
  const DotsGame game = GameOf(made);
  for (auto& dot : game.Dots())
    inside += Format(
        "<circle cx=\"{0:0}\" cy=\"{1:0}\" r=\"13\" fill=\"url(#{2}-ball)\" stroke=\"#fff\" stroke-width=\"4\"/>\n",
        100 + dot.at.x * 0.165f, 100 - dot.at.y * 0.125f, kHues[size_t(dot.group)]);
  return Card("purple", inside);
}

}  // namespace

void MakeDots(const std::string& content) {
  Random chance(2027);
  std::vector<Made> levels;
  std::vector<std::vector<std::array<Vec2, 3>>> hints;
  for (int pairs : {1, 2, 2})
    for (Made one;;) {
      if (!Lay(pairs, 5, one, chance) || !IsCentred(one)) continue;
      auto ways = Hints(one, chance);
      one.luck = LuckOfDots(GameOf(one), chance);
      if (ways.empty() || one.luck < 1) continue;
      levels.push_back(one);
      hints.push_back(ways);
      break;
    }
  std::vector<Made> made;
  for (int i = kLessons; i < kLevels; ++i) {
    const float part = float(i - kLessons) / float(kLevels - 1 - kLessons);
    // The part runs from 0 to 1 over the levels after the lessons. Halfway this asks for 5 pairs
    // and a luck of about 0.22, at the end for 7 pairs and 0.05.
    int pairs = 3 + int(part * 4.4f);
    const float luck = std::pow(0.05f, part);
    Made best;
    float nearest = 1e9f;
    // The board is hard to fill. If there is no room for so many pairs, takes one less.
    for (; nearest > 1e8f; --pairs)
      for (int tries = 0, good = 0; tries < 120000 && good < 60; ++tries) {
        Made one;
        if (!Lay(pairs, 16 - pairs, one, chance)) continue;
        DotsGame game = GameOf(one);
        if (!WinDots(game, chance)) continue;
        one.luck = LuckOfDots(game, chance);
        if (one.luck <= 0 || (pairs > 3 && one.luck > 0.8f)) continue;
        ++good;
        // Compares ratios, not differences: for a wanted 0.2, both 0.1 and 0.4 are equally far
        // off. A luck of 0 has to be sorted out before, as it has no logarithm.
        const float off = std::abs(std::log(one.luck / luck));
        if (off < nearest) nearest = off, best = one;
      }
    made.push_back(best);
  }
  InWaves(made);
  // The lessons stay in front and are left out of InWaves.
  levels.insert(levels.end(), made.begin(), made.end());
  // Adds empty hints for the levels after the lessons, for which Write leaves out the guide.
  hints.resize(levels.size());
  for (size_t i = 0; i < levels.size(); ++i) {
    std::printf("dots %d: %d pairs, luck %.2f\n", int(i + 1), int(levels[i].ways.size()), levels[i].luck);
    ReplaceFile(Format("{0}/LineDianDian/Prefab/Level/level{1}.xml", content, i + 1), Write(levels[i], hints[i]));
    ReplaceFile(Format("{0}/SpriteAtlas/LineDianDianAtlas/dots_{1}.svg", content, i + 1), Picture(levels[i]));
  }
}
