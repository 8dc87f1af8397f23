#include "modes/screw/rules/level.h"

#include <level_data_generated.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "engine/data/text.h"

using namespace engine;
namespace file = ScrewGame::Config;

namespace {

constexpr int32_t kMostLayers = 10, kMostSlots = 7;
constexpr size_t kMostTies = 3;  // as many as there are pictures
constexpr float kWidest = 100;   // positions that are further out must be errors

template <class List, class F>
void Each(const List* list, F f) {
  if (list)
    for (auto item : *list) f(item);
}
struct Reader {
  ScrewPlan& plan;
  std::string fault = {};
  std::map<int32_t, int32_t> screws = {};  // index by id
  std::map<std::pair<ColorType, ScrewShape>, int32_t> missing = {};

  void Refuse(std::string why) {
    if (fault.empty()) fault = std::move(why);
  }
  template <class Place>
  Vec2 At(const Place* place, const char* of) {
    if (!place) return Refuse(Format("a {0} without a place", of)), Vec2();
    Vec2 at{place->X(), place->Y()};
    if (!(std::abs(at.x) < kWidest && std::abs(at.y) < kWidest)) Refuse(Format("a {0} far outside", of));
    return at;
  }
  template <class E>
  E Known(auto value, E last) {
    if (int32_t(value) < 0 || int32_t(value) > int32_t(last)) Refuse("an unknown colour or shape");
    return E(value);
  }

  void ReadPanel(const file::PanelBody& body, int32_t layer) {
    auto& panel = plan.panels.emplace_back();
    panel.layer = layer;
    panel.form = body.body_res();
    panel.color = Known(body.panel_color(), ColorType::Grey);
    panel.at = At(body.position(), "panel");
    // The picture is turned first, then stretched with its panel.
    Vec2 stretch = At(body.scale(), "panel's scale");
    const float turned = std::remainder(body.body_rotate_z(), 180.f);
    if (std::abs(turned) == 90)
      std::swap(stretch.x, stretch.y);
    else if (turned != 0 && stretch.x != stretch.y)
      Refuse("a stretched panel with a slanted picture");
    panel.scale = stretch * At(body.body_scale(), "panel's scale");
    panel.turn = std::remainder(body.rotate_z() + body.body_rotate_z(), 360.f);
    if (panel.scale.x <= 0 || panel.scale.y <= 0 || std::isnan(panel.turn))
      Refuse("a panel with an invalid scale or angle");
    Each(body.holes(), [&](auto* hole) { panel.holes.push_back(At(hole->position(), "hole")); });
  }
  void ReadScrew(const file::Screw& data, int32_t layer) {
    const auto at = int32_t(plan.screws.size());
    if (!screws.emplace(data.screw_id(), at).second) Refuse(Format("two screws have the id {0}", data.screw_id()));
    plan.screws.push_back({data.screw_id(), layer, At(data.position(), "screw"),
                           Known(data.screw_color(), ColorType::Grey),
                           Known(data.screw_shape(), ScrewShape::Triangle)});
    ++missing[{plan.screws.back().color, plan.screws.back().shape}];
  }
  // Call it when all screws have been read.
  void ReadBlockers(const file::Screw& data, int32_t screw) {
    std::set<ScrewBlocker> kinds;
    auto* entries = data.screw_blockers();
    for (uint32_t i = 0; entries && i < entries->size(); ++i) {
      ScrewPlanBlocker blocker{ScrewBlocker(data.screw_blockers_type()->Get(i)), screw};
      auto other = [&](int32_t id) {
        auto known = screws.find(id);
        if (known == screws.end() || known->second == screw)
          return Refuse(Format("screw {0} is held by {1}", data.screw_id(), id));
        blocker.others.push_back(known->second);
      };
      switch (blocker.kind) {
        case ScrewBlocker::ConnectBlocker:
          Each(entries->GetAs<file::ConnectBlocker>(i)->connect_jam_ids(), other);
          break;
        case ScrewBlocker::ShutterBlocker:
          blocker.count = !entries->GetAs<file::ShutterBlocker>(i)->is_open();
          break;
        case ScrewBlocker::BombBlocker:
          blocker.count = entries->GetAs<file::BombBlocker>(i)->stage_count();
          if (blocker.count < 1) Refuse("a bomb without a countdown");
          break;
        case ScrewBlocker::LockBlocker:
          other(entries->GetAs<file::LockBlocker>(i)->key_id());
          break;
        case ScrewBlocker::TieBlocker:
          Each(entries->GetAs<file::TieBlocker>(i)->tie_jam_ids(), other);
          if (blocker.others.size() > kMostTies) Refuse(Format("screw {0} has too many ties", data.screw_id()));
          break;
        case ScrewBlocker::IceBlocker:
          break;
        default:
          continue;  // from a later version
      }
      if (!kinds.insert(blocker.kind).second) Refuse(Format("screw {0} is held twice", data.screw_id()));
      plan.blockers.push_back(std::move(blocker));
    }
  }
  void ReadBox(const file::SlotModuleData& data) {
    auto& box = plan.boxes.emplace_back();
    box.color = Known(data.color_type(), ColorType::Grey);
    Each(data.shapes(), [&](auto shape) { box.shapes.push_back(Known(shape, ScrewShape::Triangle)); });
    if (box.shapes.empty() || int32_t(box.shapes.size()) != data.slot_count() || data.slot_count() > kMostSlots)
      Refuse("a box with a wrong number of slots");
    for (auto shape : box.shapes) --missing[{box.color, shape}];
  }

