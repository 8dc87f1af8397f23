#pragma once
#include <memory>
#include <string>
#include <vector>
#include "engine/draw/texture.h"
#include "engine/scene/asset.h"

struct hb_font_t;

namespace engine {

// A typeface, any file that FreeType reads.
class Font : public Asset {
 public:
  static constexpr const char* kKind = "font";
  static std::shared_ptr<Asset> Decode(std::string bytes, std::string_view address);
  ~Font() override;
  bool Has(char32_t character) const;
  hb_font_t* Shaper() const { return shaper_; }    // sizes are those of GlyphSheet::kEm
  float CapHeight() const { return cap_height_; }  // a part of the size

 private:
  friend class GlyphSheet;
  std::string bytes_;
  void* face_ = nullptr;
  hb_font_t* shaper_ = nullptr;
  float cap_height_ = 0.714f;
  uint32_t number_ = 0;
};

// The letters of all fonts as distances to their edges, made when they are first needed.
class GlyphSheet {
 public:
  static constexpr int kEm = 64, kSpread = 12, kSize = 2048;
  struct Glyph {
    Rect uv;
    float x = 0, y = 0, width = 0, height = 0;  // from the pen to the lower left corner, in pixels at kEm
  };
  static const Glyph& Find(const Font& font, uint32_t glyph);
  static const std::shared_ptr<Texture>& Picture();
};

// The font that shows a character in a language, read when its script first comes up. None without any fonts.
const Font* FontFor(std::string_view language, char32_t character);
// Where they come from. The scripts are latin, thai, arabic, cjk-ja, cjk-ko, cjk-zh and cjk-zht. A file with several
// faces takes the face's number behind a '#'.
void SetFontAddress(std::string_view script, std::string address);

}  // namespace engine
