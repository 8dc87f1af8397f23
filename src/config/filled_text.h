#pragma once
#include "config/localization_manager.h"
#include "engine/data/text.h"

// A text with a value in place of its "%s":  label->SetText(FilledText("&key.UI_signwheel_left", spins));
template <class T>
std::string FilledText(std::string_view key, const T& value) {
  return LocalizationManager::Instance().GetLocalizedStringWithFormat(key, engine::Format("{0}", value));
}
