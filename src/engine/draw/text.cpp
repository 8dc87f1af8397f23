#include "engine/draw/text.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/draw/font.h"
#include "engine/draw/quads.h"
#include "engine/draw/shaped_text.h"

namespace engine {
namespace {

constexpr float kEm = GlyphSheet::kEm;
constexpr float kLineHeight = 1.22f;  // relative to the font size
constexpr float kThaiLines = 1.42f;   // the distance of Thai lines, which need room for marks above and below
constexpr float kCapitals = 0.714f;   // the height of capital letters, where gradients end
constexpr float kBold = 0.02f;        // how much thicker bold letters are

std::string& Language() {
  static std::string language = "en";
  return language;
}

// Thai letters are U+0E00 to U+0E7F.
bool IsThai(std::string_view text) { return text.find("\xE0\xB8") != text.npos || text.find("\xE0\xB9") != text.npos; }

struct Row {
  size_t first, end;  // words
};

}  // namespace

struct TextBlock::Layout {
  std::string text;
  TextStyle style;
  Vec2 box;
  bool set = false;

  TaggedText tagged;
  ShapedText shaped;
  std::vector<Row> rows;
  std::vector<uint32_t> letters;  // the index in `shaped` for each of the characters
  std::vector<Character> characters;
  float longest = 0;                 // longer words have been split
  float widest = 0;                  // width of the widest row, in pixels at kEm
  float factor = 0;                  // converts these pixels to units
  float rowHeight = 0, nextRow = 0;  // also in pixels at kEm
  Vec2 size;

