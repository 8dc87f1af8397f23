#pragma once
#include "engine/draw/text.h"
#include "engine/ui/graphic.h"
#include "engine/ui/layout.h"

namespace engine {

// A text on a canvas. Its font is the name of one of the game's text styles.
class Label : public Graphic, public SizeProvider {
 public:
  Setting<std::string> text;   // "&key.name" is looked up, and again when the language changes
  Setting<bool> plain{false};  // shown as it is, even if it begins with "&key."
  Setting<std::string> font{std::string("body")};
  Setting<std::string> hue;                      // of the outline and the drop shadow
  Setting<Color> text_color{Color{0, 0, 0, 0}};  // replaces the style's colour unless transparent; `color` darkens it
  Setting<float> letters{0};                     // size of the letters; 0: the style's
  Setting<Align> align{Align::Middle};
  Setting<Align> down{Align::Middle};
  Setting<bool> wrap{true};
  Setting<bool> parts{false};  // also breaks words that are longer than a line, since players write such words
  Setting<bool> tags{false};
  Setting<bool> shrink{true};
  Setting<bool> ink{true};  // draws the outline and drop shadow of the style
  Setting<float> lines{1};  // a factor for the distance between lines

  void SetText(std::string_view value);               // shown as it is: names, numbers, finished texts
  void SetKey(std::string_view value);                // "&key.name" is looked up; any other text is shown
  const std::string& Text() const { return shown_; }  // as it is shown, after the look-up
  void SetStyle(std::string_view name, std::string_view hue = "");
  void SetSize(float size);                 // of the letters
  void SetTextColor(Color color);           // in place of the style's; the outline stays
  void SetLanguage(std::string_view code);  // for fonts and line breaks; empty: the game's
  void Restyle();                           // call it after changing settings directly

  TextBlock& Block() const;  // the laid-out text: its size, lines, and characters that code may move, turn and tint
  std::string LinkAt(Vec2 screen) const;  // the href of the link at a point in pixels; empty: no link there
  Vec2 PreferredSize() const override;
  void Paint(Painter& painter, DrawState state, Color tint) const override;

  void OnEnabled() override;
  void OnDisabled() override;

  // Returns the text for "&key.name". The owner of the texts sets this function, and calls LanguageChanged().
  using Lookup = std::string (*)(std::string_view key);
  static void SetLookup(Lookup lookup);
  static void LanguageChanged();

 private:
  void Resolve();
  std::string shown_, spoken_;
  mutable TextStyle style_;
  mutable bool styled_ = false;
  int language_ = 0;  // the language counter when the block was made
  mutable TextBlock block_;
  mutable Vec2 preferred_;
  mutable float preferredFor_ = -1;  // the width that preferred_ was measured for; less than 0: not measured
};

}  // namespace engine
