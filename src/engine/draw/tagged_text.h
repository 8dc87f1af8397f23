#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>
#include "engine/scene/math.h"

namespace engine {

struct Sprite;

// How tags dress a part of a text.
struct Dress {
  size_t from = 0;  // the first byte, in the text without tags
  Color color;
  bool colored = false, bold = false;
  float size = 1;     // a factor of the style's
  float advance = 0;  // for every character, a part of the style's size; 0: each its own
  int link = -1, picture = -1;
  bool operator==(const Dress&) const = default;
};

// A text without its tags.
struct TaggedText {
  struct Picture {
    std::shared_ptr<const Sprite> sprite;
    Vec2 size;  // parts of the style's
  };
  std::string plain;  // a picture is U+FFFC
  std::vector<Dress> dresses;
  std::vector<std::string> links;
  std::vector<Picture> pictures;
};

// <color=#RRGGBBAA> <size=32> <size=80%> <b> <a href=x> <br> <mspace=20> <sprite="atlas" name="x"> and
// <quad name=atlas/x size=40 width=1.2 />. Sizes are units of the screen; whatever is none of these stays as it is.
TaggedText ReadTags(std::string_view text, float size);
TaggedText WithoutTags(std::string_view text);

}  // namespace engine
