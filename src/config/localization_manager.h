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

// Whether a player whose device speaks another language than the game would rather have that one. The texts are in the
// device's language.
struct LanguageOffer {
  std::string title, text;
  std::string current, device;                 // codes
  engine::Callback<void(bool change)> Answer;  // the choice is made, before the window closes
  engine::Callback<void()> Closed;
};

// What the player reads: every text is looked up by its key in the language of the game.
class LocalizationManager : public engine::Object, public TextsService {
 public:
  // Korean is "kr", Japanese "jp", traditional Chinese "zht".
  static constexpr const char* supportedLocale[] = {"en",  "de", "fr", "kr", "jp", "es", "pt", "zh",
                                                    "zht", "ru", "it", "tr", "sv", "nl", "id", "th"};
  static LocalizationManager& Instance();
  LocalizationManager();

  // "&key." in front of a key and blanks around it don't matter. Without a text the key itself comes back.
  std::string GetLocalizedString(std::string_view key) const;
  std::string GetLocalizedString(std::string_view key, std::string_view givenLocale) const;
  // Fills "%s" in a text, one value after the other.
  std::string GetLocalizedStringWithFormat(std::string_view key, std::string_view value) const;
  std::string GetLocalizedStringWithFormats(std::string_view key, std::initializer_list<std::string_view> values) const;
  static std::string Format(std::string_view text, std::initializer_list<std::string_view> values);
  std::string Get(std::string_view key) const override { return GetLocalizedString(key); }

  // The saved language, or that of the device for a new player.
  void MatchLanguage();
  // False: it is the current one, or the game doesn't speak it. Shown texts follow at once.
  bool SetCurrentLocale(std::string_view code);
  const std::string& GetCurrentLocale() const { return current_locale_; }
  std::string GetSystemLanguage() const;
  void ForceShowKey() { isForceShowKey_ = true; }  // for developers

  // The font of a language, and one of the game's text styles in it. Texts choose both on their own; these are for a
  // text in another language than the game's.
  static const engine::Font* GetFont(std::string_view code);
  const engine::Font* GetLocaleFont() const { return GetFont(current_locale_); }
  static engine::TextStyle GetMaterial(std::string_view code, std::string_view name);
  engine::TextStyle GetLocaleMaterial(std::string_view name) const;

  // Once for each version of the resources: offers the language of the device. Done comes in any case.
  void CheckLanguage(engine::Callback<void()> done);
  bool IsLanguageCheckRequired() const;
  void SaveLanguageCheckResult() const;
  static inline void (*OfferLanguage)(LanguageOffer) = nullptr;  // set by whoever has a window for it

 private:
  std::string current_locale_ = "en";
  bool isForceShowKey_ = false;
  Service<TextsService> service_{this};
};
