#pragma once
#include <cstdint>
#include <map>
#include <vector>

struct FT_LibraryRec_;
struct FT_FaceRec_;

namespace engine {

class Font;

// A letter as distances to its edge: 128 on the edge, more inside. This keeps it sharp at any size and allows any
// thickness.
struct DistanceField {
  int width = 0, height = 0;   // 0: there is nothing to draw
  float left = 0, bottom = 0;  // from the pen to the lower left corner, in pixels
  std::vector<uint8_t> bytes;  // the first row at the bottom
};

// Creates the distance fields of letters. Each thread needs its own instance.
class LetterMaker {
 public:
  LetterMaker();
  ~LetterMaker();
  LetterMaker(const LetterMaker&) = delete;
  DistanceField Make(const Font& font, uint32_t glyph);

 private:
  FT_LibraryRec_* library_ = nullptr;
  std::map<const Font*, FT_FaceRec_*> faces_;
};

}  // namespace engine
