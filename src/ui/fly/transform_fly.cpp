#include "ui/fly/transform_fly.h"

#include <algorithm>

#include "engine/data/random.h"
#include "engine/scene/template.h"
#include "ui/fly/fly_effect_manager.h"

using namespace engine;

Vec2 FlyUnit::bezier(float t, Vec2 from, Vec2 control, Vec2 to) {
  t = std::clamp(t, 0.f, 1.f);
  return Lerp(Lerp(from, control, t), Lerp(control, to, t), t);
}
Tween FlyUnit::Start(Ref<Node> object, Callback<void()> landed) const {
  return Count(0, 1, seconds,
               {object.get(),
                [object, unit = *this](float t) mutable {
                  if (unit.to) unit.place = unit.to->WorldPosition().xy();  // remembered in case the target disappears
                  const Vec2 at = bezier(t, unit.from, unit.control, unit.place);
                  object->SetWorldPosition(Vec3(at, object->WorldPosition().z));
                }})
      .SetEase(Ease::Linear)
      .SetDelay(delay)
      .SetTarget(object)
      .OnKill(std::move(landed));
}

namespace {
constexpr float kBetween = 0.1f, kBow = 100;

void Send(const FlyUnit& unit, Ref<Node> object, Ref<Node> effect, const TransformFly::FlyData& data, int32_t index,
          const TransformFly::Landed& callback, float delayCallback) {
  object->SetWorldPosition(Vec3(unit.from));
  object->SetActive(true);
  if (effect) Copy(effect, object)->SetPosition({});
  if (data.scaleAnimate) ScaleTo(object, data.scaleTo, unit.seconds);
  unit.Start(object, {&FlyEffectManager::Instance(), [=] {
                        Destroy(object);
                        TransformFly::DelayCall(delayCallback, callback, index);
                      }});
}
float SendCopies(FlyUnit unit, Ref<Node> object, Ref<Node> effect, Ref<Node> parent, const TransformFly::FlyData& data,
                 const TransformFly::Landed& callback, float delayCallback) {
  unit.control = TransformFly::getControlType(unit.from, unit.place, data.controlType);
  for (int32_t i = 0; i < data.objCount; ++i) {
    unit.seconds = data.duration + kBetween * float(i);
    Send(unit, Copy(object, parent), effect, data, i, callback, delayCallback);
  }
  return data.duration + kBetween * float(data.objCount);
}
}  // namespace

float TransformFly::FlyToTargetPos(Vec2 from, Vec2 to, Node flyPrefab, Node attachEffect, Node parent,
                                   const FlyData& data, Landed callback, float delayCallback) {
  return SendCopies({.from = from, .place = to}, flyPrefab, attachEffect, parent, data, callback, delayCallback);
}
float TransformFly::FlyToTargetTransform(Vec2 from, Node to, Node flyPrefab, Node attachEffect, Node parent,
                                         const FlyData& data, Landed callback, float delayCallback) {
  return SendCopies({.from = from, .place = to->WorldPosition().xy(), .to = to}, flyPrefab, attachEffect, parent, data,
                    callback, delayCallback);
}
float TransformFly::FlyToTargetTransform(Node from, Node to, Node flyPrefab, Node attachEffect, Node parent,
                                         const FlyData& data, Landed callback) {
  return FlyToTargetTransform(from->WorldPosition().xy(), to, flyPrefab, attachEffect, parent, data, callback);
}
float TransformFly::FlyToTargetPosByOne(Vec2 from, Vec2 to, Node flyPrefab, Node attachEffect, const FlyData& data,
                                        Landed callback, float delayCallback) {
  const Vec2 control = getControlType(from, to, data.controlType);
  Send({.from = from, .control = control, .place = to, .seconds = data.duration}, flyPrefab, attachEffect, data, 0,
       callback, delayCallback);
  return data.duration;
}

Vec2 TransformFly::getControlType(Vec2 source, Vec2 target, ControlType side) {
  const Vec2 way = target - source, middle = source + way * 0.5f, aside{way.y, -way.x};
  if (side == ControlType::Custom) {
    const float x = Chance().Range(way.x / 2, way.x);
    return {source.x + x, source.y - Chance().Range(way.y / 3, way.y / 2)};
  }
  const Vec2 toSide = aside - middle;
  const float distance = toSide.Length();
  if (distance == 0 || (side == ControlType::Left && distance <= kBow)) return aside;
  return middle + toSide * ((side == ControlType::Left ? kBow : -kBow) / distance);
}
void TransformFly::DelayCall(float delay, Landed action, int32_t param1) {
  if (delay < 0) return action(param1);
  CallLater(delay, {&FlyEffectManager::Instance(), [=] { action(param1); }});
}
