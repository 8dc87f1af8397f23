#include "ui/fly/transform_fly.h"

#include <algorithm>

#include "engine/scene/template.h"

using namespace engine;

Vec2 FlyUnit::bezier(float t, Vec2 from, Vec2 control, Vec2 to) {
  t = std::clamp(t, 0.f, 1.f);
  return Lerp(Lerp(from, control, t), Lerp(control, to, t), t);
}
Tween FlyUnit::Start(Ref<Node> object, Callback<void()> landed) const {
  return Count(0, 1, seconds,
               {object.get(),
                [object, unit = *this](float t) mutable {
                  if (unit.to) unit.place = unit.to->WorldPosition().xy();  // where it was last, should it go away
                  const Vec2 at = bezier(t, unit.from, unit.control, unit.place);
                  object->SetWorldPosition(Vec3(at, object->WorldPosition().z));
                }})
      .SetEase(Ease::Linear)
      .SetTarget(object)
      .OnKill(std::move(landed));
}

float TransformFly::FlyToTargetPos(Vec2 from, Vec2 to, Ref<Node> flyPrefab, Ref<Node> parent, const FlyData& data) {
  constexpr float kBetween = 0.1f;
  const Vec2 control = FlyEffectManager::getControlType(data.controlType, from, to);
  for (int32_t i = 0; i < data.objCount; ++i) {
    auto object = Copy(flyPrefab, parent);
    object->SetWorldPosition(Vec3(from));
    object->SetActive(true);
    const float seconds = data.duration + kBetween * float(i);
    if (data.scaleAnimate) ScaleTo(object, data.scaleTo, seconds);
    FlyUnit{.from = from, .control = control, .place = to, .seconds = seconds}.Start(
        object, {object.get(), [object] { Destroy(object); }});
  }
  return data.duration + kBetween * float(data.objCount);
}
