#include "engine/draw/distance_field.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_MULTIPLE_MASTERS_H
#include FT_OUTLINE_H
#include <hb.h>

#include <algorithm>
#include <cmath>

#include "engine/draw/font.h"
#include "engine/draw/glyph_sheet.h"
#include "engine/object/log.h"

namespace engine {
namespace {

constexpr int kUp = 2;  // letters are drawn at twice the size first
constexpr float kFar = 1e10f;

// Replaces each value of a line by the minimum, over all positions of the line, of the value there plus the squared
// distance to it.
class SquaresAlongLines {
 public:
  explicit SquaresAlongLines(size_t longest) : from_(longest), starts_(longest), lowest_(longest) {}
  void Run(float* values, int count, ptrdiff_t step) {
    for (int i = 0; i < count; ++i) from_[size_t(i)] = values[i * step];
    // The lower envelope of the parabolas that belong to the values: which one is the lowest, and from where on.
    size_t hull = 0;
    for (int i = 0; i < count; ++i) {
      if (from_[size_t(i)] >= kFar) continue;
      float start = -kFar;
      for (; hull > 0; --hull) {
        start = Meet(i, lowest_[hull - 1]);
        if (start > starts_[hull - 1]) break;
        start = -kFar;
      }
      lowest_[hull] = i;
      starts_[hull++] = start;
    }
    if (!hull) return;
    size_t at = 0;
    for (int i = 0; i < count; ++i) {
      while (at + 1 < hull && starts_[at + 1] < float(i)) ++at;
      int low = lowest_[at];
      values[i * step] = float((i - low) * (i - low)) + from_[size_t(low)];
    }
  }

 private:
  float Meet(int a, int b) const {
    return (from_[size_t(a)] - from_[size_t(b)] + float(a * a - b * b)) / float(2 * (a - b));
  }
  std::vector<float> from_, starts_;
  std::vector<int> lowest_;
};

// Computes the squared distance to the nearest 0 for each cell in a part of a grid.
void SpreadSquares(float* grid, int stride, int width, int height) {
  SquaresAlongLines lines(size_t(std::max(width, height)));
  for (int x = 0; x < width; ++x) lines.Run(grid + x, height, stride);
  for (int y = 0; y < height; ++y) lines.Run(grid + y * stride, width, 1);
}

// Computes the distances from the letter's pixels at twice the size, which is much faster than from its outlines, and
// as good.
DistanceField FieldOf(const FT_GlyphSlot glyph) {
  const FT_Bitmap& bitmap = glyph->bitmap;
  constexpr int kPad = GlyphSheet::kSpread * kUp;
  int left = glyph->bitmap_left - kPad, top = glyph->bitmap_top + kPad;
  left -= left & 1;  // whole pixels after halving
  top += top & 1;
  int dx = glyph->bitmap_left - left, dy = top - glyph->bitmap_top;
  int width = (dx + int(bitmap.width) + kPad + 1) & ~1, height = (dy + int(bitmap.rows) + kPad + 1) & ~1;
  auto size = size_t(width) * size_t(height);
  std::vector<float> outside(size, kFar), inside(size, 0.f);
  for (int y = 0; y < int(bitmap.rows); ++y)
    for (int x = 0; x < int(bitmap.width); ++x) {
      float covered = float(bitmap.buffer[y * bitmap.pitch + x]) / 255;
      if (covered <= 0) continue;
      auto i = size_t((y + dy) * width + x + dx);
      float out = std::max(0.f, 0.5f - covered), in = std::max(0.f, covered - 0.5f);
      outside[i] = out * out;
      inside[i] = covered >= 1 ? kFar : in * in;
    }
  SpreadSquares(outside.data(), width, width, height);
  // Only the letter's box and the pixels around it matter here, because nothing beyond them is inside.
  SpreadSquares(&inside[size_t((dy - 1) * width + dx - 1)], width, int(bitmap.width) + 2, int(bitmap.rows) + 2);

  DistanceField field{width / kUp, height / kUp, float(left) / kUp, float(top - height) / kUp, {}};
  field.bytes.resize(size_t(field.width * field.height));
  for (int y = 0; y < field.height; ++y)
    for (int x = 0; x < field.width; ++x) {
      float sum = 0;
      for (int k : {0, 1, width, width + 1}) {
        auto i = size_t(y * kUp * width + x * kUp + k);
        sum += std::sqrt(inside[i]) - std::sqrt(outside[i]);
      }
      float distance = sum / 4 / kUp;
      field.bytes[size_t((field.height - 1 - y) * field.width + x)] =
          uint8_t(std::clamp(128 + distance * 128 / GlyphSheet::kSpread, 0.f, 255.f));
    }
  return field;
}

}  // namespace

LetterMaker::LetterMaker() {
  if (FT_Init_FreeType(&library_)) library_ = nullptr;
}
LetterMaker::~LetterMaker() { FT_Done_FreeType(library_); }  // also frees all faces

DistanceField LetterMaker::Make(const Font& font, uint32_t id) {
  auto [known, first] = faces_.try_emplace(&font, nullptr);
  FT_Face& face = known->second;
  if (first) {
    const std::string& bytes = font.File().Bytes();
    auto* start = reinterpret_cast<const FT_Byte*>(bytes.data());
    if (!library_ || FT_New_Memory_Face(library_, start, FT_Long(bytes.size()), font.Face(), &face)) {
      face = nullptr;
      LogFault("the letters of " + font.File().Address() + " cannot be read");
    } else {
      FT_Set_Pixel_Sizes(face, 0, GlyphSheet::kEm * kUp);
      unsigned axes = 0;
      const int* style = hb_font_get_var_coords_normalized(font.Shaper(), &axes);
      std::vector<FT_Fixed> same(style, style + axes);
      for (FT_Fixed& value : same) value *= 4;  // from 14 binary places to 16
      if (axes) FT_Set_Var_Blend_Coordinates(face, axes, same.data());
    }
  }
  if (!face || FT_Load_Glyph(face, id, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) ||
      face->glyph->format != FT_GLYPH_FORMAT_OUTLINE || face->glyph->outline.n_points == 0 ||
      FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL))
    return {};
  return FieldOf(face->glyph);
}

}  // namespace engine
