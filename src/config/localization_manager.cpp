#include "config/localization_manager.h"

#include <algorithm>

#include "assets/version_manager.h"
#include "config/locale_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/time/time_text.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/draw/font.h"
#include "engine/draw/text.h"
#include "engine/platform/platform.h"
#include "engine/ui/label.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {
constexpr const char* kCheckKey = "languageCheckKey";

bool Speaks(std::string_view code) {
  return std::any_of(std::begin(LocalizationManager::supportedLocale), std::end(LocalizationManager::supportedLocale),
                     [&](const char* known) { return known == code; });
}
std::string_view WithoutPrefix(std::string_view key) {
  key = Trim(key);
  if (key.starts_with("&key")) key.remove_prefix(std::min<size_t>(5, key.size()));
  return key;
}
void Remember(const std::string& code) {
  auto& common = StorageManager::Instance().GetStorage<StorageCommon>();
  common.locale = code;
  common.origLocale = code;
}
}  // namespace

LocalizationManager::LocalizationManager() {
  Label::SetLookup([](std::string_view key) { return Instance().GetLocalizedString(key); });
}
LocalizationManager& LocalizationManager::Instance() {
  static auto* instance = new engine::Own<LocalizationManager>(engine::New<LocalizationManager>());
  return **instance;
}

std::string LocalizationManager::GetLocalizedString(std::string_view key) const {
  return GetLocalizedString(key, currentLocale_);
}
std::string LocalizationManager::GetLocalizedString(std::string_view key, std::string_view givenLocale) const {
  key = WithoutPrefix(key);
  if (key.empty() || isForceShowKey_) return std::string(key);
  return LocaleConfigManager::Instance().GetLocalString(key, givenLocale);
}
std::string LocalizationManager::GetLocalizedStringWithFormat(std::string_view key, std::string_view value) const {
  return GetLocalizedStringWithFormats(key, {value});
}
std::string LocalizationManager::GetLocalizedStringWithFormats(std::string_view key,
                                                               std::initializer_list<std::string_view> values) const {
  std::string text = GetLocalizedString(key);
  return text == key ? text : Format(text, values);
}

std::string LocalizationManager::Format(std::string_view text, std::initializer_list<std::string_view> values) {
  std::string filled;
  auto value = values.begin();
  while (value != values.end()) {
    size_t at = text.find('%');
    if (at == text.npos || at + 1 == text.size()) break;
    const bool place = text[at + 1] == 's' || text[at + 1] == 'S';  // "%%s" with the value 20 becomes "%20"
    filled.append(text.substr(0, at + !place));
    if (place) filled.append(*value++);
    text.remove_prefix(at + 1 + place);
  }
  return filled.append(text);
}

void LocalizationManager::MatchLanguage() {
  std::string saved = *StorageManager::Instance().GetStorage<StorageCommon>().locale;
  if (!Speaks(saved)) Remember(saved = GetSystemLanguage());
  SetCurrentLocale(saved);
}
bool LocalizationManager::SetCurrentLocale(std::string_view code) {
  if (code == currentLocale_ || !Speaks(code)) return false;
  currentLocale_ = code;
  CommonUtils::ResetLocalTime();
  SetTextLanguage(currentLocale_);
  Label::LanguageChanged();
  return true;
}

std::string LocalizationManager::GetSystemLanguage() const {
  std::string device = LowerAscii(Platform::Get().language);  // "de", "pt-br", "zh-hant-tw"
  std::replace(device.begin(), device.end(), '_', '-');
  std::string code = device.substr(0, device.find('-'));
  if (code == "ko") return "kr";
  if (code == "ja") return "jp";
  if (code == "in") return "id";
  if (code == "zh" && device.find("hans") == device.npos)
    for (const char* traditional : {"hant", "tw", "hk", "mo"})
      if (device.find(traditional) != device.npos) return "zht";
  return Speaks(code) ? code : "en";
}

const Font* LocalizationManager::GetFont(std::string_view code) {
  bool chinese = code == "zh" || code == "zht";
  return FontFor(code, chinese ? U'中' : code == "jp" ? U'あ' : code == "kr" ? U'가' : code == "th" ? U'ก' : U'A');
}
TextStyle LocalizationManager::GetMaterial(std::string_view code, std::string_view name) {
  TextStyle style = FindTextStyle(name);
  style.language = code;
  return style;
}
TextStyle LocalizationManager::GetLocaleMaterial(std::string_view name) const {
  return GetMaterial(currentLocale_, name);
}

bool LocalizationManager::IsLanguageCheckRequired() const {
  auto& versions = VersionManager::Instance();
  if (!versions.IsVersionInfoValid()) return false;  // the newest version isn't known
  return Preferences::Get().GetText(kCheckKey, "Null") != versions.GetResDesplayVersion();
}
void LocalizationManager::SaveLanguageCheckResult() const {
  auto& versions = VersionManager::Instance();
  const std::string told = Replace(*GetStorage<StorageCommon>().resVersion, "_", ".");  // the last known version
  Preferences::Get().SetText(kCheckKey, versions.IsVersionInfoValid() ? versions.GetResDesplayVersion() : told);
}
void LocalizationManager::CheckLanguage(Callback<void()> done) {
  std::string device = GetSystemLanguage();
  if (!IsLanguageCheckRequired() || device == currentLocale_ || !OfferLanguage) return done();
  LanguageOffer offer;
  offer.title = GetLocalizedString("UI_panel_small_title_notice_text", device);
  offer.text = GetLocalizedString("UI_choose_language_tip_desc", device);
  offer.current = currentLocale_;
  offer.device = device;
  offer.Answer = {this, [this, device](bool change) {
                    std::string chosen = change ? device : currentLocale_;
                    Remember(chosen);
                    SetCurrentLocale(chosen);
                    EventDispatcher::Instance().DispatchEvent("LANGUAGE_CHNAGE");
                  }};
  offer.Closed = {this, [this, done] {
                    SaveLanguageCheckResult();
                    done();
                  }};
  OfferLanguage(std::move(offer));
}
