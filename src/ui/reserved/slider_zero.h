#pragma once
#include "config/localize_rich_text.h"
#include "engine/ui/button.h"

// A progress bar that starts from nothing each time it is shown.
class SliderZero : public engine::Component {
 public:
  engine::Setting<engine::Ref<engine::Slider>> Slider;
  engine::Setting<engine::Ref<LocalizeRichText>> ProgressText;
  void OnDisabled() override;
};
