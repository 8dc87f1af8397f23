#include "engine/draw/text_renderer.h"

namespace engine {

GAME_COMPONENT(TextRenderer);

TextBlock& TextRenderer::Block() {
  block_.Set(*text, FindTextStyle(*font, *hue), *size);
  return block_;
}
Bounds TextRenderer::WorldBounds() const {
  Vec2 whole = (*size).x > 0 ? *size : block_.Size();
  Vec3 scale = node()->WorldScale();
  return {node()->WorldPosition(), Vec3{whole.x * scale.x, whole.y * scale.y, 0} * (*units / 2)};
}
void TextRenderer::Paint(Painter& painter) {
  TextBlock& block = Block();
  Vec2 whole = block.Size();
  if ((*size).x > 0) whole.x = (*size).x;
  if ((*size).y > 0) whole.y = (*size).y;
  Vec3 corner{-whole.x * units / 2, -whole.y * units / 2};
  block.Paint(painter, {}, node()->World() * Mat4::Placement(corner, {}, {units, units, 1}), color);
}

}  // namespace engine
