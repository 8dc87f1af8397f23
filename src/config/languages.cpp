#include "config/languages.h"

#include <algorithm>

#include "config/localization_manager.h"

namespace {
constexpr Language kLanguages[] = {
    {"en", "English"},  {"fr", "Français"},         {"de", "Deutsch"},    {"pt", "Português"},  {"es", "Español"},
    {"it", "Italiano"}, {"id", "Bahasa Indonesia"}, {"ru", "Русский"},    {"vi", "Tiếng Việt"}, {"tr", "Türkçe"},
    {"th", "ภาษาไทย"},  {"jp", "日本語"},           {"kr", "한국어"},     {"zh", "简体中文"},   {"zht", "繁體中文"},
    {"hi", "हिन्दी"},    {"sv", "Svenska"},          {"nl", "Nederlands"},
};
}

std::vector<Language> Languages() {
  std::vector<Language> all(std::begin(kLanguages), std::end(kLanguages));
  for (auto& language : all)
    language.IsEnabled = std::ranges::any_of(LocalizationManager::supportedLocale,
                                             [&](std::string_view code) { return code == language.LKey; });
  return all;
}
std::string_view LanguageName(std::string_view code) {
  auto known = std::ranges::find(kLanguages, code, &Language::LKey);
  return known != std::end(kLanguages) ? known->DisStr : code;
}
