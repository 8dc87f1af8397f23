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
  if (unsigned(number) >= hb_face_count(blob)) number = 0;  // a file with one typeface stands in for one with several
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
  constexpr hb_variation_t kBold{HB_OT_TAG_VAR_AXIS_WEIGHT, 700};
  hb_font_set_variations(font->shaper_, &kBold, 1);  // variable fonts often begin with their thinnest letters
  hb_position_t height = 0;
  if (hb_ot_metrics_get_position(font->shaper_, HB_OT_METRICS_TAG_CAP_HEIGHT, &height) && height > 0)
    font->capHeight_ = float(height) / (GlyphSheet::kEm * 64);
  font->dense_ = font->Has(0x4E00);
  return font;
}
Font::~Font() { hb_font_destroy(shaper_); }
uint32_t Font::GlyphOf(char32_t character) const {
  hb_codepoint_t glyph = 0;
  return hb_font_get_nominal_glyph(shaper_, character, &glyph) ? glyph : 0;
}

namespace {

enum Script : uint8_t { Latin, Japanese, Korean, Chinese, Traditional, Symbols, Hebrew, Arabic };
struct Source {
  char32_t from, to;  // the range of its letters; 0: not chosen by a range
  const char* address;
  float growth = 1;
  int face = 0;
  bool large = false;
};
constexpr Source kSources[]{
    {0, 0, "Fonts/Latin"},
    {0, 0, "Fonts/Cjk", 1, 0, true},
    {0, 0, "Fonts/Cjk", 1, 1, true},
    {0, 0, "Fonts/Cjk", 1, 2, true},
    {0, 0, "Fonts/Cjk", 1, 3, true},
    {0, 0, "Fonts/Symbols"},
    {0x0590, 0x0600, "Fonts/Names/Hebrew"},
    {0x0600, 0x0780, "Fonts/Arabic"},
    {0x0E00, 0x0E80, "Fonts/Thai", 1.2f},
    // The game isn't translated into languages with these scripts, so they are only for names and chat.
    {0x0530, 0x0590, "Fonts/Names/Armenian"},
    {0x0900, 0x0980, "Fonts/Names/Devanagari"},
    {0x0980, 0x0A00, "Fonts/Names/Bengali"},
    {0x0A00, 0x0A80, "Fonts/Names/Gurmukhi"},
    {0x0A80, 0x0B00, "Fonts/Names/Gujarati"},
    {0x0B80, 0x0C00, "Fonts/Names/Tamil"},
    {0x0C00, 0x0C80, "Fonts/Names/Telugu"},
    {0x0C80, 0x0D00, "Fonts/Names/Kannada"},
    {0x0D00, 0x0D80, "Fonts/Names/Malayalam"},
    {0x0D80, 0x0E00, "Fonts/Names/Sinhala"},
    {0x0E80, 0x0F00, "Fonts/Names/Lao"},
    {0x1000, 0x10A0, "Fonts/Names/Myanmar"},
    {0x10A0, 0x1100, "Fonts/Names/Georgian"},
    {0x1200, 0x13A0, "Fonts/Names/Ethiopic"},
    {0x1780, 0x1800, "Fonts/Names/Khmer"},
};

void (*fetchFont)(std::string_view address) = nullptr;

// own: false if the characters are foreign to the text's language, so that a large font may load in the background
const Font* FontOf(size_t script, bool own = true) {
  struct Known {
    std::unique_ptr<Font> font;
    double nextTry = 0, nextFetch = 0;  // real time: a missing font may still be downloading, so ask again
  };
  // Never freed, because texts and the threads that draw letters point to them.
  static auto* fonts = new std::array<Known, std::size(kSources)>;
  Known& known = (*fonts)[script];
  if (known.font) return known.font.get();
  const Source& source = kSources[script];
  std::shared_ptr<Asset> file;
  auto due = [](double& next) { return Time().realNow >= next && (next = Time().realNow + 1, true); };
  if (source.large && !own && fetchFont) {
    file = FindLoadedAsset(FontFile::kKind, source.address);
    if (!file && due(known.nextFetch)) fetchFont(source.address);
  } else if (due(known.nextTry)) {
    file = LoadAsset<FontFile>(source.address);
  }
  if (file) known.font = Font::Make(std::static_pointer_cast<FontFile>(file), source.face, source.growth);
  return known.font.get();
}

size_t ScriptOf(std::string_view language, char32_t c) {
  for (size_t i = Hebrew; i < std::size(kSources); ++i)
    if (c >= kSources[i].from && c < kSources[i].to) return i;
  if (c >= 0xFB1D && c < 0xFB50) return Hebrew;  // presentation forms of letters, which old texts use
  if ((c >= 0xFB50 && c < 0xFE00) || (c >= 0xFE70 && c < 0xFF00)) return Arabic;
  if (c < 0x1100) return Latin;
  // Each of these fonts has all characters of East Asia, in the style of its language.
  if (language == "jp" || language == "ja") return Japanese;
  if (language == "kr" || language == "ko") return Korean;
  return language == "zht" ? Traditional : Chinese;
}

}  // namespace

const Font* FontFor(std::string_view language, char32_t c) {
  const Font* latin = FontOf(Latin);
  if (c < 0x0530 || (latin && latin->Has(c))) return latin;
  const size_t script = ScriptOf(language, c);
  const Font* other = FontOf(script, script != Chinese || language == "zh");
  if (other && (other->Has(c) || !latin)) return other;
  const Font* symbols = FontOf(Symbols);
  return symbols && symbols->Has(c) ? symbols : latin;
}
void FetchFontsBy(void (*fetch)(std::string_view address)) { fetchFont = fetch; }

}  // namespace engine
