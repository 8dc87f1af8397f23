#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>
#include "engine/draw/painter.h"

namespace engine {

enum class Align : uint8_t { Start, Middle, End };  // left or top, middle, right or bottom

// How text looks. Sizes are units of the screen; weight, outline and drop are parts of the size.
struct TextStyle {
  float size = 38;
  float smallest = 0.7f;  // how far it may shrink to fit its box before it wraps, a part of the size; 1: keeps its size
  float weight = 0.004f;
  float outline = 0;
  float drop = 0;
  float spacing = 0;       // between characters
  float line_spacing = 1;  // a factor
  Color color = Color::Hex(0x7A4420);
  Color below = Color::Hex(0x7A4420);  // the gradient's lower end
  Color ink = Color::Hex(0x6B3414);    // of outline and drop
  Align across = Align::Middle, down = Align::Middle;
  bool wrap = true;
  bool parts = false;    // a word that is longer than a line goes on in the next one
  bool tags = false;     // those of tagged_text.h; else they are plain text
  std::string language;  // empty: the game's
  bool operator==(const TextStyle&) const = default;
};
// One of the game's styles by name: play, title, button, count, gold, counter, body, small and those that content adds.
// The hue colours the outline. Answers body for a name nobody knows.
TextStyle FindTextStyle(std::string_view name, std::string_view hue = "");
void AddTextStyle(std::string_view name, const TextStyle& style);

// A text, shaped and set into a box. Setting equal values again costs nothing.
class TextBlock {
 public:
  TextBlock();
  TextBlock(TextBlock&&) noexcept;
  TextBlock& operator=(TextBlock&&) noexcept;
  ~TextBlock();

  void Set(std::string_view text, const TextStyle& style, Vec2 box);  // a box of no width: one line as long as it is
  Vec2 Size() const;                                                  // what the text takes
  float UsedSize() const;                                             // the letters' size after shrinking
  int LineCount() const;

  struct Character {
    Vec2 at;     // where its pen stands, from the box's lower left corner
    Vec2 moved;  // code may shift, turn and scale it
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

// The language's code, "en" or "zht": decides the fonts and the line breaks. Texts that stand already keep theirs.
void SetTextLanguage(std::string_view code);

}  // namespace engine
