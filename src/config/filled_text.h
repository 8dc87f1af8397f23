#pragma once
#include <algorithm>
#include "config/localization_manager.h"
#include "engine/data/text.h"

// A text with a value in place of its "%s":  label->SetText(FilledText("&key.UI_signwheel_left", spins));
template <class T>
std::string FilledText(std::string_view key, const T& value) {
  return LocalizationManager::Instance().GetLocalizedStringWithFormat(key, engine::Format("{0}", value));
}

// Return "64%" and, for discount tags, "-20%". The percent sign stands where the current language puts it.
template <class T>
std::string Percent(const T& value) {
  return FilledText("&key.UI_loading_progress_text", value);
}
inline std::string PercentOff(int32_t percent) { return "-" + Percent(percent); }

// Returns progress as "3/10". The first number never exceeds the second.
template <class Done, class Whole>
std::string ProgressText(Done done, Whole whole) {
  return engine::Format("{0}/{1}", std::min(int64_t(done), int64_t(whole)), whole);
}
