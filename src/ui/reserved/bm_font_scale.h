#pragma once
#include "engine/ui/label.h"

// Fits the font size of the label on the same node to its height. Does so during the first three seconds, because texts
// are often set late.
class BMFontScale : public engine::Component {
 public:
  engine::Setting<int32_t> min_size{10}, max_size{40};
  void OnStarted() override;
  void OnPhysics(float) override;
  void ScaleBMFont();

 private:
  engine::Ref<engine::Label> mText_;
  std::string fitted_;  // the text that was fitted last, and the height that it was fitted to
  float fittedHeight_ = 0;
  float fontOriginSize_ = 0;
  double until_ = 0;  // game time
};
