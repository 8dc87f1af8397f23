#pragma once
#include "config/localize_rich_text.h"
#include "engine/ui/button.h"

// Resets a progress bar when it is hidden, so that it starts from 0 the next time.
class SliderZero : public engine::Component {
 public:
  engine::Setting<engine::Ref<engine::Slider>> Slider;
  engine::Setting<engine::Ref<LocalizeRichText>> ProgressText;
  void OnDisabled() override;
};
