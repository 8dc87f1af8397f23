#include "ui/widgets/scroll_number.h"

#include <cmath>

#include "config/filled_text.h"
#include "engine/data/text.h"

using namespace engine;

void ScrollNumberView::ToValue(int32_t value, float seconds) {
  int32_t from = 0;
  ParseNumber(text_->Text(), from);
  key_.clear();
  Run(from, value, seconds);
}
void ScrollNumberView::ToValueWithLocal(std::string key, int32_t from, int32_t to, float seconds) {
  key_ = std::move(key);
  Run(from, to, seconds);
}
void ScrollNumberView::SetValue(int32_t value) { SetValue("", value); }
void ScrollNumberView::SetValue(std::string key, int32_t value) {
  KillTweener();
  key_ = std::move(key);
  Show(value);
}
void ScrollNumberView::Run(int32_t from, int32_t to, float seconds) {
  KillTweener();
  // Animates the remaining difference, because a float can't hold all digits of large numbers.
  tweener_ = Count(1, 0, seconds, {this, [this, from, to](float left) {
                                     Show(to - int32_t(std::lround(double(int64_t(to) - from) * left)));
                                   }});
}
void ScrollNumberView::Show(int32_t value) {
  std::string number = std::to_string(value);
  text_->SetText(key_.empty() ? number : FilledText(key_, number));
}
void ScrollNumberView::OnViewDestroy() {
  KillTweener();
  UIView::OnViewDestroy();
}
