#include "engine/ui/text_input.h"

#include <unicode/brkiter.h>

#include <algorithm>
#include <memory>

#include "engine/data/text.h"

namespace engine {

GAME_COMPONENT(TextInput);

void (*TextInput::keyboard)(bool) = nullptr;

namespace {
// Returns where the next or previous character begins, as people see it: a flag or a letter with its marks is one.
size_t Step(const std::string& text, size_t from, bool back) {
  UErrorCode status = U_ZERO_ERROR;
  static const std::unique_ptr<icu::BreakIterator> breaker(
      icu::BreakIterator::createCharacterInstance(icu::Locale::getRoot(), status));
  UText* shown = utext_openUTF8(nullptr, text.data(), int64_t(text.size()), &status);
  if (!breaker || U_FAILURE(status)) return back ? 0 : text.size();
  breaker->setText(shown, status);
  int32_t at = back ? breaker->preceding(int32_t(from)) : breaker->following(int32_t(from));
  utext_close(shown);
  return at != icu::BreakIterator::DONE ? size_t(at) : back ? 0 : text.size();
}
}  // namespace

std::string TextInput::Allowed(std::string_view text) const {
  std::string allowed;
  while (!text.empty())
    if (char32_t c = NextCharacter(text); c >= 32 && c != 127 && (!allows || allows(c))) AppendCharacter(allowed, c);
  return allowed;
}
void TextInput::SetText(std::string_view text) {
  std::string allowed = Allowed(text);
  if (limit > 0) allowed = CutUtf16(allowed, size_t(*limit));
  const size_t end = allowed.size();
  Take(std::move(allowed), end);
}
void TextInput::Type(std::string_view text) {
  std::string added = Allowed(text);
  if (limit > 0) added = CutUtf16(added, size_t(*limit) - std::min(size_t(*limit), Utf16Length(text_)));
  composed_.clear();
  Take(text_.substr(0, caret_) + added + text_.substr(caret_), caret_ + added.size());
}
// Reports only real changes, because a listener may set the text that it has just received.
void TextInput::Take(std::string text, size_t caret) {
  caret_ = caret;
  const bool changed = text != text_;
  text_ = std::move(text);
  Show();
  if (changed) Changed(text_);
}
void TextInput::Compose(std::string_view text) {
  composed_ = text;
  Show();
}
void TextInput::Press(Key key) {
  switch (key) {
    case Key::Backspace: {
      const size_t from = Step(text_, caret_, true);
      return Take(text_.substr(0, from) + text_.substr(caret_), from);
    }
    case Key::Left:
    case Key::Right:
      caret_ = Step(text_, caret_, key == Key::Left);
      return Show();
    case Key::Enter:
      Touches::Select(nullptr);
      return Entered(text_);
    case Key::Escape:
      return Touches::Select(nullptr);
  }
}
void TextInput::OnSelected(bool selected) {
  selected_ = selected;
  caret_ = text_.size();
  composed_.clear();
  if (keyboard) keyboard(selected);
  Show();
}
void TextInput::OnDisabled() {
  if (selected_) Touches::Select(nullptr);
}
void TextInput::Show() {
  if (auto label = node()->Find<Label>("Text")) {
    auto part = [this](std::string_view text) {
      return secret ? std::string(Utf16Length(text), '*') : std::string(text);
    };
    const std::string_view text = text_;
    const std::string before = part(text.substr(0, caret_)) + composed_;
    label->SetText(before + (selected_ ? "|" : "") + part(text.substr(caret_)));
    if (!label->wrap && !label->shrink && label->node()->Rectangle()) Follow(*label, selected_ ? before.size() : 0);
  }
  if (auto hint = node()->Find("Hint")) hint->SetActive(text_.empty() && !selected_);
}
void TextInput::Follow(Label& label, size_t caret) {
  auto& letters = label.Block().Characters();
  const float room = label.node()->Rectangle()->Size().x, length = label.Block().Size().x;
  if (room < 1 || length <= room) return void(from_ = 0);
  const float first = letters.front().at.x;
  auto begin = [&](size_t i) { return i < letters.size() ? letters[i].at.x - first : length; };
  for (size_t i = 0; i < letters.size(); ++i)
    if (size_t(letters[i].source) == caret) from_ = std::min(std::max(from_, begin(i + 1) - room), begin(i));
  from_ = std::clamp(from_, 0.f, length - room);
  for (size_t i = 0; i < letters.size(); ++i) {
    letters[i].moved.x = -first - from_;
    letters[i].visible = begin(i) > from_ - 1 && begin(i + 1) < from_ + room + 1;
  }
}

}  // namespace engine
