// screw_levels CONTENT FIRST LAST: makes these levels anew, as content/ScrewGame/Config/ss_<level>.screws.
//
// A figure of mirrored panels is taken apart with its real bodies. Along that order its screws get their colours, so
// the order wins; it is then played again at other speeds, and by careless players, whose luck tells how hard the level
// is.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>

#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/draw/texture.h"
#include "engine/files/files.h"
#include "engine/physics/triangulate.h"
#include "modes/screw/rules/rules.h"
#include "tests/built_content.h"

using namespace engine;

namespace {

constexpr float kHalfWidth = 5.6f, kLow = -9.7f, kTop = 5, kBetweenPanels = 0.25f, kBetweenHeads = 0.95f;
constexpr float kNear = 0.3f;  // heads that lie over each other
constexpr ColorType kColors[] = {ColorType::Red,    ColorType::Blue, ColorType::Yellow, ColorType::Green,
                                 ColorType::Purple, ColorType::Pink, ColorType::Orange, ColorType::Grey};
constexpr ColorType kTints[] = {ColorType::Cyan,   ColorType::Pink,  ColorType::Blue,
                                ColorType::Orange, ColorType::Green, ColorType::Purple};
const char* const kColorNames[] = {"Green", "Cyan", "Yellow", "Blue",   "Lilac",
                                   "Red",   "Pink", "Purple", "Orange", "Grey"};
const char* const kShapeNames[] = {"Phillips", "Star", "Diamond", "Triangle"};

// Where the forms have their holes. All are the same to both sides.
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
  int32_t screws = 9, layers = 2, colors = 3, load = 1;  // load: so many may lie aside on the way
  float aim = 1;                                         // of careless players win
  std::vector<ScrewShape> shapes = {};
  std::vector<ScrewBlocker> blockers = {};
};
// From which level on they may come; the tables tell the same to the windows that present them.
constexpr std::pair<int32_t, ScrewBlocker> kFirst[] = {
    {25, ScrewBlocker::ConnectBlocker}, {31, ScrewBlocker::IceBlocker},  {37, ScrewBlocker::LockBlocker},
    {43, ScrewBlocker::ShutterBlocker}, {50, ScrewBlocker::BombBlocker}, {56, ScrewBlocker::TieBlocker}};
