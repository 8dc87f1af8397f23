#include "decoration/map/map_parts.h"

#include "engine/scene/template.h"
#include "ui/ui_root.h"

using namespace engine;

GAME_COMPONENT(AnimationComponentBase);
GAME_COMPONENT(DecorationBuildingPointComponent);
GAME_COMPONENT(RewardPointComponent);
GAME_COMPONENT(Sea);
GAME_COMPONENT(DecorationAreaDarkComponent);
GAME_COMPONENT(LongPressComponent);

void RewardPointComponent::Init() { Instantiate("UI/UIVisit/UIVisitRewardPoint", UIRoot::Instance().mWorldUIRoot); }

void Sea::OnFrame(float delta) {
  if (!*Material) return;
  _dt += delta;
  (*Material)->Set("_Dt", _dt);
}
Bounds Sea::WorldBounds() const { return {node()->WorldPosition(), Vec3(*size / 2)}; }
void Sea::Paint(Painter& painter) {
  if (!*Material) return;
  const Vec3 low = WorldBounds().Min(), high = WorldBounds().Max();
  painter.Quad({.material = (*Material).get()},
               {{.at = low}, {.at = {low.x, high.y, low.z}}, {.at = high}, {.at = {high.x, low.y, low.z}}});
}
