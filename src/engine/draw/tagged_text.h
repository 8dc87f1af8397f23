#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>
#include "engine/scene/math.h"

namespace engine {

struct Sprite;

// The look that tags give to a part of a text.
struct Dress {
  size_t from = 0;  // the first byte, in the text without tags
  Color color;
  bool colored = false, bold = false;
  float size = 1;     // relative to the style's size
  float advance = 0;  // the same width for every character, relative to the style's size; 0: their own widths
  int link = -1, picture = -1;
  bool operator==(const Dress&) const = default;
};

// A text without its tags.
struct TaggedText {
  struct Picture {
    std::shared_ptr<const Sprite> sprite;
    Vec2 size;  // relative to the style's
  };
  std::string plain;  // U+FFFC stands for a picture
  std::vector<Dress> dresses;
  std::vector<std::string> links;
  std::vector<Picture> pictures;
};

// Reads these tags: <color=#RRGGBBAA> <size=32> <size=80%> <b> <a href=x> <br> <mspace=20> <sprite="atlas" name="x">
// and <quad name=atlas/x size=40 width=1.2 />. Sizes are units of the screen. <i> and <u> are dropped; anything else
// stays in the text. `size` is the size of the style.
TaggedText ReadTags(std::string_view text, float size);
TaggedText WithoutTags(std::string_view text);

}  // namespace engine
