#include "maker.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "engine/data/text.h"
#include "engine/draw/texture.h"
#include "engine/physics/triangulate.h"
#include "figures.h"

using namespace engine;

namespace {

constexpr float kHalfWidth = 5.6f, kLow = -9.7f, kTop = 5, kBetweenPanels = 0.25f, kBetweenHeads = 0.95f;
constexpr float kNear = 0.3f;  // heads that are closer than this lie on top of each other, which is allowed
constexpr ColorType kColors[] = {ColorType::Red,    ColorType::Blue, ColorType::Yellow, ColorType::Green,
                                 ColorType::Purple, ColorType::Pink, ColorType::Orange, ColorType::Grey};
constexpr ColorType kTints[] = {ColorType::Cyan,   ColorType::Pink,  ColorType::Blue,
                                ColorType::Orange, ColorType::Green, ColorType::Purple};

// The positions of each form's holes. All forms are symmetric.
const std::vector<Vec2> kHoles[kPanelForms] = {
    {{-1.1f, 0}, {1.1f, 0}},
    {{-2.1f, 0}, {0, 0}, {2.1f, 0}},
    {{-0.85f, 0.85f}, {0.85f, 0.85f}},
    {{-1.2f, 1.2f}, {1.2f, 1.2f}, {0, -1.2f}},
    {{-1.75f, 0.9f}, {1.75f, 0.9f}, {-1.75f, -0.9f}, {1.75f, -0.9f}},
    {{0, 1}, {-0.9f, -0.6f}, {0.9f, -0.6f}},
    {{0, 0.85f}, {-1.25f, -1.05f}, {1.25f, -1.05f}},
    {{0, 0.45f}, {-1.11f, -0.65f}, {1.11f, -0.65f}},
    {{0, 0.6f}, {-1.45f, -0.55f}, {1.45f, -0.55f}},
    {{0, 1.5f}, {-1.5f, 0}, {1.5f, 0}, {0, -1.5f}},
    {{-0.95f, 0.8f}, {0.95f, 0.8f}, {0, -0.9f}},
    {{0, 1.35f}, {-1.6f, -1.1f}, {1.6f, -1.1f}},
};

struct Recipe {
  int32_t screws = 9, layers = 2, colors = 3, load = 3;  // load: how many screws may lie aside at once
  float aim = 1;                                         // share of careless players who win
  float early = 0.4f;                                    // share of screws that come before their box
  std::vector<ScrewShape> shapes = {};
  std::vector<ScrewBlocker> blockers = {};
  bool presents = false;  // the first level with something new
  const Figure* figure = nullptr;
  float missing = 0.08f;  // share of its parts that are left out, so that any number of screws is possible
};
// The levels in which shapes and blockers first appear. The windows that present them read the same numbers from
// tables.
template <class T>
using First = std::pair<int32_t, T>;
constexpr First<ScrewShape> kShapes[] = {{8, ScrewShape::Star}, {13, ScrewShape::Triangle}, {18, ScrewShape::Diamond}};
constexpr First<ScrewBlocker> kBlockers[] = {{25, ScrewBlocker::ConnectBlocker}, {31, ScrewBlocker::IceBlocker},
                                             {37, ScrewBlocker::LockBlocker},    {43, ScrewBlocker::ShutterBlocker},
                                             {50, ScrewBlocker::BombBlocker},    {56, ScrewBlocker::TieBlocker}};
// Something new appears alone at first, then in every second of the next four levels, then in every third.
template <class T>
std::vector<T> Of(const auto& table, int32_t level, bool& presents) {
  std::vector<T> found;
  for (auto& [first, kind] : table) {
    if (level == first) return presents = true, std::vector{kind};
    const int32_t since = level - first;
    if (since > 0 && (since <= 4 ? since % 2 == 0 : (level + int32_t(kind)) % 3 == 0)) found.push_back(kind);
  }
  return found;
}
// Levels come in waves of ten: a hard one, two easy ones, then harder ones again. Each wave is a little harder than the
// last. Level 100 is an easy and colourful treat.
Recipe RecipeOf(int32_t level) {
  const int32_t step = level % 10;
  const bool feast = level == 100, hard = step == 9, easy = step < 2;
  const float way = float(level) / 100, height = std::min(1.f, 0.35f + way) * (easy ? 0 : float(step - 1) / 7);
  Recipe r;
  if (feast) {
    r.missing = 0;
    r.early = 0.1f;
  } else {
    r.shapes = Of<ScrewShape>(kShapes, level, r.presents);
    r.blockers = Of<ScrewBlocker>(kBlockers, level, r.presents);
  }
  if (r.blockers.size() > 2) r.blockers.resize(2);
  const int32_t least = 24 + 3 * (level / 25);
  r.screws = level == 9 ? 30
             : feast    ? 36
             : hard     ? 36 + 3 * (level / 25)
                        : least + (r.presents ? 0 : 3 * int32_t(height * 4));
  r.layers = std::min(3 + r.screws / 15, 5);
  r.colors = feast ? 8 : std::clamp(3 + level / 10, 4, hard ? 7 : 6);
  r.load = hard ? 4 : 3;
  r.aim = hard ? 0.45f - 0.17f * way : feast || r.presents || easy ? 0.9f : 0.88f - 0.25f * height;
  const std::span<const Figure> figures = r.screws < 30 ? std::span<const Figure>(kFigures) : kLargeFigures;
  r.figure = &figures[size_t(level * 7) % figures.size()];
  return r;
}

using Outline = std::vector<Vec2>;
Vec2 Turned(Vec2 v, float degrees) {
  const float c = std::cos(degrees / kDegrees), s = std::sin(degrees / kDegrees);
  return {v.x * c - v.y * s, v.x * s + v.y * c};
}
float Distance(const Outline& outline, Vec2 point) {
  if (InsideOutline(outline, point)) return 0;
  float nearest = 1e9f;
  for (size_t i = 0; i < outline.size(); ++i) {
    const Vec2 a = outline[i], way = outline[(i + 1) % outline.size()] - a;
    const float part = std::clamp(Dot(point - a, way) / std::max(1e-9f, Dot(way, way)), 0.f, 1.f);
    nearest = std::min(nearest, (point - (a + way * part)).Length());
  }
  return nearest;
}
bool Apart(const Outline& a, const Outline& b) {
  auto clear = [](const Outline& one, const Outline& other) {
    return std::all_of(one.begin(), one.end(), [&](Vec2 p) { return Distance(other, p) >= kBetweenPanels; });
  };
  return clear(a, b) && clear(b, a);
}
const Outline& FormOutline(int32_t form) {
  static std::vector<Outline> all = [] {
    std::vector<Outline> outlines;
    for (int32_t i = 1; i <= kPanelForms; ++i) {
      outlines.push_back(LoadSprite(Format("ScrewPanelAtlas/ScrewPanelTemplate_{0}", i))->outlines.at(0));
      for (Vec2& point : outlines.back()) point *= kScrewUnits;
    }
    return outlines;
  }();
  return all[size_t(form) - 1];
}

// Places panels in mirrored pairs, or singly on the axis.
class Board {
 public:
  Board(ScrewPlan& plan, int32_t screws) : plan_(plan), screws_(size_t(screws)) {}
  // Returns false if the panel doesn't fit there, or would make too many screws.
  bool Place(int32_t layer, int32_t form, Vec2 at, float turn) {
    const bool pair = at.x != 0;
    const auto& holes = kHoles[form - 1];
    if (plan_.screws.size() + holes.size() * (pair ? 2 : 1) > screws_) return false;
    ScrewPlan more;
    std::vector<Outline> added;
    for (float side : {1.f, -1.f}) {
      if (side < 0 && !pair) break;
      ScrewPlanPanel panel{layer,  form,       kTints[size_t(layer) % std::size(kTints)], {at.x * side, at.y},
                           {1, 1}, turn * side};
      Outline outline;
      for (Vec2 point : FormOutline(form)) {
        outline.push_back(panel.at + Turned(point, panel.turn));
        if (std::abs(outline.back().x) > kHalfWidth || outline.back().y < kLow || outline.back().y > kTop) return false;
      }
      for (size_t i = 0; i < plan_.panels.size(); ++i)
        if (plan_.panels[i].layer == layer && !Apart(outline, outlines_[i])) return false;
      for (auto& other : added)
        if (!Apart(outline, other)) return false;
      for (Vec2 hole : holes) {
        const Vec2 exact = panel.at + Turned(hole, panel.turn);
        const Vec2 place{std::round(exact.x * 100) / 100, std::round(exact.y * 100) / 100};  // rounded as in files
        for (auto& screw : plan_.screws)
          if (const float distance = (screw.at - place).Length(); distance >= kNear && distance < kBetweenHeads)
            return false;
        panel.holes.push_back(place);
        more.screws.push_back({0, layer, place});
      }
      more.panels.push_back(panel);
      added.push_back(outline);
    }
    for (auto& screw : more.screws) {
      plan_.screws.push_back(screw);
      plan_.screws.back().id = int32_t(plan_.screws.size());
    }
    plan_.panels.insert(plan_.panels.end(), more.panels.begin(), more.panels.end());
    outlines_.insert(outlines_.end(), added.begin(), added.end());
    return true;
  }

