#include "ui/effects/shiny_effect.h"

#include <cmath>

#include "engine/draw/sprite_renderer.h"

using namespace engine;

GAME_COMPONENT(ShinyEffect);

void ShinyEffect::OnEnabled() {
  [[maybe_unused]] static const bool known = AddShader("Shiny", "band shine edge", R"(
    float away = abs(dot(world, vec2(cos(band.w), sin(band.w))) - band.x) / max(band.y, 0.001);
    float bright = dot(picture.rgb, vec3(0.30, 0.55, 0.15)) / max(picture.a, 0.001);
    float light = (1.0 - smoothstep(edge.x, 1.0, away)) * band.z * mix(shine.a, 1.0, smoothstep(edge.y, edge.z, bright));
    return vec4(min(picture.rgb + shine.rgb * picture.a * light, vec3(picture.a)), picture.a);)");
  material_ = std::make_shared<Material>("Shiny");
  if ((graphic_ = node()->Get<Graphic>()))
    before_ = std::exchange(graphic_->material, material_);
  else if ((sprite_ = node()->Get<SpriteRenderer>()))
    before_ = std::exchange(sprite_->material.Value(), material_);
  Restart();
  OnFrame(0);
}
void ShinyEffect::OnDisabled() {
  if (graphic_) graphic_->material = std::move(before_);
  if (sprite_) sprite_->material = std::move(before_);
}
void ShinyEffect::OnFrame(float delta) {
  if (!graphic_ && !sprite_) return;
  if (*plays) {
    time_ = std::fmod(time_ + delta, std::max(*seconds + *pause, 0.01f));
    location = std::min(time_ / std::max(*seconds, 0.01f), 1.f);
  }
  // The band moves across the node in the direction of its rotation, and starts and ends just outside of it.
  Vec2 middle, size;  // in world space
  if (sprite_) {
    Bounds bounds = sprite_->WorldBounds();
    middle = bounds.center.xy();
    size = bounds.extents.xy() * 2;
  } else if (UIRect* rect = node()->Rectangle()) {
    middle = node()->ToWorld(Vec3(rect->Area().Center())).xy();
    size = rect->Size() * node()->WorldScale().x;
  }
  float turn = *rotation / kDegrees, breadth = *width * size.x;
  Vec2 way{std::cos(turn), std::sin(turn)};
  float half = (std::abs(way.x) * size.x + std::abs(way.y) * size.y) / 2;
  float at = Dot(middle, way) + Lerp(-half - breadth, half + breadth, *location);
  material_->Set("band", at, breadth, *brightness, turn);
  material_->Set("shine", (*color).WithAlpha(*dark));
  constexpr float kSharp = 0.001f;  // a step of no width is undefined
  material_->Set("edge", 1 - std::max(*softness, kSharp), *darkUpTo, std::max(*brightFrom, *darkUpTo + kSharp));
}
