#include "engine/draw/shaped_text.h"

#include <fribidi.h>
#include <hb.h>
#include <unicode/brkiter.h>

#include <algorithm>
#include <cctype>
#include <cstring>
#include <map>
#include <memory>

#include "engine/data/text.h"
#include "engine/draw/font.h"

namespace engine {
namespace {

// Returns the standard code for one of the game's language codes.
const char* StandardCode(std::string_view language) {
  // "lw=phrase" breaks lines between phrases, as people do. The default would also break them within words.
  if (language == "jp" || language == "ja") return "ja@lw=phrase";
  if (language == "kr" || language == "ko") return "ko@lw=phrase";
  if (language == "th") return "th";
  return language == "zht" ? "zh_Hant" : language == "zh" ? "zh" : "en";
}

// Returns an iterator over the places where lines may end. Thai, Chinese and Japanese have no blanks between words.
icu::BreakIterator* LineBreaker(std::string_view language) {
  static std::map<std::string_view, std::unique_ptr<icu::BreakIterator>> breakers;
  const char* code = StandardCode(language);
  auto& breaker = breakers[code];
  if (!breaker) {
    UErrorCode status = U_ZERO_ERROR;
    breaker.reset(icu::BreakIterator::createLineInstance(icu::Locale::createFromName(code), status));
  }
  return breaker.get();
}

// Returns true if a Japanese line may end between these two characters, where a word seems to end. Endings stay with
// their word, and what follows a particle begins a new one.
bool MayBreakBetween(char32_t before, char32_t after) {
  auto isHiragana = [](char32_t c) { return c >= 0x3041 && c <= 0x3096; };
  constexpr std::u32string_view kWordStarts = U"おご全各毎", kWordEnds = U"はがをにでともへのてるなやじ";
  auto isChinese = [](char32_t c) { return c >= 0x4E00 && c <= 0x9FFF; };
  if (kWordStarts.find(before) != kWordStarts.npos) return false;
  if (!isHiragana(after)) return after != U'目' || !isChinese(before);  // 目 ends ordinals, as in "the 7th day"
  if (isHiragana(before)) return kWordEnds.find(before) != kWordEnds.npos;
  return !isChinese(before);
}

bool TakesPreviousFont(char32_t c) {
  return c == ' ' || c == 0x200D || (c >= 0x0300 && c < 0x0370) || (c >= 0xFE00 && c < 0xFE10);
}
bool ReadFromRight(char32_t c) {
  return (c >= 0x0590 && c < 0x0900) || (c >= 0xFB1D && c < 0xFE00) || (c >= 0xFE70 && c < 0xFEFF) || c == 0x200F;
}

}  // namespace

void ShapedText::Shape(const TaggedText& text, std::string_view language, float spacing, float longest) {
  text_ = &text;
  plain_ = text.plain;
  language_ = language;
  spacing_ = spacing;
  dress_ = 0;
  letters_.clear();
  pieces_.clear();
  words_.clear();
  levels_.clear();
  if (plain_.empty() || !FontFor(language, ' ')) return;
  bool ascii = std::all_of(plain_.begin(), plain_.end(), [](char c) { return uint8_t(c) < 0x80; });
  if (!ascii) FindLevels();
  size_t from = 0;
  for (size_t end : FindBreaks()) {
    bool endsLine = plain_[end - 1] == '\n';
    size_t to = endsLine ? end - 1 : end;
    if (endsLine && to > from && plain_[to - 1] == '\r') --to;
    ShapeWord(from, to);
    if (longest > 0 && words_.back().width - words_.back().blanks > longest) PartWord();
    words_.back().endsLine = endsLine;
    from = end;
  }
}

// Splits the last word, so that each of its characters becomes a word.
void ShapedText::PartWord() {
  const Word word = words_.back();
  const std::vector<Piece> whole(pieces_.begin() + word.first, pieces_.begin() + word.end);
  words_.pop_back();
  pieces_.resize(word.first);
  for (const Piece& piece : whole) {
    const auto begin = ptrdiff_t(pieces_.size());
    for (uint32_t i = piece.first; i < piece.end; ++i) {
      if (i == piece.first || letters_[i].source != letters_[i - 1].source) pieces_.push_back({i, i, 0, piece.level});
      pieces_.back().end = i + 1;
      pieces_.back().width += letters_[i].advance;
    }
    if (piece.level & 1) std::reverse(pieces_.begin() + begin, pieces_.end());
  }
  for (uint32_t i = word.first; i < pieces_.size(); ++i) {
    const Piece& sign = pieces_[i];
    words_.push_back({i, i + 1, sign.width, plain_[letters_[sign.first].source] == ' ' ? sign.width : 0});
  }
}

void ShapedText::FindLevels() {
  std::vector<FriBidiChar> characters;
  bool any = false;
  for (auto rest = plain_; !rest.empty();) {
    characters.push_back(NextCharacter(rest));
    any |= ReadFromRight(characters.back());
  }
  if (!any) return;
  auto count = FriBidiStrIndex(characters.size());
  std::vector<FriBidiCharType> types(characters.size());
  std::vector<FriBidiBracketType> brackets(characters.size());
  std::vector<FriBidiLevel> levels(characters.size());
  fribidi_get_bidi_types(characters.data(), count, types.data());
  fribidi_get_bracket_types(characters.data(), count, types.data(), brackets.data());
  FriBidiParType direction = FRIBIDI_PAR_ON;  // taken from the first letter
  if (!fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &direction, levels.data())) return;
  levels_.resize(plain_.size());
  size_t i = 0;
  for (auto rest = plain_; !rest.empty(); ++i) {
    size_t at = plain_.size() - rest.size();
    NextCharacter(rest);
    std::fill(levels_.begin() + ptrdiff_t(at), levels_.end() - ptrdiff_t(rest.size()), uint8_t(levels[i]));
  }
}

