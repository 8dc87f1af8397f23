/*
 * Turns a ScrewPlan into JSON text by joining strings: boxes become the tasks, and each layer gets
 * its panels and its screws. HoldersOf adds to a screw what holds it. Blockers in the plan refer
 * to screws by index but the text does so by id, so indexes are translated on the way. Numbers get
 * at most two decimals, so finer positions are lost.
 */
#include "level_file.h"

#include "engine/data/text.h"

using namespace engine;

namespace {
// Indexed by the value of ColorType, so both must keep the same order; kShapeNames depends on
// ScrewShape in the same way.
const char* const kColorNames[] = {"Green", "Cyan", "Yellow", "Blue",   "Lilac",
                                   "Red",   "Pink", "Purple", "Orange", "Grey"};
const char* const kShapeNames[] = {"Phillips", "Star", "Diamond", "Triangle"};

// A small negative value such as -0.001 can round to "-0", which is written as plain 0.
std::string Number(float value) {
  std::string text = Format("{0:0.##}", value);
  return text == "-0" ? "0" : text;
}
std::string Place(Vec2 at) { return "{\"X\": " + Number(at.x) + ", \"Y\": " + Number(at.y) + ", \"Z\": 0}"; }
// `screw` is an index in plan.screws, not an id. `kinds` and `entries` grow together, because the
// two lists in the file belong together position by position.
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
          // Of the count, only whether it is 0 gets into the file: 0 is written as open.
          return {"ShutterBlocker", blocker.count ? "{}" : "{\"is_open\": true}"};
        case ScrewBlocker::BombBlocker:
          return {"BombBlocker", "{\"stage_count\": " + std::to_string(blocker.count) + "}"};
        case ScrewBlocker::LockBlocker:
          // Needs at least one screw in `others`; only the first is written.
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
  // Starts with a comma because it follows the position inside the screw's braces; a screw without
  // blockers gets nothing at all.
  return ",\n       \"screw_blockers_type\": [" + Join(kinds, ", ") + "], \"screw_blockers\": [" + Join(entries, ", ") +
         "]";
}
}  // namespace

std::string WriteLevel(const ScrewPlan& plan, int32_t level) {
  auto list = [](std::vector<std::string> parts, const char* between) { return Join(parts, between); };
  std::vector<std::string> boxes, layers;
  for (auto& box : plan.boxes) {
    std::vector<std::string> shapes;
    for (auto shape : box.shapes) shapes.push_back(std::string("\"") + kShapeNames[size_t(shape)] + "\"");
    boxes.push_back(std::string("    {\"color_type\": \"") + kColorNames[size_t(box.color)] + "\", \"slot_count\": " +
                    std::to_string(shapes.size()) + ", \"shapes\": [" + list(shapes, ", ") + "]}");
  }
  // Panels and screws whose layer is outside 0 to plan.layers - 1 are left out.
  for (int32_t layer = 0; layer < plan.layers; ++layer) {
    std::vector<std::string> panels, screws;
    for (auto& panel : plan.panels) {
      if (panel.layer != layer) continue;
      std::vector<std::string> holes;
      for (Vec2 hole : panel.holes)
        holes.push_back("{\"hole_id\": " + std::to_string(holes.size() + 1) + ", \"position\": " + Place(hole) + "}");
      // Panel numbers start again at 1 in each layer, as hole numbers do in each panel. Screws
      // keep the ids of the plan, because blockers refer to them.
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
  // Brings its own comma, so the text stays valid with or without a guide.
  const std::string guide =
      plan.guide.empty() ? ""
                         : "  \"guide_key\": \"" + plan.guide + "\", \"guide_pos\": " + Place(plan.guideAt) + ",\n";
  return "{\n  \"level_id\": " + std::to_string(level) + ",\n" + guide + "  \"tasks\": [\n" + list(boxes, ",\n") +
         "\n  ],\n  \"layers\": [\n" + list(layers, ",\n") + "\n  ]\n}\n";
}