 private:
  ScrewPlan& plan_;
  const size_t screws_;
  std::vector<Outline> outlines_;
};

// Places the parts of the figure, then random panels until there are as many screws as wanted.
bool Draw(ScrewPlan& plan, const Recipe& recipe, Random& chance) {
  constexpr float kAbout = 0.7f;
  plan = {};
  plan.layers = recipe.layers;
  Board board(plan, recipe.screws);
  auto rounded = [](float v) { return std::round(v * 20) / 20; };
  for (auto& part : *recipe.figure) {
    if (chance.Fraction() < recipe.missing) continue;
    for (int tries = 0; tries < 60; ++tries) {
      const float about = kAbout * float(tries) / 60;
      const Vec2 at{part.x != 0 ? rounded(part.x + chance.Range(-about, about)) : 0,
                    rounded(part.y + chance.Range(-about, about))};
      if (part.layer < recipe.layers && board.Place(part.layer, part.form, at, part.turn)) break;
    }
  }
  for (int tries = 0; tries < 900 && int32_t(plan.screws.size()) < recipe.screws; ++tries) {
    const bool pair = chance.Range(0, 3) > 0;
    const float turn = pair ? float(chance.Range(0, 8) * 45) : float(chance.Range(0, 2) * 180);
    const float x = pair ? chance.Range(1.2f, kHalfWidth - 0.8f) : 0, y = chance.Range(kLow + 1, kTop - 1);
    board.Place(chance.Range(0, recipe.layers), chance.Range(1, kPanelForms + 1), {rounded(x), rounded(y)}, turn);
  }
  // Sorted from the lowest layer up, as in level files.
  std::ranges::sort(plan.panels, {}, &ScrewPlanPanel::layer);
  std::ranges::sort(plan.screws, {}, [](auto& screw) { return std::pair(screw.layer, screw.id); });
  for (size_t i = 0; i < plan.screws.size(); ++i) plan.screws[i].id = int32_t(i) + 1;
  return int32_t(plan.screws.size()) == recipe.screws;
}

// Returns the order in which a player without a plan removes the screws.
std::vector<int32_t> TakeApart(const ScrewPlan& plan, Random& chance) {
  std::vector<int32_t> order;
  Game game(plan);
  std::vector<bool> out(plan.screws.size());
  for (int waits = 0; order.size() < out.size() && waits < 40;) {
    std::vector<int32_t> free;
    for (size_t i = 0; i < out.size(); ++i)
      if (!out[i] && !game.bodies->Covered(int32_t(i))) free.push_back(int32_t(i));
    if (free.empty()) {
      ++waits;
    } else {
      const int32_t screw = free[size_t(chance.Range(0, int32_t(free.size())))];
      out[size_t(screw)] = true;
      order.push_back(screw);
      game.bodies->Release(screw);
    }
    game.bodies->StepBy(0.7f);
  }
  return order;
}

// Colours the screws so that every three in the order of removal fill a box. Some get the colour of one of the next two
// boxes, and have to wait.
void Colour(ScrewPlan& plan, const std::vector<int32_t>& order, const Recipe& recipe, Random& chance) {
  const size_t count = order.size() / 3;
  plan.boxes.clear();
  for (size_t i = 0; i < count; ++i) {
    ColorType color;
    do color = kColors[size_t(chance.Range(0, recipe.colors))];
    while (i > 0 && color == plan.boxes.back().color);
    const bool plain = recipe.shapes.empty() || chance.Range(0, 3) > 0;
    const ScrewShape shape =
        plain ? ScrewShape::Phillips : recipe.shapes[size_t(chance.Range(0, int32_t(recipe.shapes.size())))];
    plan.boxes.push_back({color, {shape, shape, shape}});
  }
  std::vector<int32_t> left(count, 3);
  size_t now = 0;
  int32_t aside = 0;
  for (int32_t screw : order) {
    size_t box = now;
    if (aside < recipe.load && chance.Fraction() < recipe.early)
      if (size_t later = now + size_t(chance.Range(1, 3)); later < count && left[later] > 0) box = later;
    --left[box];
    aside += box != now;
    plan.screws[size_t(screw)].color = plan.boxes[box].color;
    plan.screws[size_t(screw)].shape = plan.boxes[box].shapes[0];
    while (now < count && left[now] == 0)
      if (++now < count) aside -= 3 - left[now];
  }
}
// Returns how many other heads a chain between two screws would cross.
int32_t HeadsBetween(const ScrewPlan& plan, int32_t from, int32_t to) {
  constexpr float kHead = 0.5f;
  const Vec2 a = plan.screws[size_t(from)].at, way = plan.screws[size_t(to)].at - a;
  return int32_t(std::ranges::count_if(plan.screws, [&](auto& screw) {
    const float part = Dot(screw.at - a, way) / Dot(way, way);
    return part > 0 && part < 1 && (screw.at - (a + way * part)).Length() < kHead;
  }));
}
// Adds what holds screws, but never so that it breaks the order: keys and ties are removed before what they hold, and
// bombs last long enough.
void Hold(ScrewPlan& plan, const std::vector<int32_t>& order, const Recipe& recipe, Random& chance) {
  constexpr int32_t kFirstHeld = 5;
  std::vector<bool> held(plan.screws.size());
  const auto count = int32_t(order.size());
  for (auto kind : recipe.blockers)
    for (int32_t wanted = 2, tries = 0; wanted > 0 && tries < 200; ++tries) {
      int32_t place = chance.Range(kFirstHeld, count - 1);
      // Something new has to be noticed, so it is on a high layer near the middle.
      auto seen = [&](int32_t at) {
        auto& screw = plan.screws[size_t(order[size_t(at)])];
        return 3 * float(screw.layer) - std::abs(screw.at.x);
      };
      for (int i = 0; recipe.presents && i < 8; ++i)
        if (const int32_t other = chance.Range(kFirstHeld, count - 1); seen(other) > seen(place)) place = other;
      const int32_t screw = order[size_t(place)];
      const int32_t before = order[size_t(chance.Range(0, place - 1))], next = order[size_t(place) + 1];
      const bool rope = kind == ScrewBlocker::ConnectBlocker;
      if (held[size_t(screw)] || (rope && held[size_t(next)])) continue;
      if (rope && (plan.screws[size_t(screw)].at - plan.screws[size_t(next)].at).Length() > 5) continue;
      ScrewPlanBlocker blocker{kind, screw};
      if (rope) {
        blocker.others = {next};
        plan.blockers.push_back({kind, next, 0, {screw}});
        held[size_t(next)] = true;
      } else if (kind == ScrewBlocker::LockBlocker) {
        blocker.others = {before};
      } else if (kind == ScrewBlocker::TieBlocker) {
        const int32_t other = order[size_t(chance.Range(0, place - 1))];
        if (other == before || HeadsBetween(plan, screw, before) + HeadsBetween(plan, screw, other) > 1) continue;
        blocker.others = {before, other};
      } else if (kind == ScrewBlocker::BombBlocker) {
        blocker.count = place + 3;
      } else if (kind == ScrewBlocker::ShutterBlocker) {
        blocker.count = chance.Range(0, 2);
      }
      plan.blockers.push_back(blocker);
      held[size_t(screw)] = true;
      --wanted;
    }
}
}  // namespace

