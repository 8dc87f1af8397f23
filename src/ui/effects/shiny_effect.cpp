#include "ui/effects/shiny_effect.h"

#include <cmath>

using namespace engine;

GAME_COMPONENT(ShinyEffect);

void ShinyEffect::OnEnabled() {
  static const bool known = (AddShader("Shiny", "band shine", R"(
    float away = abs(dot(world, vec2(cos(band.w), sin(band.w))) - band.x) / max(band.y, 0.001);
    float bright = dot(picture.rgb, vec3(0.30, 0.55, 0.15)) / max(picture.a, 0.001);
    float light = smoothstep(1.0, 0.0, away) * band.z * mix(shine.a, 1.0, smoothstep(0.3, 0.7, bright));
    return vec4(min(picture.rgb + shine.rgb * picture.a * light, vec3(picture.a)), picture.a);)"),
                             true);
  (void)known;
  graphic_ = node()->Get<Graphic>();
  if (!graphic_) return;
  material_ = std::make_shared<Material>("Shiny");
  before_ = std::exchange(graphic_->material, material_);
  Restart();
  OnFrame(0);
}
void ShinyEffect::OnDisabled() {
  if (graphic_) graphic_->material = std::move(before_);
}
void ShinyEffect::OnFrame(float delta) {
  if (!material_ || !node()->Rectangle()) return;
  if (*plays) {
    time_ = std::fmod(time_ + delta, std::max(*seconds + *pause, 0.01f));
    location = std::min(time_ / std::max(*seconds, 0.01f), 1.f);
  }
  // Along its own direction the band goes from one edge of the node to the other, and its breadth beyond both.
  Rect area = node()->Rectangle()->Area();
  float turn = *rotation / kDegrees;
  Vec2 way{std::cos(turn), std::sin(turn)};
  Vec2 middle = node()->ToWorld(Vec3(area.Center())).xy();
  float scale = node()->WorldScale().x,
        half = (std::abs(way.x) * area.width + std::abs(way.y) * area.height) / 2 * scale;
  float breadth = *width * area.width * scale;
  float at = Dot(middle, way) + Lerp(-half - breadth, half + breadth, *location);
  material_->Set("band", at, breadth, *brightness, turn);
  material_->Set("shine", (*color).WithAlpha(*dark));
}
