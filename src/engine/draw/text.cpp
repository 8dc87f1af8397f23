#include "engine/draw/text.h"

#include <fribidi.h>
#include <hb.h>
#include <unicode/brkiter.h>

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/data/text.h"
#include "engine/draw/font.h"
#include "engine/scene/setting.h"

namespace engine {
namespace {

constexpr float kEm = GlyphSheet::kEm;
constexpr float kLineHeight = 1.22f;  // a part of the size

std::string& Language() {
  static std::string language = "en";
  return language;
}

// What tags decide for a piece of the text.
struct Dress {
  Color color;
  bool colored = false;
  float size = 0;  // 0: the style's
  bool bold = false;
  int link = -1;
};

struct Letter {
  const Font* font;
  uint32_t glyph;
  float x, y;  // from the line's start and base line, in pixels at kEm times its own size
  float advance;
  float size;  // against the style's
  int source;
  const Dress* dress;
};

struct Word {  // what stays together on a line
  std::vector<Letter> letters;
  float width = 0, trailing = 0;  // trailing: of the blanks at its end
  bool breaks = false;            // a new line follows
  bool right_to_left = false;
};

const Font* FontOf(char32_t c, const Font* before) {
  bool follows = c == ' ' || c == 0x200D || (c >= 0x0300 && c < 0x0370) || (c >= 0xFE00 && c < 0xFE10);
  return follows && before ? before : FontFor(Language(), c);
}

}  // namespace

struct TextBlock::Layout {
  std::string text;
  TextStyle style;
  Vec2 box;
  bool set = false;

  std::string plain;                           // without tags
  std::vector<std::pair<int, Dress>> dresses;  // from that byte on
  std::vector<std::string> links;
  struct Placed {
    Letter letter;
    Vec2 at;
  };
  std::vector<Placed> placed;
  std::vector<Character> characters;
  std::vector<Word> words;
  Vec2 size;
  float used = 0;
  int lines = 0;

