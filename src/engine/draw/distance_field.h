#pragma once
#include <cstdint>
#include <map>
#include <vector>

struct FT_LibraryRec_;
struct FT_FaceRec_;

namespace engine {

class Font;

// A letter as distances to its edge: 128 on the edge, more inside. Sharp at any size, and as thick as one likes.
struct DistanceField {
  int width = 0, height = 0;   // nothing to see: 0
  float left = 0, bottom = 0;  // from the pen to the lower left corner, in pixels
  std::vector<uint8_t> bytes;  // the first row at the bottom
};

// Draws letters of any fonts. Each thread has one of its own.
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
