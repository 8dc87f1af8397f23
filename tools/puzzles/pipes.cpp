// Makes levels of Pipes: tanks above, thirsty animals below, junctions between them.
#include <algorithm>
#include <cstdio>

#include "maker.h"

using namespace engine;
using Pipe::PipeGame;

namespace {

// The origin is the middle of the area: x runs from -500 to 500, and y from -700 up to 700.
constexpr Rect kArea{-500, -700, 1000, 1400};
// Two levels made by hand and one for each of the 28 plans. MakePipes indexes the levels up to
// this count, so the three must change together.
constexpr int kLevels = 30;

// A kind of piece, as defined in content/Pipe/Piece/.
struct Kind {
  const char* name;
  Vec2 size;
  ConnectorType type;
  // Offsets from the middle of the piece, before it is turned and scaled.
  std::vector<Vec2> openings;
  const char* picture;  // its hue in the picture of the level
};
const Kind kStart{"Start", {200, 230}, ConnectorType::Start, {{0, -72}}, "blue"};
const Kind kEnd{"End", {215, 250}, ConnectorType::End, {{0, 86}}, "gold"};
const Kind kTwo{"Two", {210, 130}, ConnectorType::Normal, {{-76, 0}, {76, 0}}, "orange"};
const Kind kBend{"Bend", {200, 200}, ConnectorType::Normal, {{-76, 0}, {0, -76}}, "orange"};
const Kind kThree{"Three", {210, 200}, ConnectorType::Normal, {{-76, 0}, {76, 0}, {0, -76}}, "purple"};
const Kind kFour{"Four", {210, 210}, ConnectorType::Normal, {{-76, 0}, {76, 0}, {0, 76}, {0, -76}}, "pink"};

struct Piece {
  // Points to one of the constants above. Write tells tanks and animals by this address, so a copy
  // of a kind wouldn't be recognized.
  const Kind* kind;
  Vec2 at;
  int turn = 0;  // quarter turns to the left
  float scale = 1;

