#include "engine/draw/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H
#include <hb-ft.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <unordered_map>

#include "engine/data/text.h"
#include "engine/object/log.h"

namespace engine {
namespace {

FT_Library Library() {
  static FT_Library library = [] {
    FT_Library made = nullptr;
    FT_Init_FreeType(&made);
    return made;
  }();
  return library;
}

// The square of the distance to the nearest 0 of each line, in place.
class DistanceLine {
 public:
  explicit DistanceLine(int longest)
      : f_(size_t(longest)), d_(size_t(longest)), z_(size_t(longest) + 1), v_(size_t(longest)) {}
  void Run(float* values, int count, int step) {
    for (int i = 0; i < count; ++i) f_[size_t(i)] = values[i * step];
    size_t k = 0;
    v_[0] = 0;
    z_[0] = -1e20f;
    z_[1] = 1e20f;
    for (int q = 1; q < count; ++q) {
      float cut = Cut(q, v_[k]);
      while (cut <= z_[k] && k > 0) cut = Cut(q, v_[--k]);
      if (cut > z_[k]) ++k;
      v_[k] = q;
      z_[k] = k ? cut : -1e20f;
      z_[k + 1] = 1e20f;
    }
    k = 0;
    for (int q = 0; q < count; ++q) {
      while (z_[k + 1] < float(q)) ++k;
      int r = v_[k];
      values[q * step] = float((q - r) * (q - r)) + f_[size_t(r)];
    }
  }

 private:
  float Cut(int q, int r) const { return (f_[size_t(q)] - f_[size_t(r)] + float(q * q - r * r)) / float(2 * (q - r)); }
  std::vector<float> f_, d_, z_;
  std::vector<int> v_;
};
void Distances(std::vector<float>& grid, int width, int height) {
  DistanceLine line(std::max(width, height));
  for (int x = 0; x < width; ++x) line.Run(&grid[size_t(x)], height, width);
  for (int y = 0; y < height; ++y) line.Run(&grid[size_t(y * width)], width, 1);
}

struct Field {
  int width = 0, height = 0;
  float left = 0, top = 0;
  std::vector<uint8_t> bytes;
};
// Coverage at twice the size, the distance inside and outside, halved: much faster than exact outlines, and as good.
Field MakeField(FT_GlyphSlot glyph) {
  constexpr int kUp = 2, kPad = GlyphSheet::kSpread * kUp;
  FT_Matrix larger{kUp << 16, 0, 0, kUp << 16};
  FT_Outline_Transform(&glyph->outline, &larger);
  FT_Render_Glyph(glyph, FT_RENDER_MODE_NORMAL);
  FT_Bitmap& bitmap = glyph->bitmap;
  int left = glyph->bitmap_left - kPad, top = glyph->bitmap_top + kPad;
  left -= left & 1;  // whole pixels after halving
  top += top & 1;
  int dx = glyph->bitmap_left - left, dy = top - glyph->bitmap_top;
  int width = (dx + int(bitmap.width) + kPad + 1) & ~1, height = (dy + int(bitmap.rows) + kPad + 1) & ~1;
  std::vector<float> outside(size_t(width * height), 1e10f), inside(size_t(width * height), 0.f);
  for (int y = 0; y < int(bitmap.rows); ++y)
    for (int x = 0; x < int(bitmap.width); ++x) {
      float covered = float(bitmap.buffer[y * bitmap.pitch + x]) / 255;
      if (covered <= 0) continue;
      auto i = size_t((y + dy) * width + x + dx);
      float out = std::max(0.f, 0.5f - covered), in = std::max(0.f, covered - 0.5f);
      outside[i] = covered >= 1 ? 0 : out * out;
      inside[i] = covered >= 1 ? 1e10f : in * in;
    }
  Distances(outside, width, height);
  Distances(inside, width, height);
  Field field{width / 2, height / 2, float(left) / 2, float(top) / 2, {}};
  field.bytes.resize(size_t(field.width * field.height));
  for (int y = 0; y < field.height; ++y)
    for (int x = 0; x < field.width; ++x) {
      float sum = 0;
      for (int k : {0, 1, width, width + 1}) {
        auto i = size_t(y * 2 * width + x * 2 + k);
        sum += std::sqrt(inside[i]) - std::sqrt(outside[i]);
      }
      // The texture's first row is its lowest.
      field.bytes[size_t((field.height - 1 - y) * field.width + x)] =
          uint8_t(std::clamp(128 + sum / 8 * 128 / GlyphSheet::kSpread, 0.f, 255.f));
    }
  return field;
}

}  // namespace

std::shared_ptr<Asset> Font::Decode(std::string bytes, std::string_view address) {
  static uint32_t numbers = 0;
  auto font = std::make_shared<Font>();
  font->bytes_ = std::move(bytes);
  FT_Face face = nullptr;
  int32_t index = 0;
  if (auto hash = address.find('#'); hash != address.npos) ParseNumber(address.substr(hash + 1), index);
  if (FT_New_Memory_Face(Library(), reinterpret_cast<const FT_Byte*>(font->bytes_.data()), FT_Long(font->bytes_.size()),
                         0, &face))
    return nullptr;
  FT_Set_Pixel_Sizes(face, 0, GlyphSheet::kEm);
  font->face_ = face;
  font->number_ = ++numbers;
  font->shaper_ = hb_ft_font_create_referenced(face);
  hb_ft_font_set_load_flags(font->shaper_, FT_LOAD_NO_HINTING);
  if (auto* table = static_cast<TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2)); table && table->sCapHeight > 0)
    font->cap_height_ = float(table->sCapHeight) / float(face->units_per_EM);
  return font;
}
Font::~Font() {
  if (shaper_) hb_font_destroy(shaper_);
  if (face_) FT_Done_Face(static_cast<FT_Face>(face_));
}
bool Font::Has(char32_t character) const { return FT_Get_Char_Index(static_cast<FT_Face>(face_), character) != 0; }

