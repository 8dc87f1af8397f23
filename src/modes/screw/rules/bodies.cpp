#include "modes/screw/rules/bodies.h"

#include <cmath>

#include "engine/data/text.h"
#include "engine/draw/texture.h"
#include "engine/physics/triangulate.h"
#include "engine/scene/layers.h"

using namespace engine;

namespace {
constexpr float kGravity = -30, kFriction = 0.1f;
// With these values, a panel on its last screw hangs down after 0.7 s and rests after 3 s.
constexpr float kTurnDrag = 4, kHingeFriction = 3;
constexpr float kScrewRadius = 0.42f, kCoverRadius = 0.47f;
constexpr float kLowest = -20;

std::vector<std::vector<Vec2>> OutlinesOf(int32_t form) {
  auto picture = LoadSprite(Format("ScrewPanelAtlas/ScrewPanelTemplate_{0}", form));
  if (!picture) return {};
  auto outlines = picture->outlines;
  for (auto& outline : outlines)
    for (Vec2& point : outline) point *= kScrewUnits;
  return outlines;
}
}  // namespace

ScrewBodies::ScrewBodies(std::shared_ptr<const ScrewPlan> plan, Ref<Node> board)
    : plan_(std::move(plan)), world_(New<World2D>()) {
  world_->SetGravity({0, kGravity});
  world_->SetContinuous(false);
  // Panels only collide with those of their own layer.
  for (int a = kFirstScrewLayer; a <= kLastScrewLayer; ++a)
    for (int b = kFirstScrewLayer; b < a; ++b) world_->SetLayersCollide(a, b, false);
  for (auto& screw : plan_->screws) {
    auto body = Make(board, screw.at, screw.layer, 0);
    body->kind = BodyKind::Static;
    body->radius = kScrewRadius;
    body->node()->SetActive(true);
    screws_.push_back(body->node());
  }
  for (auto& panel : plan_->panels) {
    auto body = Make(board, panel.at, panel.layer, panel.turn);
    body->node()->SetScale(Vec3(panel.scale, 1));
    body->turn_drag = kTurnDrag;
    body->SetOutlines(OutlinesOf(panel.form));
    body->node()->SetActive(true);
    const auto index = int32_t(panels_.size());
    panels_.push_back({body->node(), body});
    body->Met.Add({this, [this, index](Ref<Body2D>) { Struck(index, panels_[size_t(index)].speed); }});
    for (Vec2 hole : panel.holes)
      for (size_t i = 0; i < screws_.size(); ++i)
        if (plan_->screws[i].layer == panel.layer && (plan_->screws[i].at - hole).Length() < kScrewRadius)
          body->TurnAbout(screws_[i]->Get<Body2D>(), kHingeFriction);
  }
}
Ref<Body2D> ScrewBodies::Make(Ref<Node> board, Vec2 at, int32_t layer, float turn) {
  auto node = Node::Make("Body", board);
  node->SetActive(false);
  node->SetPosition(Vec3(at));
  node->SetAngles({0, 0, turn});
  node->SetLayer(kFirstScrewLayer + layer);
  auto body = node->Add<Body2D>();
  body->SetWorld(world_);
  body->friction = kFriction;
  return body;
}

bool ScrewBodies::Covered(int32_t screw) const {
  auto& at = plan_->screws[size_t(screw)];
  uint32_t above = 0;
  for (int layer = kFirstScrewLayer + at.layer + 1; layer <= kLastScrewLayer; ++layer) above |= LayerBit(layer);
  Ref<Body2D> found[1];
  return above && world_->Touching(at.at, kCoverRadius, found, above) > 0;
}
bool ScrewBodies::Moving() const {
  for (auto& panel : panels_)
    if (panel.body && !panel.body->Sleeping()) return true;
  return false;
}
void ScrewBodies::Release(int32_t screw) {
  auto& node = screws_[size_t(screw)];
  if (!node) return;
  node->Get<Body2D>()->SetTrigger(true);  // wakes what leans on it
  DestroyNow(node);
}
void ScrewBodies::Break(int32_t panel) {
  if (!panels_[size_t(panel)].node) return;
  DestroyNow(panels_[size_t(panel)].node);
  Gone(panel);
}
int32_t ScrewBodies::PanelAt(Vec2 at) const {
  for (size_t i = panels_.size(); i-- > 0;)
    if (panels_[i].body && panels_[i].body->Contains(at)) return int32_t(i);
  return -1;
}

void ScrewBodies::Look() {
  for (size_t i = 0; i < panels_.size(); ++i) {
    auto& panel = panels_[i];
    if (!panel.body) continue;
    panel.speed = panel.body->Velocity().Length();
    if (panel.node->WorldPosition().y < kLowest)
      Break(int32_t(i));
    else if (panel.moves != !panel.body->Sleeping() && !(panel.moves = !panel.moves))
      Rested(int32_t(i));
  }
}
void ScrewBodies::StepBy(float seconds) {
  constexpr float kStep = 0.02f;
  for (float done = 0; done < seconds - kStep / 2; done += kStep) world_->StepBy(kStep);
  Look();
}
