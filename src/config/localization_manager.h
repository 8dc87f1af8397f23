#pragma once
#include <initializer_list>
#include <string>
#include <string_view>
#include "core/services/texts_service.h"
#include "engine/object/callback.h"

namespace engine {
class Font;
struct TextStyle;
}  // namespace engine

// Asks a player whose device uses another language than the game whether to switch to that language. `title` and `text`
// are in the device's language.
struct LanguageOffer {
  std::string title, text;
  std::string current, device;                 // language codes
  engine::Callback<void(bool change)> Answer;  // called with the choice, before the window closes
  engine::Callback<void()> Closed;
};

// Finds texts for the player by their keys, in the current language.
class LocalizationManager : public engine::Object, public TextsService {
 public:
  // Korean is "kr", Japanese "jp", traditional Chinese "zht".
  static constexpr const char* supportedLocale[] = {"en",  "de", "fr", "kr", "jp", "es", "pt", "zh",
                                                    "zht", "ru", "it", "tr", "sv", "nl", "id", "th"};
  static LocalizationManager& Instance();
  LocalizationManager();

  // Ignores "&key." in front of the key and blanks around it. Returns the key itself if there is no such text.
  std::string GetLocalizedString(std::string_view key) const;
  std::string GetLocalizedString(std::string_view key, std::string_view givenLocale) const;
  // Replaces each "%s" in a text by the next value.
  std::string GetLocalizedStringWithFormat(std::string_view key, std::string_view value) const;
  std::string GetLocalizedStringWithFormats(std::string_view key, std::initializer_list<std::string_view> values) const;
  static std::string Format(std::string_view text, std::initializer_list<std::string_view> values);
  std::string Get(std::string_view key) const override { return GetLocalizedString(key); }

  // Switches to the saved language or, if there is none, to the device's. If the game lacks that, it is English.
  void MatchLanguage();
  // Returns false if the language is the current one already or isn't supported. Texts on the screen change
  // immediately.
  bool SetCurrentLocale(std::string_view code);
  const std::string& GetCurrentLocale() const { return currentLocale_; }
  std::string GetSystemLanguage() const;
  void ForceShowKey() { isForceShowKey_ = true; }  // shows keys instead of texts, for developers

  // The font of a language, and one of the game's text styles in that language. Labels choose both by themselves. These
  // functions are only needed to show a text in another language than the game's.
  static const engine::Font* GetFont(std::string_view code);
  const engine::Font* GetLocaleFont() const { return GetFont(currentLocale_); }
  static engine::TextStyle GetMaterial(std::string_view code, std::string_view name);
  engine::TextStyle GetLocaleMaterial(std::string_view name) const;

  // Offers to switch to the device's language, once for each version of the resources. Calls `done` in any case: after
  // the offer, or immediately if there is none.
  void CheckLanguage(engine::Callback<void()> done);
  bool IsLanguageCheckRequired() const;
  void SaveLanguageCheckResult() const;
  static inline void (*OfferLanguage)(LanguageOffer) = nullptr;  // opens the offer's window; set by its owner

 private:
  std::string currentLocale_ = "en";
  bool isForceShowKey_ = false;
  Service<TextsService> service_{this};
};
