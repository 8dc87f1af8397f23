#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>
#include "engine/draw/painter.h"

namespace engine {

enum class Align : uint8_t { Start, Middle, End };  // left or top, middle, right or bottom

// How text looks. Sizes are units of the screen; weight, outline, drop and spacing are relative to `size`.
struct TextStyle {
  float size = 38;
  // How far text may shrink to fit its box, relative to `size`. Only a single word that is too long shrinks further.
  // Without `wrap`, 1 keeps the size, and anything less allows text to shrink as far as necessary.
  float smallest = 0.7f;
  float weight = 0.004f;
  float outline = 0;
  float drop = 0;
  float spacing = 0;      // between characters
  float lineSpacing = 1;  // a factor
  Color color = Color::Hex(0x7A4420);
  Color below = Color::Hex(0x7A4420);  // the lower end of the gradient; `color` is the upper one
  Color ink = Color::Hex(0x6B3414);    // of the outline and the drop shadow
  Align across = Align::Middle, down = Align::Middle;
  bool wrap = true;
  bool parts = false;    // a word that is too long for a line even at `smallest` is split
  bool tags = false;     // reads the tags of tagged_text.h; otherwise they are plain text
  std::string language;  // empty: the game's
  bool operator==(const TextStyle&) const = default;
};
// Returns a text style by its name: play, title, button, count, tag, gold, counter, body, badge or small. The hue
// colours the outline and the drop shadow. An unknown name gives body.
TextStyle FindTextStyle(std::string_view name, std::string_view hue = "");

// A text that is laid out in a box. Setting the same values again costs nothing.
class TextBlock {
 public:
  TextBlock();
  TextBlock(TextBlock&&) noexcept;
  TextBlock& operator=(TextBlock&&) noexcept;
  ~TextBlock();

  void Set(std::string_view text, const TextStyle& style, Vec2 box);  // box.x = 0: lines may have any length
  Vec2 Size() const;                                                  // of the whole text
  float UsedSize() const;                                             // the font size after shrinking
  int LineCount() const;

  struct Character {
    Vec2 at;     // position of its pen, from the box's lower left corner
    Vec2 moved;  // an offset; code may change this and the following values up to `visible`
    float turn = 0, scale = 1;
    Color tint;
    bool visible = true;
    int source = 0;  // its first byte in the text without tags
  };
  std::vector<Character>& Characters();
  std::string_view LinkAt(Vec2 point) const;  // empty: no link there

  // The box's lower left corner is at the matrix's origin.
  void Paint(Painter& painter, DrawState state, const Mat4& place, Color tint) const;

 private:
  void PaintPictures(Painter& painter, DrawState state, const Mat4& place, Color tint) const;
  struct Layout;
  std::unique_ptr<Layout> layout_;
};

// Sets the language of texts, such as "en" or "zht", which decides the fonts and line breaks. Existing texts keep
// theirs.
void SetTextLanguage(std::string_view code);

}  // namespace engine
