#pragma once
#include <memory>
#include "engine/draw/material.h"
#include "engine/draw/painter.h"
#include "engine/draw/texture.h"
#include "engine/ui/ui_rect.h"

namespace engine {

// The base of everything visible on a canvas.
class Graphic : public Component {
 public:
  Setting<Color> color;                // tints it
  Setting<bool> touchable{false};      // stops touches, so that nothing behind it gets them
  std::shared_ptr<Material> material;  // null: drawn without effects

  Color GetColor() const { return color; }
  void SetColor(Color c) { color = c; }
  float Alpha() const { return (*color).a; }
  void SetAlpha(float alpha) { color = (*color).WithAlpha(alpha); }

  virtual void Paint(Painter& painter, DrawState state, Color tint) const = 0;
  virtual bool Contains(Vec2 local) const;  // whether a point in the node's space hits it; by default, its rectangle
};

enum class Fill : uint8_t { Whole, Right, Left, Up, Down, Round };  // direction in which a partly shown picture grows
bool ParseSetting(std::string_view text, Fill& fill);

class Image : public Graphic {
 public:
  Setting<std::shared_ptr<const Sprite>> sprite;
  Setting<Fill> fill{Fill::Whole};
  Setting<float> part{1};      // how much is shown, 0 to 1, unless fill is Whole
  Setting<bool> keep{false};   // keeps the picture's proportions and centres it
  Setting<bool> cover{false};  // keeps its proportions, fills the rectangle and cuts off the rest
  Setting<bool> glow{false};   // adds light to what is behind it
  Setting<float> grey{0};
  Setting<float> flash{0};
  Setting<bool> by_shape{false};  // takes touches only within the picture's outline

  void SetSprite(std::shared_ptr<const Sprite> s) { sprite = std::move(s); }
  void SetSprite(std::string_view atlasAndName) { sprite = LoadShownSprite(atlasAndName); }
  float Part() const { return part; }
  void SetPart(float p) { part = p; }

  void Paint(Painter& painter, DrawState state, Color tint) const override;
  bool Contains(Vec2 local) const override;

 private:
  void PaintFilled(Painter& painter, const DrawState& state, Rect to, Rect uv, uint32_t c, Vec2 extra) const;
};

bool ParseSetting(std::string_view text, std::shared_ptr<Texture>& texture);  // text: its address

// Shows any texture, such as a camera's picture or a downloaded one.
class RawImage : public Graphic {
 public:
  Setting<std::shared_ptr<Texture>> texture;
  Setting<bool> cover{false};  // keeps its proportions and fills the rectangle
  Rect uv{0, 0, 1, 1};
  void Paint(Painter& painter, DrawState state, Color tint) const override;
};

// Stops touches without showing anything.
class TouchField : public Graphic {
 public:
  TouchField() { touchable = true; }
  void Paint(Painter&, DrawState, Color) const override {}
};

}  // namespace engine
