#include "modes/screw/board/panel.h"

#include "engine/data/text.h"
#include "engine/scene/layers.h"
#include "modes/screw/rules/bodies.h"

using namespace engine;

GAME_COMPONENT(ScrewPanel);

namespace {
constexpr Vec3 kThick{0, -0.1f, 0}, kShadowAt{0.05f, -0.26f, 0};
constexpr float kShine = 0.16f, kStrong = 0.3f;
}  // namespace

void ScrewPanel::Build(const ScrewPlanPanel& panel) {
  const int32_t first = panel.layer * ScrewOrder::kLayer;
  const std::string picture = Format("ScrewPanelAtlas/ScrewPanelTemplate_{0}", panel.form);
  auto show = [&](const char* name, const std::string& sprite, int32_t order, Color color) {
    auto shown = Show(node(), name, sprite, first + order);
    shown->mask = MaskUse::Outside;
    shown->color = color;
    return shown;
  };
  shadow_ = show("Shadow", picture, ScrewOrder::kShadow, Color::Hex(0x290F29, 0.22f));
  edge_ = show("Edge", Format("ScrewPanelAtlas/ScrewPanelEdge_{0}", panel.form), ScrewOrder::kEdge,
               ShadeOf(panel.color, "shade"));
  // Panels that lie on each other reflect the light differently, so that the player can tell them apart.
  const float shine = panel.layer % 2 ? 0 : kShine;
  const Color body = Lerp(ShadeOf(panel.color, "light"), ShadeOf(panel.color, "base"), kStrong);
  face_ = show("Face", picture, ScrewOrder::kPanel, Lerp(body, Color::Hex(0xFFFFFF), shine));
  for (Vec2 hole : panel.holes) {
    auto rim = Show(node(), "Hole", "ScrewAtlas/hole-rim", first + ScrewOrder::kRim);
    rim->color = ShadeOf(panel.color, "light");
    rim->node()->SetWorldPosition(Vec3(hole));
    rim->node()->SetScale({1 / panel.scale.x, 1 / panel.scale.y, 1});  // a hole keeps its size in a scaled panel
    auto mask = rim->node()->Add<SpriteMask>();
    mask->sprite = LoadShownSprite("ScrewAtlas/hole");
    mask->units = kScrewUnits;
    mask->from = first;
    mask->to = first + ScrewOrder::kPanel;
  }
  OnFrame(0);
}
void ScrewPanel::Break(Vec2 at) {
  const int32_t order = face_->order - ScrewOrder::kPanel + ScrewOrder::kRim;
  auto inside = node()->Add<SpriteMask>();
  inside->sprite = *face_->sprite;
  inside->units = kScrewUnits;
  inside->from = inside->to = order;
  auto cracks = Show(node(), "Cracks", "ScrewAtlas/cracks", order);
  cracks->mask = MaskUse::Inside;
  cracks->node()->SetWorldPosition(Vec3(at));
}
void ScrewPanel::OnFrame(float) {
  const float turn = node()->Angles().z;
  if (turn == turn_) return;
  turn_ = turn;
  const Quat back = node()->WorldRotation().Inverse();
  edge_->node()->SetPosition(back * kThick);
  shadow_->node()->SetPosition(back * kShadowAt);
}
