#pragma once
#include "engine/draw/text.h"
#include "engine/ui/graphic.h"
#include "engine/ui/layout.h"

namespace engine {

// A text on a canvas. Its style is one of the game's, by name.
class Label : public Graphic, public Wishes {
 public:
  Setting<std::string> text;   // "&key.name" is looked up, and again when the language changes
  Setting<bool> plain{false};  // shown as it stands, even "&key.name"
  Setting<std::string> font{std::string("body")};
  Setting<std::string> hue;                      // of the outline
  Setting<Color> text_color{Color{0, 0, 0, 0}};  // clear: the style's. A tint only darkens
  Setting<float> letters{0};                     // their size; 0: the style's
  Setting<Align> align{Align::Middle};
  Setting<Align> down{Align::Middle};
  Setting<bool> wrap{true};
  Setting<bool> parts{false};  // words that are longer than a line, too: players write such
  Setting<bool> tags{false};
  Setting<bool> shrink{true};
  Setting<bool> ink{true};  // the outline and drop, where the style has them
  Setting<float> lines{1};  // a factor for the distance between lines

  void SetText(std::string_view value);               // shown as it stands: names, numbers, finished texts
  void SetKey(std::string_view value);                // "&key.name" is looked up; any other text is shown
  const std::string& Text() const { return shown_; }  // as it is shown
  void SetStyle(std::string_view name, std::string_view hue = "");
  void SetSize(float size);                 // of the letters
  void SetTextColor(Color color);           // in place of the style's; the outline stays
  void SetLanguage(std::string_view code);  // whose letters and line breaks it takes; empty: the game's
  void Restyle();                           // after settings were changed by hand

  TextBlock& Block() const;               // laid out: sizes, lines, characters that code may move, turn and tint
  std::string LinkAt(Vec2 screen) const;  // what <a href=...> says under a point in pixels; empty: no link there
  Vec2 WishedSize() const override;
  void Paint(Painter& painter, DrawState state, Color tint) const override;

  void OnEnabled() override;
  void OnDisabled() override;

  // What "&key.name" stands for. The texts' owner sets it, and tells when the language has changed.
  using Lookup = std::string (*)(std::string_view key);
  static void SetLookup(Lookup lookup);
  static void LanguageChanged();

 private:
  void Resolve();
  std::string shown_, spoken_;
  mutable TextStyle style_;
  mutable bool styled_ = false;
  int language_ = 0;  // in which the block was made
  mutable TextBlock block_;
  mutable Vec2 wish_;
  mutable float wish_for_ = -1;  // the width that the wish is for; less than 0: not known
};

}  // namespace engine
