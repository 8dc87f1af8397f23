#include "engine/ui/text_input.h"

#include "engine/data/text.h"

namespace engine {

GAME_COMPONENT(TextInput);

void (*TextInput::keyboard)(bool) = nullptr;

void TextInput::SetText(std::string_view text) {
  text_.clear();
  Type(text);
  Show();
}
void TextInput::Type(std::string_view text) {
  std::string before = text_;
  while (!text.empty()) {
    char32_t c = NextCharacter(text);
    if (c < 32 || c == 127 || (allows && !allows(c))) continue;
    AppendCharacter(text_, c);
  }
  if (limit > 0) text_ = std::string(CutUtf16(text_, size_t(*limit)));
  if (text_ == before) return;
  Show();
  Changed(text_);
}
void TextInput::Press(Key key) {
  if (key == Key::Backspace && !text_.empty()) {
    size_t last = text_.size() - 1;
    while (last > 0 && uint8_t(text_[last]) >> 6 == 2) --last;
    text_.resize(last);
    Show();
    Changed(text_);
  } else if (key == Key::Enter) {
    Touches::Select(nullptr);
    Entered(text_);
  } else if (key == Key::Escape) {
    Touches::Select(nullptr);
  }
}
void TextInput::OnSelected(bool selected) {
  selected_ = selected;
  if (keyboard) keyboard(selected);
  Show();
}
void TextInput::OnDisabled() {
  if (selected_) Touches::Select(nullptr);
}
void TextInput::Show() {
  if (auto label = node()->Find<Label>("Text")) {
    std::string shown = secret ? std::string(Utf16Length(text_), '*') : text_;
    label->SetText(selected_ ? shown + "|" : shown);
  }
  if (auto hint = node()->Find("Hint")) hint->SetActive(text_.empty() && !selected_);
}

}  // namespace engine
