#pragma once
#include "config/localization_manager.h"
#include "engine/data/text.h"

// A text with a value in place of its "%s":  label->SetText(FilledText("&key.UI_signwheel_left", spins));
template <class T>
std::string FilledText(std::string_view key, const T& value) {
  return LocalizationManager::Instance().GetLocalizedStringWithFormat(key, engine::Format("{0}", value));
}

// "64%", and "-20%" on a tag, with the sign where the language has it.
template <class T>
std::string Percent(const T& value) {
  return FilledText("&key.UI_loading_progress_text", value);
}
inline std::string PercentOff(int32_t percent) { return "-" + Percent(percent); }
