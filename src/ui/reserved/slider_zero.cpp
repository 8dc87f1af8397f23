/*
 * Sets the bar to 0 and the text to "0.0" when disabled, each only if assigned.
 */
#include "ui/reserved/slider_zero.h"

#include "config/filled_text.h"

using namespace engine;

GAME_COMPONENT(SliderZero);

void SliderZero::OnDisabled() {
  if (Ref<engine::Slider> bar = Slider) bar->SetValue(0);
  if (Ref<LocalizeRichText> text = ProgressText) text->SetText(FilledText("UI_loading_progress_text", "0.0"));
}