const std::shared_ptr<Texture>& GlyphSheet::Picture() {
  static auto picture = Texture::MakeSingleChannel(kSize, kSize);
  return picture;
}

const GlyphSheet::Glyph& GlyphSheet::Find(const Font& font, uint32_t id) {
  struct Sheet {
    std::unordered_map<uint64_t, Glyph> known;
    int x = 1, y = 1, row = 0;
  };
  static Sheet sheet;
  uint64_t key = uint64_t(font.number_) << 32 | id;
  if (auto at = sheet.known.find(key); at != sheet.known.end()) return at->second;
  Glyph glyph;
  auto face = static_cast<FT_Face>(font.face_);
  if (!FT_Load_Glyph(face, id, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) &&
      face->glyph->format == FT_GLYPH_FORMAT_OUTLINE && face->glyph->outline.n_points) {
    Field field = MakeField(face->glyph);
    if (sheet.x + field.width + 2 > kSize) sheet.x = 1, sheet.y += sheet.row + 2, sheet.row = 0;
    if (sheet.y + field.height + 2 > kSize) {
      // Full: begin anew. Texts that were laid out before look their letters up again when they are painted.
      Log("the sheet of letters is full and starts anew");
      sheet = {};
    }
    Picture()->SetBytes(sheet.x, sheet.y, field.width, field.height, field.bytes);
    constexpr float kPart = 1.f / kSize;
    glyph.uv = {float(sheet.x) * kPart, float(sheet.y) * kPart, float(field.width) * kPart,
                float(field.height) * kPart};
    glyph.x = field.left;
    glyph.y = field.top - float(field.height);
    glyph.width = float(field.width);
    glyph.height = float(field.height);
    sheet.x += field.width + 2;
    sheet.row = std::max(sheet.row, field.height);
  }
  return sheet.known[key] = glyph;
}

namespace {
auto& Addresses() {
  static std::map<std::string, std::string, std::less<>> addresses{
      {"latin", "Fonts/Latin"},  {"thai", "Fonts/Thai"},    {"arabic", "Fonts/Arabic"}, {"cjk-ja", "Fonts/Cjk#0"},
      {"cjk-ko", "Fonts/Cjk#1"}, {"cjk-zh", "Fonts/Cjk#2"}, {"cjk-zht", "Fonts/Cjk#3"}};
  return addresses;
}
const Font* FontOfScript(std::string_view script) {
  static std::map<std::string, std::shared_ptr<Font>, std::less<>> known;
  auto at = known.find(script);
  if (at == known.end()) at = known.emplace(script, LoadAsset<Font>(Addresses().find(script)->second)).first;
  return at->second.get();
}
}  // namespace

void SetFontAddress(std::string_view script, std::string address) {
  Addresses()[std::string(script)] = std::move(address);
}

const Font* FontFor(std::string_view language, char32_t c) {
  const Font* latin = FontOfScript("latin");
  if (c < 0x0590 || (latin && latin->Has(c))) return latin;
  const Font* other = nullptr;
  if (c >= 0x0E00 && c < 0x0E80)
    other = FontOfScript("thai");
  else if (c < 0x0780 || (c >= 0xFB50 && c < 0xFE00))
    other = FontOfScript("arabic");
  else if (c >= 0x1100)
    other = FontOfScript(language == "ja"    ? "cjk-ja"
                         : language == "ko"  ? "cjk-ko"
                         : language == "zht" ? "cjk-zht"
                                             : "cjk-zh");
  return other && other->Has(c) ? other : latin;
}

}  // namespace engine
