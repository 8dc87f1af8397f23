#pragma once
#include "engine/draw/drawable.h"
#include "engine/draw/text.h"

namespace engine {

// Shows a text in a scene, centred on its node. On a canvas, use a Label.
class TextRenderer : public Drawable {
 public:
  Setting<std::string> text;
  Setting<std::string> font{std::string("body")};
  Setting<std::string> hue;        // of the outline and the drop shadow
  Setting<Color> color;            // tints the text
  Setting<float> units{0.01f};     // size of a unit of the style in the world
  Setting<Vec2> size{Vec2{0, 0}};  // of its box, in the style's units; 0: as large as the text

  void SetText(std::string_view value) { text = std::string(value); }
  TextBlock& Block();
  Bounds WorldBounds() const override;
  void Paint(Painter& painter) override;

 private:
  TextBlock block_;
};

}  // namespace engine
