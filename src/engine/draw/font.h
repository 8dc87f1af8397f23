#pragma once
#include <memory>
#include <string>
#include <string_view>
#include "engine/scene/asset.h"

struct hb_font_t;

namespace engine {

// A typeface, any TrueType or OpenType file. What follows a '#' in its address is the face's number in a collection.
class Font : public Asset {
 public:
  static constexpr const char* kKind = "font";
  static std::shared_ptr<Asset> Decode(std::string bytes, std::string_view address);
  Font() = default;
  Font(const Font&) = delete;
  ~Font() override;

  uint32_t GlyphOf(char32_t character) const;  // 0: it has none
  bool Has(char32_t character) const { return GlyphOf(character) != 0; }
  hb_font_t* Shaper() const { return shaper_; }    // measures are 64ths of a pixel at GlyphSheet::kEm
  float CapHeight() const { return cap_height_; }  // a part of the size
  bool Dense() const { return dense_; }            // full of strokes, which run together when they are thickened
  const std::string& File() const { return bytes_; }
  int Face() const { return face_; }

 private:
  std::string bytes_;
  int face_ = 0;
  hb_font_t* shaper_ = nullptr;
  float cap_height_ = 0.714f;
  bool dense_ = false;
};

// The font that shows a character in a language, read when its script first comes up and kept from then on. None
// without any fonts.
const Font* FontFor(std::string_view language, char32_t character);

}  // namespace engine