  // Refuses locks and ties that wait for each other.
  void CheckRings() {
    std::vector<int32_t> waits(plan.screws.size());
    for (auto& blocker : plan.blockers)
      if (blocker.kind == ScrewBlocker::LockBlocker || blocker.kind == ScrewBlocker::TieBlocker)
        ++waits[size_t(blocker.screw)];
    std::vector<int32_t> free;
    for (size_t i = 0; i < waits.size(); ++i)
      if (!waits[i]) free.push_back(int32_t(i));
    std::set<int32_t> freed(free.begin(), free.end());
    for (bool more = true; more;) {
      more = false;
      for (auto& blocker : plan.blockers) {
        if (freed.contains(blocker.screw)) continue;
        bool open = std::all_of(plan.blockers.begin(), plan.blockers.end(), [&](auto& b) {
          return b.screw != blocker.screw || b.kind == ScrewBlocker::ConnectBlocker ||
                 std::all_of(b.others.begin(), b.others.end(), [&](int32_t o) { return freed.contains(o); });
        });
        if (open) more = freed.insert(blocker.screw).second;
      }
    }
    if (freed.size() != plan.screws.size()) Refuse("locks or ties hold each other");
  }
  void CheckRopes() {
    for (auto& blocker : plan.blockers) {
      if (blocker.kind != ScrewBlocker::ConnectBlocker) continue;
      if (blocker.others.empty()) Refuse("a rope has one end only");
      for (int32_t other : blocker.others)
        if (std::none_of(plan.blockers.begin(), plan.blockers.end(), [&](auto& b) {
              return b.kind == blocker.kind && b.screw == other &&
                     std::count(b.others.begin(), b.others.end(), blocker.screw);
            }))
          Refuse("a rope has one end only");
    }
  }
};

}  // namespace

std::string ReadScrewPlan(std::string_view bytes, ScrewPlan& plan) {
  flatbuffers::Verifier verifier(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
  if (!file::VerifyLevelDataBuffer(verifier)) return "damaged";
  auto& level = *file::GetLevelData(bytes.data());
  plan = {};
  Reader reader{plan};
  if (level.guide_key() && level.guide_key()->size()) {
    plan.guide = level.guide_key()->str();
    plan.guideAt = reader.At(level.guide_pos(), "guide text");
  }
  std::vector<const file::Screw*> screws;
  Each(level.layers(), [&](auto* layer) {
    Each(layer->panel_bodys(), [&](auto* panel) { reader.ReadPanel(*panel, plan.layers); });
    Each(layer->screws(), [&](auto* screw) {
      reader.ReadScrew(*screw, plan.layers);
      screws.push_back(screw);
    });
    ++plan.layers;
  });
  if (plan.layers > kMostLayers) reader.Refuse("too many layers");
  for (size_t i = 0; i < screws.size(); ++i) reader.ReadBlockers(*screws[i], int32_t(i));
  Each(level.tasks(), [&](auto* box) { reader.ReadBox(*box); });
  for (auto& [kind, count] : reader.missing)
    if (count < 0) reader.Refuse("the boxes need more screws than there are");
  if (plan.screws.empty()) reader.Refuse("no screws");
  reader.CheckRopes();
  reader.CheckRings();
  return reader.fault;
}
