#pragma once
#include "engine/ui/label.h"
#include "engine/ui/touch.h"

namespace engine {

// A line of text that the player types. The label "Text" shows it; the node "Hint" is visible while it is empty and not
// selected. If the label neither wraps nor shrinks, a long line scrolls with the caret.
class TextInput : public Component, public TouchHandler {
 public:
  Setting<int32_t> limit{0};  // in UTF-16 units; 0: unlimited
  Setting<bool> secret{false};
  Event<const std::string&> Changed, Entered;
  Callback<bool(char32_t)> allows;  // asked for each character; null: allows all. Control characters are never allowed

  const std::string& Text() const { return text_; }
  void SetText(std::string_view text);  // shortened and filtered like typed text
  void Type(std::string_view text);     // inserts it at the caret
  void Compose(std::string_view text);  // shows unfinished input at the caret, which isn't part of the text yet
  void Press(Key key);

  uint32_t Wants() const override { return kClick | kSelect; }
  void OnClick(const Touch&) override { Touches::Select(node()); }
  void OnSelected(bool selected) override;
  void OnCreated() override { Show(); }
  void OnDisabled() override;
  static void (*keyboard)(bool shown);  // shows or hides the device's keyboard

 private:
  void Show();
  void Follow(Label& label, size_t caret);
  void Take(std::string text, size_t caret);
  std::string Allowed(std::string_view text) const;
  std::string text_, composed_;
  size_t caret_ = 0;  // in bytes
  float from_ = 0;    // how far the line is scrolled to the left
  bool selected_ = false;
};

}  // namespace engine
