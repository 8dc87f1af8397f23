#pragma once
#include "engine/draw/drawable.h"
#include "engine/draw/material.h"
#include "engine/draw/nine_slice.h"
#include "engine/draw/painter.h"
#include "engine/draw/texture.h"

namespace engine {

enum class MaskUse : uint8_t { None, Inside, Outside };
bool ParseSetting(std::string_view text, MaskUse& use);

// Shows a picture in a scene, with its pivot at the node.
class SpriteRenderer : public Drawable {
 public:
  Setting<std::shared_ptr<const Sprite>> sprite;
  Setting<Color> color;
  Setting<float> units{0.01f};     // size of a unit of the picture in the world
  Setting<Vec2> size{Vec2{0, 0}};  // in the picture's units; 0: its own. Stretches the sprite, or slices a sliced one
  Setting<bool> flip_x{false}, flip_y{false};
  Setting<MaskUse> mask{MaskUse::None};
  Setting<float> grey{0}, flash{0};
  Setting<std::shared_ptr<Material>> material;  // null: the default shader; may be shared

  Color GetColor() const { return color; }
  void SetColor(Color c) { color = c; }
  float Alpha() const { return (*color).a; }
  void SetAlpha(float alpha) { color = (*color).WithAlpha(alpha); }
  Vec2 Size() const;  // in the node's space
  // Returns true if a point of the world lies inside the picture's outlines or, if it has none, its rectangle.
  bool Contains(Vec3 world) const;
  Bounds WorldBounds() const override;
  void Paint(Painter& painter) override;

 private:
  Mat4 Place() const;
};

// Defines where sprites with a mask are visible. It applies to sprites whose order lies in its range.
class SpriteMask : public Component {
 public:
  Setting<std::shared_ptr<const Sprite>> sprite;
  Setting<float> units{0.01f};
  Setting<int32_t> from{-32768}, to{32767};      // the range of orders
  static const std::vector<SpriteMask*>& All();  // those that are running
  bool CountsFor(int32_t order) const { return *sprite && from <= order && order <= to; }
  NineSlice Shape() const;
  void OnEnabled() override;
  void OnDisabled() override;
};

}  // namespace engine
