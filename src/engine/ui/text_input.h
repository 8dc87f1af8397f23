#pragma once
#include "engine/ui/label.h"
#include "engine/ui/touch.h"

namespace engine {

// A line that the player writes. Shows it in the label "Text", and the label "Hint" while it is empty. Where that label
// neither wraps nor shrinks, a long line moves with the caret.
class TextInput : public Component, public TouchHandler {
 public:
  Setting<int32_t> limit{0};  // in 16-bit units; 0: none
  Setting<bool> secret{false};
  Event<const std::string&> Changed, Entered;
  Callback<bool(char32_t)> allows;  // asked for every character; none: all but control characters

  const std::string& Text() const { return text_; }
  void SetText(std::string_view text);  // cut and filtered like typed text
  void Type(std::string_view text);     // where the caret stands
  void Compose(std::string_view text);  // shown there, and no part of the text yet
  void Press(Key key);

  uint32_t Wants() const override { return kClick | kSelect; }
  void OnClick(const Touch&) override { Touches::Select(node()); }
  void OnSelected(bool selected) override;
  void OnCreated() override { Show(); }
  void OnDisabled() override;
  static void (*keyboard)(bool shown);  // shows the device's keyboard

 private:
  void Show();
  void Follow(Label& label, size_t caret);
  void Take(std::string text, size_t caret);
  std::string Allowed(std::string_view text) const;
  std::string text_, composed_;
  size_t caret_ = 0;  // in bytes
  float from_ = 0;    // what lies left of it is out of sight
  bool selected_ = false;
};

}  // namespace engine