// Returns the places where lines may end, including the end of the text.
std::vector<size_t> ShapedText::FindBreaks() const {
  std::vector<size_t> ends;
  bool ascii = std::all_of(plain_.begin(), plain_.end(), [](char c) { return uint8_t(c) < 0x80; });
  if (ascii) {  // after blanks and hyphens; this is much faster than asking ICU
    for (size_t i = 0; i + 1 < plain_.size(); ++i) {
      bool hyphen = plain_[i] == '-' && i > 0 && plain_[i - 1] != ' ' && plain_[i + 1] > '9';
      if (plain_[i] == '\n' || ((plain_[i] == ' ' || hyphen) && plain_[i + 1] != ' ' && plain_[i + 1] != '\n'))
        ends.push_back(i + 1);
    }
  } else if (icu::BreakIterator* breaker = LineBreaker(language_)) {
    UErrorCode status = U_ZERO_ERROR;
    UText* utf8 = utext_openUTF8(nullptr, plain_.data(), int64_t(plain_.size()), &status);
    breaker->setText(utf8, status);
    if (U_SUCCESS(status)) {
      breaker->first();
      const bool japanese = std::string_view(StandardCode(language_)).starts_with("ja");
      for (int32_t at = breaker->next(); at != icu::BreakIterator::DONE; at = breaker->next())
        if (size_t(at) < plain_.size() &&
            (!japanese || MayBreakBetween(utext_previous32From(utf8, at), utext_char32At(utf8, at))))
          ends.push_back(size_t(at));
    }
    utext_close(utf8);
  }
  // No line begins with a punctuation mark that stands apart from its word, as in the French "Hourra !", and none ends
  // after the dots at the beginning of a text.
  std::erase_if(ends, [&](size_t at) {
    constexpr std::string_view kDots = "…";
    auto rest = plain_.substr(at);
    if (plain_.starts_with(kDots) && plain_.find_first_not_of("… ") >= at) return true;
    if (plain_[at - 1] != ' ') return false;
    if (rest.starts_with(kDots)) return rest.size() == kDots.size() || rest[kDots.size()] == ' ';
    bool alone = rest.size() == 1 || !std::isalnum(uint8_t(rest[1]));
    return rest.starts_with("»") || (alone && std::strchr("!?:;%", rest[0]));
  });
  ends.push_back(plain_.size());
  return ends;
}

