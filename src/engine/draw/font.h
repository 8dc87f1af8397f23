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
  static std::unique_ptr<Font> Make(std::shared_ptr<const FontFile> file, int face, float growth = 1);  // null: damaged
  Font(const Font&) = delete;
  ~Font();

  uint32_t GlyphOf(char32_t character) const;  // 0: the font doesn't have it
  bool Has(char32_t character) const { return GlyphOf(character) != 0; }
  hb_font_t* Shaper() const { return shaper_; }   // measures are in 1/64 pixel at GlyphSheet::kEm
  float CapHeight() const { return capHeight_; }  // relative to the font size
  float Growth() const { return growth_; }        // a factor that makes its letters look as large as Latin ones
  bool Dense() const { return dense_; }           // its letters have many strokes, which would merge in bold text
  const FontFile& File() const { return *file_; }
  int Face() const { return face_; }

 private:
  Font() = default;
  std::shared_ptr<const FontFile> file_;
  int face_ = 0;
  hb_font_t* shaper_ = nullptr;
  float capHeight_ = 0.714f, growth_ = 1;
  bool dense_ = false;
};

// Returns the font for a character in a language, or null if the fonts are missing. The font may still lack the
// character, which is then left out. A font is loaded when its script first appears, and kept from then on. Those of
// East Asia are large, so load them behind a loading screen rather than during a level.
const Font* FontFor(std::string_view language, char32_t character);

// Sets a function that loads a large font in the background and then lays out all texts again. Until it is loaded,
// texts in other languages lack its letters, for example in a foreign player's name. Null: the game waits until the
// font is loaded.
void FetchFontsBy(void (*fetch)(std::string_view address));

}  // namespace engine
