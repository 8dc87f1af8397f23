#include "lobby/guide/guide_mask.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/ui/canvas.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/view_helpers.h"

using namespace engine;

GAME_COMPONENT(GuideMask);

namespace {

constexpr float kWide = 1.5f;  // initial size of the hole, relative to its final size
constexpr float kRing = 7;     // width of the ring

// _Silder is the radius of the hole. If _Extend gives the hole a width and height, _Silder is the present length of its
// larger side instead.
[[maybe_unused]] const bool kShader = AddShader("GuideMask", "_Center _Silder _Gradient _Rect _Extend _Ring _Space", R"(
  if (_Silder.x <= 0.0) return picture;
  vec2 from = (world - _Space.xy) / _Space.z - _Center.xy;
  float larger = max(_Extend.x, _Extend.y);
  vec2 hole = larger > 0.0 ? _Extend.xy * (0.5 * _Silder.x / larger) : _Silder.xx;
  float least = min(hole.x, hole.y), away = (length(from / hole) - 1.0) * least;
  if (_Rect.x > 0.5) {
    float corner = min(42.0, least);
    vec2 beyond = abs(from) - hole + corner;
    away = length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - corner;
  }
  vec4 ring = vec4(_Ring.x > 0.0 ? clamp(away / 3.0 + 1.0, 0.0, 1.0) * 0.95 : 0.0);
  return mix(ring, picture, clamp((away - _Ring.x) / max(_Gradient.x, 0.01), 0.0, 1.0));)");

bool Alike(float a, float b) {
  return std::abs(a - b) <
         std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 8 * std::numeric_limits<float>::denorm_min());
}

// Approaches the target smoothly, without overshooting.
float SmoothDamp(float current, float target, float& velocity, float seconds, float delta) {
  const float omega = 2 / std::max(0.0001f, seconds), x = omega * delta;
  const float part = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
  const float change = current - target, pull = (velocity + omega * change) * delta;
  velocity = (velocity - omega * pull) * part;
  const float next = target + (change + pull) * part;
  if ((target > current) != (next > target)) return next;
  velocity = 0;
  return target;
}

}  // namespace

GuideMask::GuideMask() {
  material = std::make_shared<Material>("GuideMask");
  SetCircleVisible(true);
}

void GuideMask::Show() {
  if (!IsShow()) node()->SetActive(true);
}
void GuideMask::Hide() {
  if (IsShow()) node()->SetActive(false);
}
void GuideMask::SetCircleVisible(bool visible) { material->Set("_Ring", visible ? kRing : 0); }
void GuideMask::SetTransparent(bool transparent) {
  if (std::exchange(isTransparent_, transparent) == transparent) return;
  if (transparent)
    originColor_ = std::exchange(color.Value(), Color{1, 1, 1, 0});
  else
    color = originColor_;
}

void GuideMask::MoveTo(Vec2 center) {
  worldCenter_ = center;
  material->Set("_Center", center.x, center.y);
}
void GuideMask::CloseIn(float radius) {
  targetRadius = radius;
  currentRadius = radius * kWide;
  material->Set("_Silder", currentRadius);
}
void GuideMask::Follow(Vec2 center, Vec2 size, bool isRect) {
  const float radius = std::max(size.x, size.y);
  const float wide = targetRadius > 0 ? currentRadius / targetRadius : kWide;
  MoveTo(center);
  targetRadius = radius;
  currentRadius = radius * wide;
  material->Set("_Silder", currentRadius);
  material->Set("_Rect", isRect);
  material->Set("_Extend", size.x, size.y);
}

void GuideMask::ChangeTarget(Ref<Graphic> image) {
  SetTransparent(false);
  Vec3 corners[4];
  RectOf(image->node()).WorldCorners(corners);
  MoveTo(CommonUtils::WorldToCanvasPos(node(), (corners[0] + corners[2]) / 2));
  Show();
}
void GuideMask::ChangeTarget(Ref<Node> rect, float radiusOffset, float radiusScale, bool isTransparent) {
  const Rect area = RectOf(rect).Area();
  ChangeTarget(CommonUtils::WorldToCanvasPos(node(), rect->ToWorld(Vec3(area.Center()))),
               std::max(area.width, area.height) * radiusScale + radiusOffset, 20, isTransparent);
}
void GuideMask::ChangeTarget(Vec2 uiPoint, float radius, float gradient, bool isTransparent) {
  AudioSysManager::Instance()->PlaySound("sxf_ui_common_guide");
  SetTransparent(isTransparent);
  MoveTo(uiPoint);
  CloseIn(radius);
  SetGradient(gradient);
  material->Set("_Rect", 0);
  material->Set("_Extend", 0);
  Show();
}
void GuideMask::ChangeTarget(Ref<Node> mask, bool isRect, Vec2 rectSize) {
  MoveTo(CommonUtils::WorldToCanvasPos(node(), mask->WorldPosition()));
  CloseIn(std::max(rectSize.x, rectSize.y));
  SetGradient(isRect ? 0 : 5);
  material->Set("_Rect", isRect);
  material->Set("_Extend", rectSize.x, rectSize.y);
  SetCircleVisible(false);
  Show();
}

void GuideMask::OnFrame(float delta) {
  if (Alike(currentRadius, targetRadius)) return;
  currentRadius = SmoothDamp(currentRadius, targetRadius, yVelocity_, smoothDuration, delta);
  material->Set("_Silder", currentRadius);
}

bool GuideMask::IsTouchMask(Vec2 screenPoint, Vec2& localpos) const {
  localpos = {};
  if (targetRadius <= 0) return false;
  localpos = CommonUtils::ScreenToCanvasPos(node(), screenPoint);
  return (localpos - worldCenter_).Length() <= targetRadius;
}
void GuideMask::OnPress(const Touch& touch) {
  Vec2 local;
  const bool within = IsTouchMask(touch.at, local);
  OnTouchMaskEvent(within ? GameGuideTouchMaskEnum::Within : GameGuideTouchMaskEnum::Outside, local);
}

void GuideMask::Paint(Painter& painter, DrawState state, Color tint) const {
  if (isTransparent_) return;
  const Vec3 at = node()->WorldPosition();
  material->Set("_Space", at.x, at.y, node()->WorldScale().x);
  Image::Paint(painter, state, tint);
}
