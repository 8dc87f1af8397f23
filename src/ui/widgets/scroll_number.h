#pragma once
#include "engine/motion/tween.h"
#include "engine/ui/label.h"
#include "ui/view.h"

// A number that counts up or down to its new value. Belongs on a label.
class ScrollNumberView : public UIView {
 public:
  void ToValue(int32_t value, float seconds = 0.5f);  // from the value that it shows
  // The same in a text with a placeholder for the number.
  void ToValueWithLocal(std::string key, int32_t from, int32_t to, float seconds = 0.5f);
  void SetValue(int32_t value);
  void SetValue(std::string key, int32_t value);
  void KillTweener() { tweener_.Kill(); }
  void OnViewDestroy() override;

 private:
  void Run(int32_t from, int32_t to, float seconds);
  void Show(int32_t value);
  std::string key_;  // empty: shows only the number
  engine::Tween tweener_;
  Bound<engine::Label> text_{this, ""};
};