  float Height(size_t count) const { return rowHeight + nextRow * float(count - 1); }  // of this many rows
  void Break(float width);
  void Fit();
  void Balance();
  void Place();
  float PlaceRow(const Row& row, Vec2 pen);
  std::vector<uint32_t> PiecesInOrder(const Row& row) const;
  float Width(const Row& row) const;
  // One pass over all letters. Measures are relative to the font size.
  struct Pass {
    float down = 0, grow = 0;
    std::optional<Color> ink;  // the colour of an outline or drop shadow; nullopt: paints the letters themselves
  };
  void PaintLetters(Quads& to, Color tint, float pixels, const Pass& pass) const;
};

// Distributes the words to rows of at most this width; 0: no limit.
void TextBlock::Layout::Break(float width) {
  rows.clear();
  widest = 0;
  float line = 0;
  size_t first = 0;
  const auto& words = shaped.Words();
  for (size_t i = 0; i < words.size(); ++i) {
    float tight = words[i].width - words[i].blanks + words[i].hyphen;
    if (i > first && width > 0 && line + tight > width) {
      rows.push_back({first, i});
      first = i;
      line = 0;
    }
    widest = std::max(widest, line + tight);
    line += words[i].width;
    if (!words[i].endsLine) continue;
    rows.push_back({first, i + 1});
    first = i + 1;
    line = 0;
  }
  if (first < words.size() || rows.empty()) rows.push_back({first, words.size()});
}

// Chooses the line breaks and the font size. A text that is too long for one line takes as many lines as its box has
// room for, and shrinks only if that isn't enough. If there is room for a single line only, it shrinks first, and wraps
// when it would become too small.
void TextBlock::Layout::Fit() {
  factor = style.size / kEm;
  rowHeight = kLineHeight * style.lineSpacing * kEm;
  nextRow = IsThai(text) ? kThaiLines * style.lineSpacing * kEm : rowHeight;
  Break(0);
  if (box.x <= 0 || widest * factor <= box.x + 0.01f) return;
  float smallest = factor * std::clamp(style.smallest, 0.f, 1.f), fit = box.x / widest;
  const bool lines = style.wrap && box.y * 1.05f >= Height(2) * factor;
  if (!style.wrap && style.smallest >= 1) return;  // keeps its size, though it is longer than its box
  if ((fit >= smallest && !lines) || !style.wrap) {
    factor = fit;
    return;
  }
  constexpr float kStep = 0.95f;
  for (;; factor = std::max(factor * kStep, smallest)) {
    Break(box.x / factor + 0.01f);
    bool high = box.y > 0 && Height(rows.size()) * factor > box.y * 1.05f;
    if ((!high && widest * factor <= box.x + 0.5f) || factor <= smallest) break;
  }
  if (widest * factor > box.x) factor = box.x / widest;  // a single word is too long
  if (fit >= factor) {                                   // in one line, it would be larger after all
    factor = fit;
    return Break(0);
  }
  Balance();
}

// Makes centred lines about equally long, which looks best.
void TextBlock::Layout::Balance() {
  if (style.across != Align::Middle || rows.size() < 2 || rows.size() > 4) return;
  size_t count = rows.size();
  float enough = box.x / factor + 0.01f, less = enough / 2;
  for (int i = 0; i < 6; ++i) {
    float middle = (enough + less) / 2;
    Break(middle);
    (rows.size() > count || widest > middle ? less : enough) = middle;
  }
  Break(enough);
}

float TextBlock::Layout::Width(const Row& row) const {
  const auto& words = shaped.Words();
  float width = 0;
  for (size_t i = row.first; i < row.end; ++i) width += words[i].width;
  if (row.end > row.first && width > 0)
    width += words[row.end - 1].hyphen - words[row.end - 1].blanks - style.spacing * kEm;
  return width;
}

// Returns the pieces of a row in the order in which they are seen, from left to right.
std::vector<uint32_t> TextBlock::Layout::PiecesInOrder(const Row& row) const {
  const auto& pieces = shaped.Pieces();
  const auto& words = shaped.Words();
  std::vector<uint32_t> order;
  for (size_t w = row.first; w < row.end; ++w)
    for (uint32_t p = words[w].first; p < words[w].end; ++p) order.push_back(p);
  int highest = 0;
  for (uint32_t p : order) highest = std::max<int>(highest, pieces[p].level);
  for (int level = highest; level > 0; --level)
    for (size_t i = 0; i < order.size(); ++i) {
      size_t end = i;
      while (end < order.size() && pieces[order[end]].level >= level) ++end;
      std::reverse(order.begin() + ptrdiff_t(i), order.begin() + ptrdiff_t(end));
      i = end;
    }
  return order;
}

float TextBlock::Layout::PlaceRow(const Row& row, Vec2 pen) {
  auto put = [&](const ShapedText::Piece& piece) {
    float x = 0;
    for (uint32_t i = piece.first; i < piece.end; ++i) {
      const auto& letter = shaped.Letters()[i];
      Character& character = characters.emplace_back();
      character.at = pen + Vec2{x + letter.x, letter.y} * factor;
      character.source = int(letter.source);
      letters.push_back(i);
      x += letter.advance;
    }
    pen.x += x * factor;
  };
  const auto& pieces = shaped.Pieces();
  const auto& words = shaped.Words();
  if (row.first == row.end) return pen.x;
  if (!shaped.BothWays()) {
    for (size_t w = row.first; w < row.end; ++w)
      for (uint32_t p = words[w].first; p < words[w].end; ++p) put(pieces[p]);
    if (const auto& last = words[row.end - 1]; last.hyphen > 0) put(pieces[last.end]);
    return pen.x;
  }
  auto order = PiecesInOrder(row);
  // If a line is written from right to left, the blanks at its end hang over its left edge.
  if (!order.empty() && order[0] == words[row.end - 1].end - 1 && pieces[order[0]].level & 1)
    pen.x -= words[row.end - 1].blanks * factor;
  for (uint32_t p : order) put(pieces[p]);
  return pen.x;
}

void TextBlock::Layout::Place() {
  characters.clear();
  letters.clear();
  Fit();
  float used = factor * kEm, between = nextRow * factor;
  size = {widest * factor, Height(rows.size()) * factor};
  const Font* latin = FontFor(Language(), 'H');
  float capitals = (latin ? latin->CapHeight() : kCapitals) * used;
  float all = between * float(rows.size() - 1) + capitals;  // from the last base line to the first line's top
  float width = box.x > 0 ? box.x : size.x, height = box.y > 0 ? box.y : all;
  float top = style.down == Align::Start ? height : style.down == Align::End ? all : (height + all) / 2;
  for (size_t i = 0; i < rows.size(); ++i) {
    float room = width - Width(rows[i]) * factor;
    float pen = style.across == Align::Start ? 0 : style.across == Align::End ? room : room / 2;
    PlaceRow(rows[i], {pen, top - capitals - between * float(i)});
  }
}

TextBlock::TextBlock() : layout_(std::make_unique<Layout>()) {}
TextBlock::TextBlock(TextBlock&&) noexcept = default;
TextBlock& TextBlock::operator=(TextBlock&&) noexcept = default;
TextBlock::~TextBlock() = default;

void TextBlock::Set(std::string_view text, const TextStyle& style, Vec2 box) {
  Layout& l = *layout_;
  if (l.set && l.text == text && l.style == style && l.box == box) return;
  // A word that is only a little too long shrinks instead.
  const float longest = style.parts && box.x > 0 ? box.x * kEm / (style.size * style.smallest) : 0;
  bool shaped = l.set && l.text == text && l.longest == longest && l.style.tags == style.tags &&
                l.style.spacing == style.spacing && l.style.language == style.language &&
                (l.style.size == style.size || !style.tags);
  l.text = text;
  l.style = style;
  l.box = box;
  l.longest = longest;
  l.set = true;
  if (!shaped) {
    l.tagged = style.tags ? ReadTags(text, style.size) : WithoutTags(text);
    l.shaped.Shape(l.tagged, style.language.empty() ? Language() : style.language, style.spacing, longest);
  }
  l.Place();
}
Vec2 TextBlock::Size() const { return layout_->size; }
float TextBlock::UsedSize() const { return layout_->factor * kEm; }
int TextBlock::LineCount() const { return int(layout_->rows.size()); }
std::vector<TextBlock::Character>& TextBlock::Characters() { return layout_->characters; }

std::string_view TextBlock::LinkAt(Vec2 point) const {
  const Layout& l = *layout_;
  float used = UsedSize();
  for (size_t i = 0; i < l.letters.size(); ++i) {
    const auto& letter = l.shaped.Letters()[l.letters[i]];
    int link = l.tagged.dresses[letter.dress].link;
    Vec2 from = l.characters[i].at - Vec2{0, used * 0.3f};
    if (link >= 0 && Rect{from.x, from.y, letter.advance * l.factor, used * kLineHeight}.Contains(point))
      return l.tagged.links[size_t(link)];
  }
  return {};
}

namespace {
// Returns the turn and scale of a character as a cosine and a sine, for Quads::Add.
Vec2 TurnOf(const TextBlock::Character& c) {
  if (c.turn == 0) return {c.scale, 0};
  return Vec2{std::cos(c.turn / kDegrees), std::sin(c.turn / kDegrees)} * c.scale;
}
}  // namespace

void TextBlock::Layout::PaintLetters(Quads& to, Color tint, float pixels, const Pass& pass) const {
  const float used = factor * kEm, thick = used * pixels;
  const float range = 2 * GlyphSheet::kSpread * factor * pixels * (255.f / 256);
  for (size_t i = 0; i < letters.size(); ++i) {
    const auto& letter = shaped.Letters()[letters[i]];
    const Character& character = characters[i];
    if (!letter.glyph || !character.visible || !GlyphSheet::Ready(*letter.glyph)) continue;
    const GlyphSheet::Glyph& glyph = *letter.glyph;
    const Dress& dress = tagged.dresses[letter.dress];
    float scale = factor * letter.size;
    Rect area{glyph.x * scale, glyph.y * scale, glyph.width * scale, glyph.height * scale};
    Color top = pass.ink ? *pass.ink : dress.colored ? dress.color : style.color;
    Color bottom = pass.ink ? *pass.ink : dress.colored ? dress.color : style.below;
    Color own = tint * character.tint;
    uint32_t low = PackColor(bottom * own), high = low;
    if (top != bottom) {  // the gradient runs from the base line to the height of capitals
      auto at = [&](float y) {
        return PackColor(Lerp(bottom, top, std::clamp(y / (used * kCapitals), 0.f, 1.f)) * own);
      };
      low = at(area.y);
      high = at(area.Top());
    }
    Rect uv = glyph.uv;
    uv.x += float(glyph.sheet);  // the whole part is the number of the sheet
    float thicker = ((glyph.font->Dense() ? 0 : style.weight) + (dress.bold ? kBold : 0)) * thick;
    to.Add(character.at + character.moved + Vec2{0, pass.down * used}, TurnOf(character), area,
           {uv, low, high, {range * letter.size * character.scale, pass.grow * thick + thicker}});
  }
}

void TextBlock::Paint(Painter& painter, DrawState state, const Mat4& place, Color tint) const {
  const Layout& l = *layout_;
  const TextStyle& style = l.style;
  if (l.letters.empty() || tint.a <= 0) return;
  DrawState plain = state;
  state.ink = Ink::Text;
  state.texture = GlyphSheet::Picture().get();
  // The number of pixels per unit of the text decides how sharp its edges are.
  float pixels = (painter.ToPixels(place.Point({0, 1, 0})) - painter.ToPixels(place.Point({0, 0, 0}))).Length();
  Quads letters(painter, state, place);
  constexpr uint32_t kSteel = 0x3F5379;
  const Color ink = state.grey > 0 ? Color::Hex(kSteel) : style.ink;
  if (style.drop > 0) l.PaintLetters(letters, tint, pixels, {-style.drop, style.outline, ink});
  if (style.outline > 0) l.PaintLetters(letters, tint, pixels, {0, style.outline, ink});
  l.PaintLetters(letters, tint, pixels, {});
  letters.Flush();
  if (!l.tagged.pictures.empty()) PaintPictures(painter, plain, place, tint);
}

void TextBlock::PaintPictures(Painter& painter, DrawState state, const Mat4& place, Color tint) const {
  const Layout& l = *layout_;
  for (size_t i = 0; i < l.letters.size(); ++i) {
    const auto& letter = l.shaped.Letters()[l.letters[i]];
    const Character& character = l.characters[i];
    if (letter.glyph || !character.visible) continue;
    const auto& picture = l.tagged.pictures[size_t(l.tagged.dresses[letter.dress].picture)];
    const Sprite& sprite = *picture.sprite;
    // The picture is centred on the middle of capital letters.
    Vec2 size = picture.size * UsedSize(), scale = size / std::max(sprite.size.x, 1.f);
    scale.y = size.y / std::max(sprite.size.y, 1.f);
    Rect area{sprite.drawn.x * scale.x, sprite.drawn.y * scale.y + (kCapitals * UsedSize() - size.y) / 2,
              sprite.drawn.width * scale.x, sprite.drawn.height * scale.y};
    uint32_t color = PackColor(tint * character.tint);
    state.texture = sprite.texture.get();
    Quads(painter, state, place)
        .Add(character.at + character.moved, TurnOf(character), area, {sprite.uv, color, color, {}});
  }
}

void SetTextLanguage(std::string_view code) { Language() = code; }

}  // namespace engine