Recipe RecipeOf(int32_t level) {
  const bool hard = level > 8 && level % 10 == 9, easy = level > 10 && (level % 10 == 0 || level % 10 == 1);
  Recipe r;
  r.screws = std::min(9 + 3 * (level / 3), 39) + (hard ? 9 : easy ? -6 : 0);
  r.layers = std::min(2 + level / 6, 5);
  r.colors = std::clamp(2 + level / 4, 3, 7);
  r.load = level < 4 ? 1 : hard ? 4 : level < 10 ? 2 : 3;
  r.aim = hard ? 0.35f : std::max(0.6f, 1 - 0.008f * float(level));
  if (level >= 8) r.shapes.push_back(ScrewShape::Star);
  if (level >= 13) r.shapes.push_back(ScrewShape::Triangle);
  if (level >= 18) r.shapes.push_back(ScrewShape::Diamond);
  // A new one comes alone, then in every third level, later two kinds together.
  for (auto& [first, kind] : kFirst) {
    if (level == first) r.blockers = {kind}, r.screws = 24;
    if (level > first && (level + int32_t(kind)) % 3 == 0) r.blockers.push_back(kind);
  }
  if (r.blockers.size() > 2) r.blockers.resize(2);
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

// Panels in mirrored pairs, and some on the axis.
bool Draw(ScrewPlan& plan, const Recipe& recipe, Random& chance) {
  plan = {};
  plan.layers = recipe.layers;
  std::vector<Outline> outlines;
  const int32_t share = (recipe.screws + recipe.layers - 1) / recipe.layers;
  for (int32_t layer = 0; layer < recipe.layers; ++layer) {
    size_t most = std::min(size_t(recipe.screws), plan.screws.size() + size_t(share));
    if (layer + 1 == recipe.layers) most = size_t(recipe.screws);
    for (int tries = 0; tries < 700 && plan.screws.size() < most; ++tries) {
      const int32_t form = chance.Range(1, kPanelForms + 1);
      const bool pair = chance.Range(0, 3) > 0;
      const auto& holes = kHoles[form - 1];
      if (plan.screws.size() + holes.size() * (pair ? 2 : 1) > size_t(recipe.screws)) continue;
      const float turn = pair ? float(chance.Range(0, 8) * 45) : float(chance.Range(0, 2) * 180);
      const Vec2 at{pair ? chance.Range(1.2f, kHalfWidth - 0.8f) : 0,
                    std::round(chance.Range(kLow + 1, kTop - 1) * 4) / 4};
      ScrewPlan more;
      std::vector<Outline> added;
      bool fits = true;
      for (float side : {1.f, -1.f}) {
        if (side < 0 && !pair) break;
        ScrewPlanPanel panel{layer,  form,       kTints[size_t(layer) % std::size(kTints)], {at.x * side, at.y},
                             {1, 1}, turn * side};
        Outline outline;
        for (Vec2 point : FormOutline(form)) {
          outline.push_back(panel.at + Turned(point, panel.turn));
          fits &= std::abs(outline.back().x) < kHalfWidth && outline.back().y > kLow && outline.back().y < kTop;
        }
        for (size_t i = 0; fits && i < plan.panels.size(); ++i)
          fits = plan.panels[i].layer != layer || Apart(outline, outlines[i]);
        for (auto& other : added) fits = fits && Apart(outline, other);
        for (Vec2 hole : holes) {
          const Vec2 place = panel.at + Turned(hole, panel.turn);
          for (auto& screw : plan.screws) {
            const float distance = (screw.at - place).Length();
            fits &= distance >= kBetweenHeads || distance < kNear;
          }
          panel.holes.push_back(place);
          more.screws.push_back({0, layer, place});
        }
        if (!fits) break;
        more.panels.push_back(panel);
        added.push_back(outline);
      }
      if (!fits) continue;
      for (auto& screw : more.screws) plan.screws.push_back(screw), plan.screws.back().id = int32_t(plan.screws.size());
      plan.panels.insert(plan.panels.end(), more.panels.begin(), more.panels.end());
      outlines.insert(outlines.end(), added.begin(), added.end());
    }
  }
  return int32_t(plan.screws.size()) == recipe.screws;
}

// A board without pictures.
struct Game {
  std::shared_ptr<const ScrewPlan> plan;
  Ref<Node> board = Node::Make("Board");
  Own<ScrewBodies> bodies;
  Own<ScrewRules> rules;
  size_t fullest = 0;
  explicit Game(const ScrewPlan& level)
      : plan(std::make_shared<ScrewPlan>(level)),
        bodies(New<ScrewBodies>(plan, board)),
        rules(New<ScrewRules>(plan, bodies)) {
    bodies->StepBy(0.4f);
  }
  ~Game() {
    DestroyNow(board);
    rules = nullptr;
    bodies = nullptr;
    Bury();
  }
  void Take(int32_t screw) {
    auto moves = rules->Take(screw);
    fullest = std::max(fullest, size_t(rules->InArea()));
    for (size_t i = 0; i < moves.size(); ++i) {
      auto next = rules->Landed(moves[i].screw);
      moves.insert(moves.end(), next.begin(), next.end());
      if (i + 1 < moves.size() || !rules->StartRow()) continue;
      rules->SendBoxes();
      next = rules->RowMoved();
      moves.insert(moves.end(), next.begin(), next.end());
    }
  }
  bool Ended() const { return rules->State() != ScrewGameState::InProgress; }
};

// The order in which a player without a plan takes it apart.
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

// Boxes of three along the order; some screws come up to two boxes early and have to wait.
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
    if (aside < recipe.load && chance.Part() < 0.45)
      if (size_t later = now + size_t(chance.Range(1, 3)); later < count && left[later] > 0) box = later;
    --left[box];
    aside += box != now;
    plan.screws[size_t(screw)].color = plan.boxes[box].color;
    plan.screws[size_t(screw)].shape = plan.boxes[box].shapes[0];
    while (now < count && left[now] == 0)
      if (++now < count) aside -= 3 - left[now];
  }
}
// What holds screws never holds up the order: keys and ties come out before what they hold, bombs last longer.
void Hold(ScrewPlan& plan, const std::vector<int32_t>& order, const Recipe& recipe, Random& chance) {
  std::vector<bool> held(plan.screws.size());
  const auto count = int32_t(order.size());
  for (auto kind : recipe.blockers)
    for (int32_t wanted = 2, tries = 0; wanted > 0 && tries < 40; ++tries) {
      const int32_t place = chance.Range(5, count - 1), screw = order[size_t(place)];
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
        if (other == before) continue;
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
bool Proves(const ScrewPlan& plan, const std::vector<int32_t>& order, size_t& fullest) {
  for (float pause : {0.25f, 0.6f, 2.f}) {
    Game game(plan);
    for (int32_t screw : order) {
      for (int waits = 0; game.bodies->Covered(screw) && waits < 16; ++waits) game.bodies->StepBy(0.25f);
      game.Take(screw);
      game.bodies->StepBy(pause);
    }
    if (game.rules->State() != ScrewGameState::Win) return false;
    fullest = std::max(fullest, game.fullest);
  }
  return true;
}
// Takes what fits, else anything.
bool Careless(const ScrewPlan& plan, Random& chance) {
  Game game(plan);
  for (int waits = 0; !game.Ended() && waits < 40;) {
    std::vector<int32_t> free, fits;
    for (int32_t i = 0; i < int32_t(plan.screws.size()); ++i)
      if (game.rules->MayTake(i)) (game.rules->Fits(i) ? fits : free).push_back(i);
    auto& from = fits.empty() ? free : fits;
    if (from.empty())
      ++waits;
    else
      game.Take(from[size_t(chance.Range(0, int32_t(from.size())))]);
    game.bodies->StepBy(0.5f);
  }
  return game.rules->State() == ScrewGameState::Win;
}

std::string Number(float value) {
  std::string text = Format("{0:0.##}", value);
  return text == "-0" ? "0" : text;
}
std::string Place(Vec2 at) { return "{\"X\": " + Number(at.x) + ", \"Y\": " + Number(at.y) + ", \"Z\": 0}"; }
std::string HoldersOf(const ScrewPlan& plan, int32_t screw) {
  std::vector<std::string> kinds, entries;
  for (auto& blocker : plan.blockers) {
    if (blocker.screw != screw) continue;
    std::vector<std::string> ids;
    for (int32_t other : blocker.others) ids.push_back(std::to_string(plan.screws[size_t(other)].id));
    const std::string list = "[" + Join(ids, ", ") + "]";
    const auto [kind, entry] = [&]() -> std::pair<const char*, std::string> {
      switch (blocker.kind) {
        case ScrewBlocker::ConnectBlocker:
          return {"ConnectBlocker", "{\"connect_jam_ids\": " + list + "}"};
        case ScrewBlocker::ShutterBlocker:
          return {"ShutterBlocker", blocker.count ? "{}" : "{\"is_open\": true}"};
        case ScrewBlocker::BombBlocker:
          return {"BombBlocker", "{\"stage_count\": " + std::to_string(blocker.count) + "}"};
        case ScrewBlocker::LockBlocker:
          return {"LockBlocker", "{\"key_id\": " + ids[0] + "}"};
        case ScrewBlocker::TieBlocker:
          return {"TieBlocker", "{\"tie_jam_ids\": " + list + "}"};
        default:
          return {"IceBlocker", "{}"};
      }
    }();
    kinds.push_back(std::string("\"") + kind + "\"");
    entries.push_back(entry);
  }
  if (kinds.empty()) return "";
  return ",\n       \"screw_blockers_type\": [" + Join(kinds, ", ") + "], \"screw_blockers\": [" + Join(entries, ", ") +
         "]";
}
std::string Write(const ScrewPlan& plan, int32_t level) {
  auto list = [](std::vector<std::string> parts, const char* between) { return Join(parts, between); };
  std::vector<std::string> boxes, layers;
  for (auto& box : plan.boxes) {
    std::vector<std::string> shapes;
    for (auto shape : box.shapes) shapes.push_back(std::string("\"") + kShapeNames[size_t(shape)] + "\"");
    boxes.push_back(std::string("    {\"color_type\": \"") + kColorNames[size_t(box.color)] + "\", \"slot_count\": " +
                    std::to_string(shapes.size()) + ", \"shapes\": [" + list(shapes, ", ") + "]}");
  }
  for (int32_t layer = 0; layer < plan.layers; ++layer) {
    std::vector<std::string> panels, screws;
    for (auto& panel : plan.panels) {
      if (panel.layer != layer) continue;
      std::vector<std::string> holes;
      for (Vec2 hole : panel.holes)
        holes.push_back("{\"hole_id\": " + std::to_string(holes.size() + 1) + ", \"position\": " + Place(hole) + "}");
      panels.push_back(
          "      {\"panel_id\": " + std::to_string(panels.size() + 1) + ", \"panel_color\": \"" +
          kColorNames[size_t(panel.color)] + "\", \"body_res\": " + std::to_string(panel.form) +
          ", \"position\": " + Place(panel.at) + ", \"rotate_z\": " + Number(panel.turn) +
          ",\n       \"scale\": {\"X\": 1, \"Y\": 1}, \"body_scale\": {\"X\": 1, \"Y\": 1}, \"shadow_pos\": " +
          Place({}) + ",\n       \"holes\": [" + list(holes, ", ") + "]}");
    }
    for (size_t i = 0; i < plan.screws.size(); ++i)
      if (auto& screw = plan.screws[i]; screw.layer == layer)
        screws.push_back("      {\"screw_id\": " + std::to_string(screw.id) + ", \"screw_color\": \"" +
                         kColorNames[size_t(screw.color)] + "\", \"screw_shape\": \"" +
                         kShapeNames[size_t(screw.shape)] + "\", \"radius\": 0.42, \"position\": " + Place(screw.at) +
                         HoldersOf(plan, int32_t(i)) + "}");
    layers.push_back("    {\"panel_bodys\": [\n" + list(panels, ",\n") + "],\n     \"screws\": [\n" +
                     list(screws, ",\n") + "]}");
  }
  return "{\n  \"level_id\": " + std::to_string(level) + ",\n  \"tasks\": [\n" + list(boxes, ",\n") +
         "\n  ],\n  \"layers\": [\n" + list(layers, ",\n") + "\n  ]\n}\n";
}

bool Make(const std::string& folder, int32_t level) {
  constexpr int kBoards = 10, kGames = 8;
  const Recipe recipe = RecipeOf(level);
  Random chance(uint64_t(level) * 977);
  ScrewPlan best;
  float off = 9, ease = 0;
  size_t full = 0;
  for (int made = 0, tries = 0; made < kBoards && tries < 200 && off > 0.1f; ++tries) {
    ScrewPlan plan;
    for (int draws = 0; draws < 200 && !Draw(plan, recipe, chance); ++draws) {
    }
    if (int32_t(plan.screws.size()) != recipe.screws) continue;
    const auto order = TakeApart(plan, chance);
    if (order.size() != plan.screws.size()) continue;
    Colour(plan, order, recipe, chance);
    Hold(plan, order, recipe, chance);
    size_t fullest = 0;
    if (!Proves(plan, order, fullest)) continue;
    ++made;
    int won = 0;
    for (int i = 0; i < kGames; ++i) won += Careless(plan, chance);
    const float share = float(won) / kGames;
    if (std::abs(share - recipe.aim) >= off) continue;
    off = std::abs(share - recipe.aim);
    best = plan, ease = share, full = fullest;
  }
  if (best.screws.empty()) return std::printf("level %d: nothing stands the proof\n", level), false;
  std::printf("%d: %zu screws on %zu panels, careless players win %.0f %%, fullest area %zu\n", level,
              best.screws.size(), best.panels.size(), ease * 100, full);
  std::fflush(stdout);
  return ReplaceFile(Format("{0}/ScrewGame/Config/ss_{1}.screws", folder, level), Write(best, level)) ==
         FileResult::Done;
}

}  // namespace

int main(int count, char** words) {
  int32_t first = 0, last = 0;
  if (count != 4 || !ParseNumber(words[2], first) || !ParseNumber(words[3], last))
    return std::puts("screw_levels CONTENT FIRST LAST: makes these levels anew"), 2;
  UseBuiltContent();
  bool good = true;
  for (int32_t level = first; level <= last; ++level) good &= Make(words[1], level);
  std::fflush(stdout);
  std::_Exit(good ? 0 : 1);
}
