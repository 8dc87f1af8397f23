#include "ui/widgets/slider_zero.h"

#include "config/localization_manager.h"

using namespace engine;

GAME_COMPONENT(SliderZero);

void SliderZero::OnDisabled() {
  if (Ref<engine::Slider> bar = Slider) bar->SetValue(0);
  if (Ref<LocalizeRichText> text = ProgressText)
    text->SetText(LocalizationManager::Instance().GetLocalizedStringWithFormat("UI_loading_progress_text", "0.0"));
}
