#include "engine/ui/label.h"

#include <algorithm>

namespace engine {

GAME_COMPONENT(Label);

namespace {
Label::Lookup lookup = nullptr;
std::vector<Label*>& Shown() {
  static auto* shown = new std::vector<Label*>;
  return *shown;
}
}  // namespace

void Label::SetLookup(Lookup look) { lookup = look; }
void Label::LanguageChanged() {
  for (size_t i = 0; i < Shown().size(); ++i) {
    Shown()[i]->block_ = {};
    Shown()[i]->Resolve();
  }
}

void Label::OnCreated() { Resolve(); }
void Label::OnEnabled() {
  Shown().push_back(this);
  Resolve();
}
void Label::OnDisabled() { std::erase(Shown(), this); }

void Label::Resolve() {
  const std::string& value = *text;
  std::string now = value.starts_with("&key.") && lookup ? lookup(value) : value;
  if (now == shown_) return;
  shown_ = std::move(now);
  LayoutGroup::Changed(*node());
}
void Label::SetText(std::string_view value) {
  if (*text == value) return;
  text = std::string(value);
  Resolve();
}
void Label::SetStyle(std::string_view name, std::string_view of_hue) {
  font = std::string(name);
  hue = std::string(of_hue);
  styled_ = false;
}
void Label::SetSize(float size) {
  letters = size;
  styled_ = false;
}
void Label::SetTextColor(Color c) {
  text_color_ = c;
  own_color_ = true;
  styled_ = false;
}

TextBlock& Label::Block() const {
  if (!styled_) {
    styled_ = true;
    style_ = FindTextStyle(*font, *hue);
    if (*letters > 0) style_.size = letters;
    if (own_color_) style_.color = style_.below = text_color_;
    style_.across = align;
    style_.down = down;
    style_.wrap = wrap;
    style_.tags = tags;
    style_.line_spacing = lines;
    if (!shrink) style_.smallest = 1;
    if (!ink) style_.outline = style_.drop = 0;
  }
  block_.Set(shown_, style_, node()->Rectangle() ? node()->Rectangle()->Size() : Vec2());
  return block_;
}
Vec2 Label::WishedSize() const {
  Block();
  TextBlock free;
  TextStyle style = style_;
  style.smallest = 1;
  // A wrapping text keeps its width and wishes for height; another takes the width that it needs.
  float width = wrap && node()->Rectangle() ? node()->Rectangle()->Size().x : 0;
  free.Set(shown_, style, {width, 0});
  return wrap ? Vec2{-1, free.Size().y} : free.Size();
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