  // A quarter turn takes (x, y) to (-y, x): the opening of a bend at (0, -76) moves to (76, 0),
  // from below to the right.
  Vec2 Turned(Vec2 v) const {
    for (int i = 0; i < turn; ++i) v = {-v.y, v.x};
    return v * scale;
  }
  // An odd number of quarter turns swaps width and height. Two, turned once at scale 1.2, takes
  // 156 × 252.
  Vec2 Size() const { return (turn % 2 ? Vec2{kind->size.y, kind->size.x} : kind->size) * scale; }
};
// How many pieces of each kind a level gets. With {2, 4, 2, 0, 0}, two tanks feed two ends, and
// each Three adds one, which makes four. The others add none.
struct Plan {
  int starts, ends, threes, fours, others;
};
// All of these can be won, because a junction with m openings feeds m - 2 more ends.
constexpr Plan kPlans[] = {{2, 2, 0, 0, 1}, {1, 3, 0, 1, 0}, {2, 3, 1, 0, 0}, {3, 3, 0, 0, 1}, {2, 4, 2, 0, 0},
                           {2, 3, 1, 0, 1}, {1, 3, 2, 0, 0}, {2, 4, 0, 1, 1}, {3, 4, 1, 0, 1}, {2, 5, 1, 1, 0},
                           {1, 2, 1, 0, 2}, {3, 5, 2, 0, 0}, {2, 4, 2, 0, 1}, {1, 4, 1, 1, 0}, {3, 5, 0, 1, 1},
                           {2, 3, 1, 0, 2}, {2, 5, 3, 0, 0}, {3, 4, 1, 0, 2}, {1, 4, 3, 0, 0}, {3, 6, 1, 1, 0},
                           {2, 4, 0, 1, 2}, {2, 6, 0, 2, 0}, {3, 6, 3, 0, 0}, {2, 5, 1, 1, 1}, {1, 5, 0, 2, 0},
                           {3, 5, 2, 0, 1}, {2, 6, 2, 1, 0}, {1, 5, 2, 1, 0}};
constexpr const char* kAnimals[] = {"dog", "cat",  "rabbit", "bear",  "fox",  "panda",
                                    "pig", "frog", "koala",  "tiger", "lion", "penguin"};

struct Made {
  std::vector<Piece> pieces;
  float luck = 0;
};

// The openings of a piece stand next to each other and carry its index. PlanPipes relies on both
// to gather them into junctions again.
PipeGame GameOf(const std::vector<Piece>& pieces) {
  std::vector<PipeGame::Connector> all;
  for (size_t i = 0; i < pieces.size(); ++i)
    for (Vec2 opening : pieces[i].kind->openings)
      all.push_back({pieces[i].at + pieces[i].Turned(opening), pieces[i].kind->type, int32_t(i)});
  return {all, kArea};
}
// Places a piece at random between the heights `low` and `high`, where nothing is yet. Returns false if there is no
// room.
bool Place(std::vector<Piece>& pieces, const Kind& kind, float scale, float low, float high, Random& chance) {
  for (int tries = 0; tries < 400; ++tries) {
    // Only junctions are turned; tanks and animals stay upright.
    Piece piece{&kind, {}, kind.type == ConnectorType::Normal ? chance.Range(0, 4) : 0, scale};
    const Vec2 half = piece.Size() / 2;
    // Rounding to tens can move a piece by up to 5, which the margin of 10 at the sides of the
    // area takes up.
    piece.at = {std::round(chance.Range(-490 + half.x, 490 - half.x) / 10) * 10,
                std::round(chance.Range(low + half.y, high - half.y) / 10) * 10};
    // Two pieces are apart if there is a gap of 26 in at least one direction. Two tanks at scale 1
    // need 226 between their middles across, or 256 in height.
    const bool free = std::ranges::none_of(pieces, [&](const Piece& other) {
      const Vec2 away = other.at - piece.at, room = other.Size() / 2 + half;
      return std::abs(away.x) < room.x + 26 && std::abs(away.y) < room.y + 26;
    });
    if (free) return pieces.push_back(piece), true;
  }
  return false;
}
bool Lay(const Plan& plan, std::vector<Piece>& pieces, Random& chance) {
  pieces.clear();
  const int count = plan.starts + plan.ends + plan.threes + plan.fours + plan.others;
  const float scale = count <= 5 ? 1.35f : count == 6 ? 1.2f : 1;  // few pieces are shown larger
  // deep is the top of the band for animals and high the bottom of the band for tanks: -295 and
  // 322 at scale 1.35, -400 and 420 at scale 1. Five animals don't fit side by side, so from five
  // on the band reaches up to -130 and has room for two rows.
  const float deep = plan.ends > 4 ? -130 : -700 + 300 * scale, high = 700 - 280 * scale;
  const auto add = [&](int count, const Kind& kind, float low, float high) {
    for (int i = 0; i < count; ++i)
      if (!Place(pieces, kind, scale, low, high, chance)) return false;
    return true;
  };
  // The band for junctions overlaps the other two, and Place keeps the pieces apart. The others in
  // one layout are all Two or all Bend. The first piece without room ends the layout, and the
  // caller starts again from an empty one.
  return add(plan.starts, kStart, high, 700) && add(plan.ends, kEnd, -695, deep) &&
         add(plan.fours, kFour, deep - 60, high + 40) && add(plan.threes, kThree, deep - 60, high + 40) &&
         add(plan.others, chance.Range(0, 2) ? kTwo : kBend, deep - 60, high + 40);
}

std::string Write(const std::vector<Piece>& pieces, int level) {
  std::string lines;
  int starts = 0, ends = 0, others = 0;
  for (auto& piece : pieces) {
    const bool start = piece.kind == &kStart, end = piece.kind == &kEnd;
    const std::string name = start ? Format("Pipe_start_{0}", ++starts)
                             : end ? Format("Pipe_end_{0}", ++ends)
                                   : Format("Pipe_{0}", ++others);
    // Scale 1 and turn 0 are left out. ends has already been counted up for this piece, so in
    // level index 2 the first animal is number 3, bear, and the next is fox. Taking them in a row
    // avoids repeats within a level.
    lines +=
        Format("    <Use part=\"Pipe/Piece/{0}\" name=\"{1}\" at=\"{2} {3}\"{4}{5}{6}/>\n", piece.kind->name, name,
               int(piece.at.x), int(piece.at.y), piece.scale == 1 ? "" : Format(" scale=\"{0:0.00}\"", piece.scale),
               piece.turn ? Format(" turn=\"{0}\"", piece.turn * 90) : "",
               end ? Format(" animal=\"{0}\"", kAnimals[size_t(level + ends) % std::size(kAnimals)]) : "");
  }
  return "<Node anchor=\"fill\">\n  <Node name=\"CanvasPipe\" anchor=\"fill\">\n" + lines + "  </Node>\n</Node>\n";
}
std::string Picture(const std::vector<Piece>& pieces) {
  std::string inside;
  for (auto& piece : pieces) {
    // Shrinks the area to 25..175 across and 12.5..187.5 down the card, with y turned over for
    // SVG.
    const auto on = [](Vec2 at) { return Vec2{100 + at.x * 0.15f, 100 - at.y * 0.125f}; };
    const Vec2 middle = on(piece.at);
    for (Vec2 opening : piece.kind->openings) {
      const Vec2 to = on(piece.at + piece.Turned(opening) * 1.1f);
      inside += Format(
          "<path d=\"M{0:0} {1:0}L{2:0} {3:0}\" stroke=\"#D3E0F4\" stroke-width=\"12\" stroke-linecap=\"round\"/>\n",
          middle.x, middle.y, to.x, to.y);
    }
    // Drawn after the stubs of the piece, so that the ball covers the place where they meet.
    inside += Format("<circle cx=\"{0:0}\" cy=\"{1:0}\" r=\"{2}\" fill=\"url(#{3}-ball)\"/>\n", middle.x, middle.y,
                     piece.kind->type == ConnectorType::Normal ? 10 : 17, piece.kind->picture);
  }
  return Card("green", inside);
}

}  // namespace

