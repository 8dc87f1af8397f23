#include "engine/ui/label.h"

#include "engine/ui/canvas.h"

namespace engine {

GAME_COMPONENT(Label);

namespace {
Label::Lookup lookup = nullptr;
int language = 0;  // increases with every change of the language
std::vector<Label*>& Shown() {
  static auto* shown = new std::vector<Label*>;
  return *shown;
}
}  // namespace

void Label::SetLookup(Lookup look) { lookup = look; }
void Label::LanguageChanged() {
  ++language;
  for (size_t i = 0; i < Shown().size(); ++i) Shown()[i]->Resolve();
}

void Label::OnEnabled() {
  Shown().push_back(this);
  Resolve();
}
void Label::OnDisabled() {
  // Search from the end, because what was shown last usually goes first.
  for (size_t i = Shown().size(); i-- > 0;)
    if (Shown()[i] == this) return void(Shown().erase(Shown().begin() + ptrdiff_t(i)));
}

void Label::Resolve() {
  bool lookedUp = lookup && !plain && (*text).starts_with("&key.");
  if (language_ != language) {  // fonts and line breaks differ, even if the text stays the same
    language_ = language;
    block_ = {};
    Restyle();
  }
  if (!lookedUp && shown_ == *text) return;
  std::string now = lookedUp ? lookup(*text) : *text;
  if (now == shown_) return;
  shown_ = std::move(now);
  preferredFor_ = -1;
  LayoutGroup::Changed(*node());
}
void Label::Restyle() {
  styled_ = false;
  preferredFor_ = -1;
  LayoutGroup::Changed(*node());
}
void Label::SetText(std::string_view value) {
  if (plain && *text == value) return;
  plain = true;
  text = std::string(value);
  Resolve();
}
void Label::SetKey(std::string_view value) {
  if (!plain && *text == value) return;
  plain = false;
  text = std::string(value);
  Resolve();
}
void Label::SetStyle(std::string_view name, std::string_view ofHue) {
  font = std::string(name);
  hue = std::string(ofHue);
  Restyle();
}
void Label::SetSize(float size) {
  letters = size;
  Restyle();
}
void Label::SetTextColor(Color c) {
  text_color = c;
  styled_ = false;
}

void Label::SetLanguage(std::string_view code) {
  spoken_ = code;
  Restyle();
}

TextBlock& Label::Block() const {
  if (!styled_) {
    styled_ = true;
    style_ = FindTextStyle(*font, *hue);
    if (*letters > 0) style_.size = letters;
    if ((*text_color).a > 0) style_.color = style_.below = text_color;
    style_.across = align;
    style_.down = down;
    style_.wrap = wrap;
    style_.parts = parts;
    style_.tags = tags;
    style_.lineSpacing = lines;
    style_.language = spoken_;
    if (!shrink) style_.smallest = 1;
    if (!ink) style_.outline = style_.drop = 0;
  }
  block_.Set(shown_, style_, node()->Rectangle() ? node()->Rectangle()->Size() : Vec2());
  return block_;
}
Vec2 Label::PreferredSize() const {
  // A wrapping text keeps its width and asks only for a height. Any other asks for the size that it needs.
  float width = wrap && node()->Rectangle() ? node()->Rectangle()->Size().x : 0;
  if (preferredFor_ != width) {
    Block();
    TextBlock free;
    TextStyle style = style_;
    style.smallest = 1;
    free.Set(shown_, style, {width, 0});
    preferred_ = wrap ? Vec2{-1, free.Size().y} : free.Size();
    preferredFor_ = width;
  }
  return preferred_;
}
std::string Label::LinkAt(Vec2 screen) const {
  Vec2 local;
  if (!node()->Rectangle() || !ScreenToLocal(*node(), screen, local)) return {};
  Rect area = node()->Rectangle()->Area();
  return std::string(Block().LinkAt(local - Vec2{area.x, area.y}));
}
void Label::Paint(Painter& painter, DrawState state, Color tint) const {
  if (shown_.empty() || !node()->Rectangle()) return;
  TextBlock& block = Block();
  Rect area = node()->Rectangle()->Area();
  Mat4 place = node()->World();
  Vec3 corner = place.Point({area.x, area.y});
  place.m[12] = corner.x, place.m[13] = corner.y, place.m[14] = corner.z;
  block.Paint(painter, state, place, *color * tint);
}

}  // namespace engine
