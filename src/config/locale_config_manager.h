#pragma once
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>
#include "config/rows/texts.h"

struct TextHash {
  using is_transparent = void;
  size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};
// The texts of one language by key.
using LocaleTexts = std::unordered_map<std::string, std::string, TextHash, std::equal_to<>>;

// Texts that are added at runtime. Nothing adds any yet.
class ReplaceLocalConfigManager {
 public:
  using Languages = std::unordered_map<std::string, LocaleTexts, TextHash, std::equal_to<>>;
  static ReplaceLocalConfigManager& Instance();
  const Languages& GetLocaleConfigs() const { return localeConfigs_; }
  void AddedI18nConfigs(const std::vector<AddedI18nConfig>& added);

 private:
  Languages localeConfigs_;
};

// The texts of all languages. Those that are needed during launch are built into the app. The full tables come with the
// resources, and each is read when its language is first used. Texts that were added at runtime take precedence over
// both.
class LocaleConfigManager {
 public:
  static LocaleConfigManager& Instance();

  void LoadBakLocale();  // called once, when the launch begins
  void InitConfigs();    // called when the full tables can be read

  // Returns the key itself if the language has no such text. "%{key}" in a text is replaced by another text.
  std::string GetLocalString(std::string_view key, std::string_view code);
  LocaleTexts GetCurrenLocalFileDic();  // texts of the current language, without those added at runtime; for developers

 private:
  using Languages = ReplaceLocalConfigManager::Languages;
  const std::string* Find(std::string_view key, std::string_view code);
  const LocaleTexts* Full(std::string_view code);
  void Append(std::string& to, std::string_view key, std::string_view code, std::vector<std::string_view>& open);

  Languages localeConfigs_, bakLocaleConfigs_;
  bool loadedFromApp_ = false, full_ = false;
};