  void ReadTags();
  void Shape();
  void ShapeWord(size_t from, size_t to, Word& word);
  float Break(float factor, float width, std::vector<std::pair<size_t, size_t>>& lines) const;
  void Place();
};

void TextBlock::Layout::ReadTags() {
  plain.clear();
  links.clear();
  dresses = {{0, {}}};
  if (!style.tags) {
    plain = text;
    return;
  }
  std::vector<Dress> stack{{}};
  for (size_t i = 0; i < text.size();) {
    size_t end = text[i] == '<' ? text.find('>', i) : text.npos;
    if (end == text.npos) {
      plain += text[i++];
      continue;
    }
    std::string_view tag = std::string_view(text).substr(i + 1, end - i - 1);
    Dress dress = stack.back();
    std::string_view value = tag.substr(std::min(tag.find('=') + 1, tag.size()));
    if (value.size() > 1 && (value[0] == '"' || value[0] == '\'')) value = value.substr(1, value.size() - 2);
    bool known = true;
    if (tag.starts_with('/') && stack.size() > 1) {
      stack.pop_back();
    } else if (tag == "br") {
      plain += '\n';
    } else if (tag == "b") {
      dress.bold = true;
      stack.push_back(dress);
    } else if (tag.starts_with("color=")) {
      dress.colored = ParseSetting(value, dress.color);
      stack.push_back(dress);
    } else if (tag.starts_with("size=")) {
      ParseNumber(value, dress.size);
      stack.push_back(dress);
    } else if (tag.starts_with("a ") || tag.starts_with("link=")) {
      dress.link = int(links.size());
      links.emplace_back(value);
      stack.push_back(dress);
    } else {
      known = false;
    }
    if (!known) {
      plain += text[i++];
      continue;
    }
    dresses.emplace_back(int(plain.size()), stack.back());
    i = end + 1;
  }
}

void TextBlock::Layout::Shape() {
  words.clear();
  if (plain.empty() || !FontFor(Language(), ' ')) return;
  UErrorCode status = U_ZERO_ERROR;
  std::unique_ptr<icu::BreakIterator> breaks;
  bool simple = std::all_of(plain.begin(), plain.end(), [](char c) { return uint8_t(c) < 0x80; });
  std::vector<size_t> ends;
  if (simple) {  // Latin text breaks after blanks and hyphens; asking costs far more than looking
    for (size_t i = 0; i < plain.size(); ++i)
      if (plain[i] == '\n' || ((plain[i] == ' ' || plain[i] == '-') && i + 1 < plain.size() && plain[i + 1] != ' '))
        ends.push_back(i + 1);
  } else {
    static std::map<std::string, std::unique_ptr<icu::BreakIterator>> iterators;
    auto& iterator = iterators[Language()];
    if (!iterator)
      iterator.reset(icu::BreakIterator::createLineInstance(icu::Locale(Language().substr(0, 2).c_str()), status));
    UText* utf8 = utext_openUTF8(nullptr, plain.data(), int64_t(plain.size()), &status);
    if (iterator && U_SUCCESS(status)) {
      iterator->setText(utf8, status);
      for (int32_t at = iterator->first(); at != icu::BreakIterator::DONE; at = iterator->next())
        if (at > 0) ends.push_back(size_t(at));
    }
    utext_close(utf8);
  }
  if (ends.empty() || ends.back() != plain.size()) ends.push_back(plain.size());
  size_t from = 0;
  for (size_t end : ends) {
    Word& word = words.emplace_back();
    word.breaks = plain[end - 1] == '\n';
    ShapeWord(from, word.breaks ? end - 1 : end, word);
    from = end;
  }
}

void TextBlock::Layout::ShapeWord(size_t from, size_t to, Word& word) {
  static hb_buffer_t* buffer = hb_buffer_create();
  size_t at = from;
  const Font* font = nullptr;
  while (at < to) {
    // A run has one font and one dress.
    auto dress =
        std::upper_bound(dresses.begin(), dresses.end(), int(at), [](int a, auto& d) { return a < d.first; }) - 1;
    size_t dress_end = dress + 1 == dresses.end() ? to : std::min(to, size_t((dress + 1)->first));
    std::string_view rest = std::string_view(plain).substr(at, dress_end - at);
    font = FontOf(NextCharacter(rest), font);
    while (!rest.empty()) {
      std::string_view after = rest;
      if (FontOf(NextCharacter(after), font) != font) break;
      rest = after;
    }
    size_t end = dress_end - rest.size();
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf8(buffer, plain.data(), int(plain.size()), unsigned(at), int(end - at));
    hb_buffer_guess_segment_properties(buffer);
    hb_shape(font->Shaper(), buffer, nullptr, 0);
    word.right_to_left |= hb_buffer_get_direction(buffer) == HB_DIRECTION_RTL;
    unsigned count = 0;
    auto* infos = hb_buffer_get_glyph_infos(buffer, &count);
    auto* places = hb_buffer_get_glyph_positions(buffer, &count);
    float size = dress->second.size > 0 && style.size > 0 ? dress->second.size / style.size : 1;
    for (unsigned i = 0; i < count; ++i) {
      float advance = (float(places[i].x_advance) / 64 + style.spacing * kEm) * size;
      word.letters.push_back({font, infos[i].codepoint, word.width + float(places[i].x_offset) / 64 * size,
                              float(places[i].y_offset) / 64 * size, advance, size, int(infos[i].cluster),
                              &dress->second});
      word.width += advance;
      word.trailing = plain[infos[i].cluster] == ' ' ? word.trailing + advance : 0;
    }
    at = end;
  }
}

// Fills lines with words from the first on; answers the widest, in pixels at kEm.
float TextBlock::Layout::Break(float factor, float width, std::vector<std::pair<size_t, size_t>>& out) const {
  out.clear();
  float widest = 0, line = 0;
  size_t first = 0;
  for (size_t i = 0; i < words.size(); ++i) {
    float tight = words[i].width - words[i].trailing;
    if (i > first && width > 0 && (line + tight) * factor > width + 0.01f) {
      out.emplace_back(first, i);
      first = i;
      line = 0;
    }
    widest = std::max(widest, line + tight);
    line += words[i].width;
    if (words[i].breaks) {
      out.emplace_back(first, i + 1);
      first = i + 1;
      line = 0;
    }
  }
  if (first < words.size() || out.empty()) out.emplace_back(first, words.size());
  return widest;
}

void TextBlock::Layout::Place() {
  placed.clear();
  std::vector<std::pair<size_t, size_t>> rows;
  float factor = style.size / kEm, smallest = factor * std::min(style.smallest, 1.f);
  float line_height = kLineHeight * style.line_spacing * kEm;
  float widest = Break(factor, 0, rows);  // as few lines as the text asks for
  bool bound = box.x > 0;
  if (bound && widest * factor > box.x) {
    float fit = box.x / widest;
    if (fit >= smallest || !style.wrap) {
      factor = std::max(fit, style.wrap ? smallest : 0.f);
    } else {
      // Wraps, and shrinks only when that is not enough.
      widest = Break(factor, box.x, rows);
      for (int i = 0; i < 12 && factor > smallest; ++i) {
        bool fits = widest * factor <= box.x + 0.5f &&
                    (box.y <= 0 || float(rows.size()) * line_height * factor <= box.y * 1.05f);
        if (fits) break;
        factor = std::max(factor * 0.95f, smallest);
        widest = Break(factor, box.x, rows);
      }
      if (widest * factor > box.x) factor = box.x / widest;  // one word alone is too long
    }
  }
  used = factor * kEm;
  lines = int(rows.size());
  size = {widest * factor, float(rows.size()) * line_height * factor};

  const Font* latin = FontFor(Language(), 'H');
  float cap = latin ? latin->CapHeight() : 0.7f;
  float between = line_height * factor, all = between * float(rows.size() - 1) + cap * used;
  float width = bound ? box.x : size.x, height = box.y > 0 ? box.y : all;
  float base = style.down == Align::Start ? height - cap * used
               : style.down == Align::End ? all - cap * used
                                          : (height + all) / 2 - cap * used;
  for (auto [first, end] : rows) {
    float line = 0;
    for (size_t i = first; i < end; ++i) line += words[i].width;
    if (end > first) line -= words[end - 1].trailing + style.spacing * kEm;
    float room = width - line * factor;
    float pen = style.across == Align::Start ? 0 : style.across == Align::End ? room : room / 2;
    bool reversed = end > first && words[first].right_to_left;
    for (size_t i = first; i < end; ++i) {
      const Word& word = words[reversed ? end - 1 - (i - first) : i];
      for (auto& letter : word.letters) placed.push_back({letter, {pen + letter.x * factor, base + letter.y * factor}});
      pen += word.width * factor;
    }
    base -= between;
  }
  characters.resize(placed.size());
  for (size_t i = 0; i < placed.size(); ++i) {
    characters[i] = {};
    characters[i].at = placed[i].at;
    characters[i].source = placed[i].letter.source;
  }
}

TextBlock::TextBlock() : layout_(std::make_unique<Layout>()) {}
TextBlock::TextBlock(TextBlock&&) noexcept = default;
TextBlock& TextBlock::operator=(TextBlock&&) noexcept = default;
TextBlock::~TextBlock() = default;

void TextBlock::Set(std::string_view text, const TextStyle& style, Vec2 box) {
  Layout& l = *layout_;
  if (l.set && l.text == text && l.style == style && l.box == box) return;
  bool shaped = l.set && l.text == text && l.style.tags == style.tags && l.style.spacing == style.spacing &&
                l.style.size == style.size;
  l.text = text;
  l.style = style;
  l.box = box;
  l.set = true;
  if (!shaped) {
    l.ReadTags();
    l.Shape();
  }
  l.Place();
}
Vec2 TextBlock::Size() const { return layout_->size; }
float TextBlock::UsedSize() const { return layout_->used; }
int TextBlock::LineCount() const { return layout_->lines; }
std::vector<TextBlock::Character>& TextBlock::Characters() { return layout_->characters; }
std::string_view TextBlock::LinkAt(Vec2 point) const {
  const Layout& l = *layout_;
  float factor = l.used / kEm;
  for (auto& p : l.placed) {
    if (p.letter.dress->link < 0) continue;
    Vec2 from = p.at - Vec2{0, l.used * 0.3f};
    if (Rect{from.x, from.y, p.letter.advance * factor, l.used * kLineHeight}.Contains(point))
      return l.links[size_t(p.letter.dress->link)];
  }
  return {};
}

void TextBlock::Paint(Painter& painter, DrawState state, const Mat4& place, Color tint) const {
  const Layout& l = *layout_;
  if (l.placed.empty() || tint.a <= 0) return;
  const TextStyle& style = l.style;
  state.ink = Ink::Text;
  state.texture = GlyphSheet::Picture().get();
  static std::vector<Vertex> corners;
  static std::vector<uint16_t> indices;
  corners.clear();
  indices.clear();
  // How many pixels a unit of the text takes decides how sharp its edges are.
  float pixels = (painter.ToPixels(place.Point({0, 1, 0})) - painter.ToPixels(place.Point({0, 0, 0}))).Length();
  float range = 2 * GlyphSheet::kSpread * l.used / kEm * pixels * (255.f / 256);

  auto pass = [&](float down, float grow, bool ink) {
    for (size_t i = 0; i < l.placed.size(); ++i) {
      auto& p = l.placed[i];
      auto& change = l.characters[i];
      if (!change.visible) continue;
      auto& glyph = GlyphSheet::Find(*p.letter.font, p.letter.glyph);
      if (glyph.width == 0) continue;
      float factor = l.used / kEm * p.letter.size;
      Color top = ink ? style.ink : p.letter.dress->colored ? p.letter.dress->color : style.color;
      Color bottom = ink ? style.ink : p.letter.dress->colored ? p.letter.dress->color : style.below;
      top = top * tint * change.tint;
      bottom = bottom * tint * change.tint;
      Vec2 low = Vec2{glyph.x, glyph.y} * factor, high = low + Vec2{glyph.width, glyph.height} * factor;
      float own = grow + (p.letter.dress->bold && !ink ? 0.02f * l.used * pixels : 0);
      auto color_at = [&](float y) {  // from the base line to the height of capitals
        return PackColor(Lerp(bottom, top, std::clamp(y / (l.used * 0.714f), 0.f, 1.f)));
      };
      auto first = uint16_t(corners.size());
      float sine = 0, cosine = change.scale;
      if (change.turn != 0)
        sine = std::sin(change.turn / kDegrees) * change.scale,
        cosine = std::cos(change.turn / kDegrees) * change.scale;
      Vec2 pen = p.at + change.moved + Vec2{0, down};
      auto put = [&](float x, float y, float u, float v) {
        Vec2 at = pen + Vec2{x * cosine - y * sine, x * sine + y * cosine};
        corners.push_back({place.Point({at.x, at.y, 0}), {u, v}, color_at(y), {range * change.scale, own}});
      };
      put(low.x, low.y, glyph.uv.x, glyph.uv.y);
      put(low.x, high.y, glyph.uv.x, glyph.uv.Top());
      put(high.x, high.y, glyph.uv.Right(), glyph.uv.Top());
      put(high.x, low.y, glyph.uv.Right(), glyph.uv.y);
      for (int k : {0, 1, 2, 2, 3, 0}) indices.push_back(uint16_t(first + k));
      if (corners.size() > 60000) {
        painter.Triangles(state, corners, indices);
        corners.clear();
        indices.clear();
      }
    }
  };
  float weight = style.weight * l.used * pixels, line = style.outline * l.used * pixels;
  if (style.drop > 0) pass(-style.drop * l.used, weight + line, true);
  if (line > 0) pass(0, weight + line, true);
  pass(0, weight, false);
  painter.Triangles(state, corners, indices);
}

Vec2 MeasureText(std::string_view text, const TextStyle& style) {
  TextBlock block;
  TextStyle free = style;
  free.wrap = false;
  block.Set(text, free, {});
  return block.Size();
}
void SetTextLanguage(std::string_view code) { Language() = code; }

namespace {
auto& Styles() {
  static auto* styles = [] {
    auto* made = new std::map<std::string, TextStyle, std::less<>>;
    auto add = [&](const char* name, TextStyle s) {
      if (s.outline > 0) s.spacing = 0.012f;
      (*made)[name] = s;
    };
    Color white, ink = Color::Hex(0x6B3414);
    auto plain = [](Color c, float size, float weight) {
      TextStyle s;
      s.size = size, s.weight = weight, s.color = s.below = c;
      return s;
    };
    auto outlined = [&](float size, float weight, float outline, float drop, Color below, Color line) {
      TextStyle s = plain(white, size, weight);
      s.outline = outline, s.drop = drop, s.below = below, s.ink = line;
      return s;
    };
    Color green = Color::Hex(0x1B5C14), red = Color::Hex(0x7C0F26);
    add("play", outlined(88, 0.020f, 0.075f, 0.060f, Color::Hex(0xF4FFD6), green));
    add("title", outlined(70, 0.018f, 0.075f, 0.065f, Color::Hex(0xFFE3CC), red));
    add("button", outlined(60, 0.018f, 0.075f, 0.055f, white, green));
    add("count", outlined(48, 0.016f, 0.095f, 0.050f, white, ink));
    add("tag", outlined(36, 0.014f, 0.095f, 0.050f, white, Color::Hex(0x9C4A07)));
    add("counter", plain(white, 42, 0.010f));
    add("body", plain(Color::Hex(0x7A4420), 38, 0.004f));
    add("badge", plain(white, 32, 0.012f));
    add("small", plain(Color::Hex(0x5B2A6E), 32, 0.008f));
    return made;
  }();
  return *styles;
}
}  // namespace

void AddTextStyle(std::string_view name, const TextStyle& style) { Styles()[std::string(name)] = style; }
TextStyle FindTextStyle(std::string_view name, std::string_view hue) {
  auto at = Styles().find(name);
  if (at == Styles().end()) at = Styles().find("body");
  TextStyle style = at->second;
  if (!hue.empty()) ParseSetting(std::string(hue) + ".line", style.ink);
  return style;
}

}  // namespace engine