Made MakeLevel(int32_t level) {
  constexpr int kBoards = 30, kTries = 600;
  constexpr float kSame = 0.03f, kStep = 0.07f;
  Recipe recipe = RecipeOf(level);
  Random chance(uint64_t(level) * 977 + 5);
  Made best;
  float off = 9;
  for (int made = 0, tries = 0; made < kBoards && tries < kTries; ++tries) {
    Made now;
    for (int draws = 0; draws < 200 && !Draw(now.plan, recipe, chance); ++draws) {
    }
    if (int32_t(now.plan.screws.size()) != recipe.screws) continue;
    now.order = TakeApart(now.plan, chance);
    if (now.order.size() != now.plan.screws.size()) continue;
    Colour(now.plan, now.order, recipe, chance);
    Hold(now.plan, now.order, recipe, chance);
    if (!Proves(now.plan, now.order, now.numbers)) continue;
    ++made;
    Measure(now.plan, chance, recipe.aim, now.numbers);
    if (now.numbers.stuck) continue;  // players may run out of room, but must never get stuck
    const float ease = now.numbers.ease, distance = std::abs(ease - recipe.aim);
    recipe.early = std::clamp(recipe.early + (ease > recipe.aim ? kStep : -kStep), 0.1f, 0.65f);
    // Of equally easy levels, takes the one that is lost latest, because an early loss feels unfair, and that fills the
    // area most.
    auto worth = [](const Numbers& numbers) { return numbers.lostAt + 0.1f * float(numbers.fullest); };
    if (distance > off + kSame || (distance > off - kSame && worth(now.numbers) <= worth(best.numbers))) continue;
    off = std::min(off, distance);
    best = std::move(now);
  }
  return best;
}