void MakePipes(const std::string& content) {
  Random chance(2027);
  // The first two levels are made by hand, because their lessons refer to the pieces.
  std::vector<Made> levels{{{{&kStart, {0, 400}, 0, 1.6f}, {&kEnd, {0, -360}, 0, 1.6f}}, 1},
                           {{{&kStart, {0, 480}, 0, 1.4f},
                             {&kThree, {0, 20}, 2, 1.4f},
                             {&kEnd, {290, -420}, 0, 1.4f},
                             {&kEnd, {-290, -420}, 0, 1.4f}},
                            1}};
  std::vector<Made> made;
  for (auto& plan : kPlans) {
    Made one;
    // Each try makes a new random layout and keeps it only if the computer player can join
    // everything within 4 attempts. Luck is measured for that layout alone, as it takes 600 games.
    for (int tries = 0; tries < 4000; ++tries) {
      if (!Lay(plan, one.pieces, chance)) continue;
      PipeGame game = GameOf(one.pieces);
      if (!WinPipes(game, kArea, chance, 4)) continue;
      one.luck = LuckOfPipes(game, chance);
      break;
    }
    if (one.luck <= 0) std::printf("found no level with %d starts and %d ends\n", plan.starts, plan.ends);
    made.push_back(one);
  }
  // The levels made by hand are added in front afterwards, so sorting can't move them from places
  // 1 and 2.
  InWaves(made);
  levels.insert(levels.end(), made.begin(), made.end());
  for (int i = 0; i < kLevels; ++i) {
    auto& level = levels[size_t(i)];
    std::printf("pipes %d: %d pieces, luck %.2f\n", i + 1, int(level.pieces.size()), level.luck);
    // Levels 1 and 2 get only a picture here, so a change to their pieces above doesn't reach a
    // level file.
    if (i >= 2) ReplaceFile(Format("{0}/Pipe/Level/Level_{1}.xml", content, i + 1), Write(level.pieces, i));
    ReplaceFile(Format("{0}/SpriteAtlas/PipeAtlas/pipe_{1}.svg", content, i + 1), Picture(level.pieces));
  }
}
