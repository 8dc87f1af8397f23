#include "engine/draw/font.h"

#include <hb-ot.h>

#include <array>

#include "engine/draw/glyph_sheet.h"
#include "engine/object/loop.h"

namespace engine {

std::shared_ptr<Asset> FontFile::Decode(std::string bytes, std::string_view) {
  auto file = std::make_shared<FontFile>();
  file->bytes_ = std::move(bytes);
  return Font::Make(file, 0) ? file : nullptr;
}

std::unique_ptr<Font> Font::Make(std::shared_ptr<const FontFile> file, int number, float growth) {
  std::unique_ptr<Font> font(new Font);
  const std::string& bytes = file->Bytes();
  hb_blob_t* blob = hb_blob_create(bytes.data(), unsigned(bytes.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
  hb_face_t* face = hb_face_create(blob, unsigned(number));
  hb_blob_destroy(blob);
  bool fine = hb_face_get_glyph_count(face) > 0;
  font->shaper_ = hb_font_create(face);
  hb_face_destroy(face);
  if (!fine) return nullptr;
  font->file_ = std::move(file);
  font->face_ = number;
  font->growth_ = growth;
  hb_font_set_scale(font->shaper_, GlyphSheet::kEm * 64, GlyphSheet::kEm * 64);
  hb_position_t height = 0;
  if (hb_ot_metrics_get_position(font->shaper_, HB_OT_METRICS_TAG_CAP_HEIGHT, &height) && height > 0)
    font->cap_height_ = float(height) / (GlyphSheet::kEm * 64);
  font->dense_ = font->Has(0x4E00);
  return font;
}
Font::~Font() { hb_font_destroy(shaper_); }
uint32_t Font::GlyphOf(char32_t character) const {
  hb_codepoint_t glyph = 0;
  return hb_font_get_nominal_glyph(shaper_, character, &glyph) ? glyph : 0;
}

namespace {

enum Script : uint8_t { Latin, Thai, Arabic, Japanese, Korean, Chinese, Traditional, Symbols, kScripts };
struct Source {
  const char* address;
  int face;
  float growth = 1;
  bool large = false;
};
constexpr std::array<Source, kScripts> kSources{{{"Fonts/Latin", 0},
                                                 {"Fonts/Thai", 0, 1.2f},
                                                 {"Fonts/Arabic", 0},
                                                 {"Fonts/Cjk", 0, 1, true},
                                                 {"Fonts/Cjk", 1, 1, true},
                                                 {"Fonts/Cjk", 2, 1, true},
                                                 {"Fonts/Cjk", 3, 1, true},
                                                 {"Fonts/Symbols", 0}}};

void (*fetch_font)(std::string_view address) = nullptr;

// Own: the text's language is written in it.
const Font* FontOf(Script script, bool own = true) {
  struct Known {
    std::unique_ptr<Font> font;
    double next_try = 0, next_fetch = 0;  // a missing one may still be on its way to the device
  };
  // Never freed: texts point to them, and so do the threads that draw letters.
  static auto* fonts = new std::array<Known, kScripts>;
  Known& known = (*fonts)[script];
  if (known.font) return known.font.get();
  const Source& source = kSources[script];
  std::shared_ptr<Asset> file;
  auto due = [](double& next) { return Time().realNow >= next && (next = Time().realNow + 1, true); };
  if (source.large && !own && fetch_font) {
    file = FindLoadedAsset(FontFile::kKind, source.address);
    if (!file && due(known.next_fetch)) fetch_font(source.address);
  } else if (due(known.next_try)) {
    file = LoadAsset<FontFile>(source.address);
  }
  if (file) known.font = Font::Make(std::static_pointer_cast<FontFile>(file), source.face, source.growth);
  return known.font.get();
}

Script ScriptOf(std::string_view language, char32_t c) {
  if (c < 0x1100) return c >= 0x0E00 && c < 0x0E80 ? Thai : c >= 0x0600 && c < 0x0780 ? Arabic : Latin;
  if ((c >= 0xFB50 && c < 0xFE00) || (c >= 0xFE70 && c < 0xFF00)) return Arabic;
  // Each of these fonts has all characters of East Asia, written the language's own way.
  if (language == "jp" || language == "ja") return Japanese;
  if (language == "kr" || language == "ko") return Korean;
  return language == "zht" ? Traditional : Chinese;
}

}  // namespace

const Font* FontFor(std::string_view language, char32_t c) {
  const Font* latin = FontOf(Latin);
  if (c < 0x0590 || (latin && latin->Has(c))) return latin;
  const Script script = ScriptOf(language, c);
  const Font* other = FontOf(script, script != Chinese || language == "zh");
  if (other && (other->Has(c) || !latin)) return other;
  const Font* symbols = FontOf(Symbols);
  return symbols && symbols->Has(c) ? symbols : latin;
}
void FetchFontsBy(void (*fetch)(std::string_view address)) { fetch_font = fetch; }

}  // namespace engine
