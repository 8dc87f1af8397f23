#include "ui/fly/fly_effect_manager.h"

#include "engine/scene/template.h"

using namespace engine;

namespace {
constexpr float kBetween = 0.15f, kHitTime = 0.5f;
}

float FlyEffectManager::Fly(const Flight& flight, Callback<void()> callback) {
  if (!flight.from || !flight.to) return callback(), 0;
  Vec2 control = getControlType(ControlType::Left, flight.from->WorldPosition().xy(), flight.to->WorldPosition().xy());
  return Fly(flight, control, std::move(callback));
}
float FlyEffectManager::Fly(const Flight& flight, Vec2 control, Callback<void()> callback) {
  if (!flight.from || !flight.to || !flight.object || flight.count < 1) return callback(), 0;
  Vec2 from = flight.from->WorldPosition().xy();
  for (int32_t i = 0; i < flight.count; ++i) {
    auto object = flight.copies ? Copy(flight.object, flight.parent) : flight.object;
    object->SetWorldPosition(Vec3(from, object->WorldPosition().z));
    object->SetActive(true);
    object->SetScale(flight.scaleFrom);
    ScaleTo(object, flight.scaleTo, flight.duration);
    auto end = i == flight.count - 1 ? callback : Callback<void()>();
    FlyUnit{from, control, flight.to->WorldPosition().xy(), flight.to, flight.duration + kBetween * float(i)}.Start(
        object, {this, [this, flight, object, end] { Land(flight, object, end); }});
  }
  return flight.duration + kBetween * float(flight.count);
}
void FlyEffectManager::Land(const Flight& flight, Ref<Node> object, Callback<void()> callback) {
  if (flight.destroys) Destroy(object);
  if (!flight.hit) return callback();
  auto hit = Copy(flight.hit, flight.parent);
  if (flight.to) hit->SetWorldPosition(flight.to->WorldPosition());
  hit->SetActive(true);
  ScaleTo(hit, 1.f, kHitTime).OnKill({this, [hit, callback, gone = flight.destroys] {
                                        if (gone) Destroy(hit);
                                        callback();
                                      }});
}
