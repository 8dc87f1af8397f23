#pragma once
#include "engine/draw/drawable.h"
#include "engine/draw/text.h"

namespace engine {

// A text in a scene, around its node. On a canvas, use a Label.
class TextRenderer : public Drawable {
 public:
  Setting<std::string> text;
  Setting<std::string> font{std::string("body")};
  Setting<std::string> hue;        // of the outline
  Setting<Color> color;            // tints it
  Setting<float> units{0.01f};     // the world's, for one of the style's
  Setting<Vec2> size{Vec2{0, 0}};  // of its box, in the style's units; 0: as much as it takes

  void SetText(std::string_view value) { text = std::string(value); }
  TextBlock& Block();
  Bounds WorldBounds() const override;
  void Paint(Painter& painter) override;

 private:
  TextBlock block_;
};

}  // namespace engine
