#include "config/locale_config_manager.h"

#include <algorithm>

#include "config/localization_manager.h"
#include "core/services/remote_values_service.h"
#include "core/text/string_utils.h"
#include "engine/data/fields.h"
#include "engine/object/log.h"
#include "engine/platform/built_in.h"
#include "engine/scene/asset.h"

using namespace engine;

namespace {
LocaleTexts ReadTexts(std::string json, const std::string& address) {
  JsonReader in(std::move(json));
  LocaleTexts texts;
  for (auto& row : ReadRows<LocaleItemConfig>(in))
    if (row.Key.empty())
      LogFault(address + ": key is   value is " + row.Value);
    else
      texts.insert_or_assign(std::move(row.Key), std::move(row.Value));
  if (!in.Error().empty()) LogFault(address + ": " + in.Error());
  return texts;
}

}  // namespace

const std::string& AddedI18nConfig::GetI18nString(std::string_view code) const {
  static const std::pair<std::string_view, std::string AddedI18nConfig::*> columns[] = {
      {"de", &AddedI18nConfig::De}, {"fr", &AddedI18nConfig::Fr}, {"kr", &AddedI18nConfig::Kr},
      {"jp", &AddedI18nConfig::Jp}, {"pt", &AddedI18nConfig::Pt}, {"es", &AddedI18nConfig::Es},
      {"it", &AddedI18nConfig::It}, {"id", &AddedI18nConfig::Id}, {"ru", &AddedI18nConfig::Ru},
      {"vi", &AddedI18nConfig::Vi}, {"tr", &AddedI18nConfig::Tr}, {"th", &AddedI18nConfig::Th},
      {"nl", &AddedI18nConfig::Nl}, {"zh", &AddedI18nConfig::Zh}, {"zht", &AddedI18nConfig::Zht}};
  for (auto& [name, column] : columns)
    if (name == code) return this->*column;
  return En;
}

LocaleConfigManager& LocaleConfigManager::Instance() {
  static auto* instance = new LocaleConfigManager;
  return *instance;
}

void LocaleConfigManager::LoadBakLocale() {
  if (loadedFromApp_) return;
  for (std::string code : LocalizationManager::supportedLocale) {
    std::string address = "Configs/LocaleConfig/locale_loading_" + code, json;
    if (!ReadBuiltIn(address, json)) continue;
    auto texts = ReadTexts(RemoteValues::Get().Value("locale_" + code, json), address);
    if (texts.empty()) texts = ReadTexts(std::move(json), address);  // the remote one is damaged
    if (!texts.empty()) bakLocaleConfigs_[code] = std::move(texts);
  }
  loadedFromApp_ = true;
  GameTextUtils::PickupLocale();
}
void LocaleConfigManager::InitConfigs() {
  full_ = true;
  std::erase_if(localeConfigs_, [](auto& language) { return language.second.empty(); });  // try these again
  GameTextUtils::PickupLocale();
}

const LocaleTexts* LocaleConfigManager::Full(std::string_view code) {
  if (!full_) return nullptr;
  if (auto known = localeConfigs_.find(code); known != localeConfigs_.end()) return &known->second;
  std::string name(code), address = "Configs/LocaleConfig/locale_" + name, json;
  LocaleTexts texts;
  if (ReadAssetBytes("text", address, json)) texts = ReadTexts(std::move(json), address);
  return &(localeConfigs_[name] = std::move(texts));
}

const std::string* LocaleConfigManager::Find(std::string_view key, std::string_view code) {
  auto in = [&](const LocaleTexts* texts) -> const std::string* {
    if (!texts) return nullptr;
    auto text = texts->find(key);
    return text == texts->end() ? nullptr : &text->second;
  };
  auto of = [&](const Languages& languages) {
    auto language = languages.find(code);
    return language == languages.end() ? nullptr : &language->second;
  };
  if (auto text = in(of(ReplaceLocalConfigManager::Instance().GetLocaleConfigs()))) return text;
  if (auto text = in(Full(code))) return text;
  return in(of(bakLocaleConfigs_));
}

void LocaleConfigManager::Append(std::string& to, std::string_view key, std::string_view code,
                                 std::vector<std::string_view>& open) {
  const std::string* found = Find(key, code);
  // If texts refer to each other in a circle, or more than kDeepest levels deep, the key is shown instead. The depth
  // needs a limit because each text may contain the next one twice, which doubles the length with every level.
  constexpr size_t kDeepest = 6;
  if (!found || open.size() >= kDeepest || std::find(open.begin(), open.end(), key) != open.end())
    return void(to.append(key));
  open.push_back(key);
  std::string_view text = *found;
  for (;;) {
    size_t start = text.find("%{"), end = start == text.npos ? start : text.find('}', start + 3);
    if (end == text.npos) break;
    to.append(text.substr(0, start));
    Append(to, text.substr(start + 2, end - start - 2), code, open);
    text.remove_prefix(end + 1);
  }
  to.append(text);
  open.pop_back();
}
std::string LocaleConfigManager::GetLocalString(std::string_view key, std::string_view code) {
  std::string text;
  std::vector<std::string_view> open;
  Append(text, key, code, open);
  return text;
}

LocaleTexts LocaleConfigManager::GetCurrenLocalFileDic() {
  std::string code = LocalizationManager::Instance().GetCurrentLocale();
  LocaleTexts texts = Full(code) ? *Full(code) : LocaleTexts();
  if (auto launch = bakLocaleConfigs_.find(code); launch != bakLocaleConfigs_.end())
    texts.insert(launch->second.begin(), launch->second.end());
  return texts;
}

ReplaceLocalConfigManager& ReplaceLocalConfigManager::Instance() {
  static auto* instance = new ReplaceLocalConfigManager;
  return *instance;
}
void ReplaceLocalConfigManager::AddedI18nConfigs(const std::vector<AddedI18nConfig>& added) {
  for (auto& text : added)
    for (std::string code : LocalizationManager::supportedLocale)
      if (auto& value = text.GetI18nString(code); value.empty())
        Log("新增多语言 错误: " + code + "," + text.Key);
      else
        localeConfigs_[code].insert_or_assign(text.Key, value);
}
