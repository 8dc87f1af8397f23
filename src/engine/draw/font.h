#pragma once
#include <memory>
#include <string>
#include <string_view>
#include "engine/scene/asset.h"

struct hb_font_t;

namespace engine {

// A TrueType or OpenType file with one typeface or several.
class FontFile : public Asset {
 public:
  static constexpr const char* kKind = "font";
  static constexpr bool kDecodesAnywhere = true;
  static std::shared_ptr<Asset> Decode(std::string bytes, std::string_view address);
  const std::string& Bytes() const { return bytes_; }

 private:
  std::string bytes_;
};

class Font {
 public:
  static std::unique_ptr<Font> Make(std::shared_ptr<const FontFile> file, int face, float growth = 1);  // none: damaged
  Font(const Font&) = delete;
  ~Font();

  uint32_t GlyphOf(char32_t character) const;  // 0: it has none
  bool Has(char32_t character) const { return GlyphOf(character) != 0; }
  hb_font_t* Shaper() const { return shaper_; }    // measures are 64ths of a pixel at GlyphSheet::kEm
  float CapHeight() const { return cap_height_; }  // a part of the size
  float Growth() const { return growth_; }         // so that its letters look as large as Latin ones
  bool Dense() const { return dense_; }            // full of strokes, which run together when they are thickened
  const FontFile& File() const { return *file_; }
  int Face() const { return face_; }

 private:
  Font() = default;
  std::shared_ptr<const FontFile> file_;
  int face_ = 0;
  hb_font_t* shaper_ = nullptr;
  float cap_height_ = 0.714f, growth_ = 1;
  bool dense_ = false;
};

// The font that shows a character in a language, read when its script first comes up and kept from then on; whoever
// writes leaves out what it hasn't. None without any fonts. Those of East Asia are large: better read behind a curtain
// than in the middle of play.
const Font* FontFor(std::string_view language, char32_t character);

// Who begins to read such a large one beside the game, and sets all texts anew once it is loaded. Until then texts of
// other languages lack its letters, as a foreign player's name may. None: the game waits for it.
void FetchFontsBy(void (*fetch)(std::string_view address));

}  // namespace engine