void ShapedText::ShapeWord(size_t from, size_t to) {
  constexpr std::string_view kSoftHyphen = "\u00AD";
  const bool mayPart = plain_.substr(from, to - from).ends_with(kSoftHyphen);
  if (mayPart) to -= kSoftHyphen.size();
  Word word{uint32_t(pieces_.size()), 0};
  const Font* font = nullptr;
  while (from < to) {
    // A piece has one font, one dress and one direction.
    while (dress_ + 1 < text_->dresses.size() && text_->dresses[dress_ + 1].from <= from) ++dress_;
    size_t most = dress_ + 1 < text_->dresses.size() ? std::min(to, text_->dresses[dress_ + 1].from) : to;
    auto fontOf = [&](char32_t c) { return TakesPreviousFont(c) && font ? font : FontFor(language_, c); };
    std::string_view rest = plain_.substr(from, most - from);
    font = fontOf(NextCharacter(rest));
    while (!rest.empty() && LevelAt(most - rest.size()) == LevelAt(from)) {
      std::string_view after = rest;
      if (fontOf(NextCharacter(after)) != font) break;
      rest = after;
    }
    size_t end = most - rest.size();
    if (text_->dresses[dress_].picture >= 0)
      AddPicture(from);
    else
      ShapePiece(from, end, font);
    from = end;
  }
  word.end = uint32_t(pieces_.size());
  for (size_t i = word.first; i < word.end; ++i) word.width += pieces_[i].width;
  // Add up the blanks at its end. In pieces that are written from right to left, these are the leftmost letters.
  for (size_t i = word.end; i-- > word.first;) {
    const Piece& piece = pieces_[i];
    uint32_t blank = 0, count = piece.end - piece.first;
    for (; blank < count; ++blank) {
      const Letter& letter = letters_[piece.level & 1 ? piece.first + blank : piece.end - 1 - blank];
      if (plain_[letter.source] != ' ') break;
      word.blanks += letter.advance;
    }
    if (blank < count) break;
  }
  if (mayPart && font) word.hyphen = AddHyphen(to, *font);
  words_.push_back(word);
}

void ShapedText::ShapePiece(size_t from, size_t to, const Font* font) {
  static hb_buffer_t* buffer = hb_buffer_create();
  const Dress& dress = text_->dresses[dress_];
  uint8_t level = LevelAt(from);
  hb_buffer_clear_contents(buffer);
  hb_buffer_add_utf8(buffer, plain_.data(), int(plain_.size()), unsigned(from), int(to - from));
  hb_buffer_set_direction(buffer, level & 1 ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
  hb_buffer_set_language(buffer, hb_language_from_string(StandardCode(language_), 2));
  hb_buffer_guess_segment_properties(buffer);  // finds out the script
  hb_shape(font->Shaper(), buffer, nullptr, 0);
  unsigned count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);

  Piece piece{uint32_t(letters_.size()), 0, 0, level};
  const float size = dress.size * font->Growth(), unit = size / 64;
  for (unsigned i = 0; i < count; ++i) {
    if (infos[i].codepoint == 0) continue;  // no font has it: better nothing than a box
    float advance = float(places[i].x_advance) * unit, shift = 0;
    if (dress.advance > 0 && advance > 0) {
      shift = (dress.advance * GlyphSheet::kEm - advance) / 2;
      advance = dress.advance * GlyphSheet::kEm;
    }
    if (advance > 0) advance += spacing_ * GlyphSheet::kEm * dress.size;
    letters_.push_back({GlyphSheet::Find(*font, infos[i].codepoint), shift + float(places[i].x_offset) * unit,
                        float(places[i].y_offset) * unit, advance, size, infos[i].cluster, uint32_t(dress_)});
    piece.width += advance;
  }
  piece.end = uint32_t(letters_.size());
  pieces_.push_back(piece);
}

float ShapedText::AddHyphen(size_t at, const Font& font) {
  hb_codepoint_t glyph = 0;
  if (!hb_font_get_nominal_glyph(font.Shaper(), '-', &glyph)) return 0;
  const float size = text_->dresses[dress_].size * font.Growth();
  const float width = float(hb_font_get_glyph_h_advance(font.Shaper(), glyph)) * size / 64;
  auto first = uint32_t(letters_.size());
  letters_.push_back({GlyphSheet::Find(font, glyph), 0, 0, width, size, uint32_t(at), uint32_t(dress_)});
  pieces_.push_back({first, first + 1, width, 0});
  return width;
}

void ShapedText::AddPicture(size_t at) {
  float width = text_->pictures[size_t(text_->dresses[dress_].picture)].size.x * GlyphSheet::kEm;
  auto first = uint32_t(letters_.size());
  letters_.push_back({nullptr, 0, 0, width, 1, uint32_t(at), uint32_t(dress_)});
  pieces_.push_back({first, first + 1, width, LevelAt(at)});
}

}  // namespace engine
