#pragma once
#include "engine/draw/text.h"
#include "engine/ui/graphic.h"
#include "engine/ui/layout.h"

namespace engine {

// A text on a canvas. Its style is one of the game's, by name.
class Label : public Graphic, public Wishes, public SizeListener {
 public:
  Setting<std::string> text;  // "&key.name" is looked up, and again when the language changes
  Setting<std::string> font{std::string("body")};
  Setting<std::string> hue;   // of the outline
  Setting<float> letters{0};  // their size; 0: the style's
  Setting<Align> align{Align::Middle};
  Setting<Align> down{Align::Middle};
  Setting<bool> wrap{true};
  Setting<bool> tags{false};
  Setting<bool> shrink{true};
  Setting<bool> ink{true};  // the outline and drop, where the style has them
  Setting<float> lines{1};  // a factor for the distance between lines

  void SetText(std::string_view value);
  const std::string& Text() const { return shown_; }  // as it is shown
  void SetStyle(std::string_view name, std::string_view hue = "");
  void SetSize(float size);            // of the letters
  void SetTextColor(Color color);      // in place of the style's
  void Restyle() { styled_ = false; }  // after settings were changed by hand

  TextBlock& Block() const;  // laid out: sizes, characters that code may move, links
  Vec2 WishedSize() const override;
  void Paint(Painter& painter, DrawState state, Color tint) const override;

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnSized() override {}

  // What "&key.name" stands for. The texts' owner sets it, and tells when the language has changed.
  using Lookup = std::string (*)(std::string_view key);
  static void SetLookup(Lookup lookup);
  static void LanguageChanged();

 private:
  void Resolve();
  std::string shown_;
  mutable TextStyle style_;
  mutable bool styled_ = false;
  bool own_color_ = false;
  Color text_color_;
  mutable TextBlock block_;
};

}  // namespace engine
