#include "config/localize_rich_text.h"

#include "engine/data/numbers.h"
#include "engine/data/text.h"
#include "engine/scene/node.h"
#include "engine/ui/label.h"

using namespace engine;

GAME_COMPONENT(LocalizeRichText);

Ref<Label> LocalizeRichText::TmpText() const { return node()->Get<Label>(); }

void AbstractLocalize::SetTerm(std::string_view key) {
  Term = std::string(key);
  Localize();
}
void LocalizeRichText::Localize() {
  auto label = TmpText();
  std::string_view key = Trim(*Term);
  if (label && !key.empty()) label->SetKey(key.starts_with("&key") ? std::string(key) : "&key." + std::string(key));
}
void LocalizeRichText::SetText(std::string_view text) {
  if (auto label = TmpText()) label->SetText(text);
}
std::string LocalizeRichText::GetText() const {
  auto label = TmpText();
  return label ? label->Text() : "";
}

void LocalizeRichText::SetFont(std::string_view code) {
  if (auto label = TmpText()) label->SetLanguage(code);
}

void LocalizeRichText::SetColor(Color color) {
  if (auto label = TmpText()) label->color = color;
}
Color LocalizeRichText::GetColor() const {
  auto label = TmpText();
  return label ? *label->color : Color{1, 1, 1, 1};
}
void LocalizeRichText::SetAlpha(float alpha) {
  if (auto label = TmpText()) label->SetAlpha(alpha);
}

void LocalizeRichText::DoFade(float end, float seconds, Callback<void()> done) {
  Fade(end, ToInteger<int32_t>(seconds * 30), std::move(done)).Detach();
}
Task<> LocalizeRichText::Fade(float end, int steps, Callback<void()> done) {
  float start = end > 0 ? 0 : 1, step = steps ? (end - GetColor().a) / float(steps) : 0;
  int number = ++fades_;
  for (int i = 0; i <= steps; ++i) {
    if (number != fades_) co_return;
    SetAlpha(i == steps ? end : start + step * float(i));
    co_await EndOfFrame{};
  }
  done();
}
