#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>
#include "engine/draw/painter.h"
#include "engine/scene/asset.h"

namespace engine {

enum class Align : uint8_t { Start, Middle, End };  // left or top, middle, right or bottom

// How text looks. Sizes are units of the screen; weight, outline and drop are parts of the size.
struct TextStyle {
  std::string font;  // none: the font of the player's language
  float size = 38;
  float smallest = 0;  // shrinks down to this size to fit; 0: keeps its size
  float weight = 0;
  float outline = 0;
  float drop = 0;
  float spacing = 0;       // between characters, a part of the size
  float line_spacing = 1;  // a factor
  Color color = Color::Hex(0x7A4420);
  Color color_below;  // of the gradient's lower end; only when gradient is set
  bool gradient = false;
  Color outline_color = Color::Hex(0x6B3414);
  Align across = Align::Middle, down = Align::Middle;
  bool wrap = true;
  bool tags = false;  // <color=#RRGGBBAA>, <size=32>, <sprite=Atlas/name>, <a href=x>, <b>; else they are plain text
  bool operator==(const TextStyle&) const = default;
};

// A text, shaped and set into a box. Setting equal values again costs nothing.
class TextBlock {
 public:
  TextBlock();
  TextBlock(TextBlock&&) noexcept;
  TextBlock& operator=(TextBlock&&) noexcept;
  ~TextBlock();

  void Set(std::string_view text, const TextStyle& style, Vec2 box);
  Vec2 Size() const;       // what the text takes
  float UsedSize() const;  // the letters' size after shrinking
  int LineCount() const;

  struct Character {
    Vec2 corners[4];  // from the lower left, clockwise, from the box's lower left corner; code may move them
    Color color;
    float baseline = 0;
    bool visible = true;
    int source = 0;  // its first byte in the text
  };
  std::vector<Character>& Characters();
  std::string_view LinkAt(Vec2 point) const;  // empty: no link there

  // The box's lower left corner is at the matrix's origin.
  void Paint(Painter& painter, const DrawState& state, const Mat4& place, Color tint) const;

 private:
  struct Layout;
  std::unique_ptr<Layout> layout_;
};

// What one line would take, without wrapping.
Vec2 MeasureText(std::string_view text, const TextStyle& style);

// The language's code, "en" or "zht": decides the font and the line breaks.
void SetTextLanguage(std::string_view code);

}  // namespace engine
