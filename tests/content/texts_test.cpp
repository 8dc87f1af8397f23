/*
 * Checks the texts of the supported locales against the English ones, and against the places that
 * use them: templates, web pages, fonts and the help desk. Text files are read into maps from key
 * to text, and English mostly decides which keys are looked up. Before a group of expectations, At
 * names the place being examined, so it has to be called before the Expect calls that belong to
 * it.
 */
#include <iostream>
#include <map>

#include "config/faq_config_manager.h"
#include "config/localization_manager.h"
#include "engine/draw/font.h"
#include "engine/files/files.h"
#include "tests/content/content_check.h"

using namespace engine;

namespace {
struct TextContent : ContentCheck {
  using Texts = std::map<std::string, std::string>;
  static Texts Read(const std::string& path) {
    std::string bytes;
    ReadFile(path, bytes);
    JsonReader in(bytes);
    return Read(in);
  }
  // Reads one object from where the reader stands, so it serves for a whole file as well as for an
  // object nested in another. Anything that isn't an object gives an empty map.
  static Texts Read(JsonReader& in) {
    Texts texts;
    std::string_view key;
    if (in.BeginObject())
      while (in.NextMember(key)) {
        std::string name(key);
        in.Read(texts[name]);
      }
    return texts;
  }
  // Counts only "%s", so "%s of %s" gives 2. The search goes on two characters later, behind the
  // placeholder just found.
  static size_t Places(std::string_view text) {
    size_t places = 0;
    for (size_t at = text.find("%s"); at != text.npos; at = text.find("%s", at + 2)) ++places;
    return places;
  }
};

TEST_F(TextContent, TranslationsHaveTheSamePlaceholdersAsEnglish) {
  for (std::string code : LocalizationManager::supportedLocale) {
    size_t all = 0, missing = 0;
    for (auto& file : ListFiles("content/Texts/en")) {
      auto english = Read("content/Texts/en/" + file), texts = Read("content/Texts/" + code + "/" + file);
      all += english.size();
      for (auto& [key, text] : english) {
        At(code.c_str(), key);
        Expect(!text.empty(), "is empty");
        auto translated = texts.find(key);
        // A missing key is only counted and printed, and doesn't fail the test. A key that is
        // present must have a text with as many placeholders as the English one.
        if (translated == texts.end())
          ++missing;
        else
          Expect(!translated->second.empty() && Places(translated->second) == Places(text),
                 "has other placeholders than the English text: " + translated->second);
      }
    }
    EXPECT_GT(all, 0u);
    if (missing) std::cout << code << ": " << missing << " of " << all << " texts are still English\n";
  }
}

// Words that players misread and second names for the same thing, each with what to say instead. They are searched as
// they are written here, also within longer words. content/Texts/README.md lists the right ones.
TEST_F(TextContent, TextsAvoidMisleadingWords) {
  std::string bytes;
  ReadFile("tests/content/forgotten_words.json", bytes);
  JsonReader in(bytes);
  std::string_view code;
  size_t languages = 0;
  for (in.BeginObject(); in.NextMember(code); ++languages) {
    const std::string folder = "content/Texts/" + std::string(code);
    // Takes in the whole object of this language, which leaves the reader at the next language for
    // NextMember.
    const auto words = Read(in);
    for (auto& file : ListFiles(folder))
      for (auto& [key, text] : Read(folder + "/" + file)) {
        At(folder.c_str(), key);
        // Only the text is lowered, not the word, so an entry with an ASCII capital would never
        // match.
        for (auto& [word, better] : words)
          Expect(LowerAscii(text).find(word) == text.npos, "says \"" + word + "\", better: " + better);
      }
  }
  EXPECT_GT(languages, 0u) << in.Error();
}

// Texts that are shown before anything has been downloaded must exist in every language.
TEST_F(TextContent, LaunchTextsExistInEveryLanguage) {
  auto english = Read("content/Texts/en/launch.json");
  for (std::string code : LocalizationManager::supportedLocale) {
    auto texts = Read("content/Texts/" + code + "/launch.json");
    for (auto& [key, text] : english) {
      At(code.c_str(), key);
      // An English text without a space, such as "OK", may be left out of a translation, while
      // "Try again" needs its key in each locale.
      Expect(text.find(' ') == text.npos || texts.contains(key), "isn't translated");
    }
  }
}

TEST_F(TextContent, WebPagesAreCompleteInEveryLanguage) {
  for (std::string page : {"privacy", "terms"}) {
    std::string html;
    ReadFile("server/pages/" + page + ".html", html);
    auto paragraphs = [&](const std::string& code) {
      // If the language has no main element, both positions are npos and the loop below counts 0.
      const size_t from = html.find("<main id=\"" + code + "\""), to = html.find("</main>", from);
      size_t count = 0;
      for (size_t at = from; (at = html.find("<p>", at)) < to; ++at) ++count;
      return count;
    };
    for (std::string code : LocalizationManager::supportedLocale) {
      At(page.c_str(), code);
      // Without the first condition, a page that lacks both this language and English would pass
      // with 0 equal to 0.
      Expect(paragraphs(code) > 0 && paragraphs(code) == paragraphs("en"), "isn't translated, or lacks a paragraph");
    }
  }
}

// Returns a name such as "title{number:}" as the template itself uses it. Copies of its folder fill in their own
// values.
std::string Plain(std::string name) {
  for (size_t open = name.find('{'); open != name.npos; open = name.find('{')) {
    const size_t colon = name.find(':', open), close = name.find('}', open);
    // A brace without a colon before its end has no value to put in, so the name keeps it.
    if (colon > close) break;
    // Puts the value between colon and closing brace in place of the braces: "level{n:3}_title"
    // becomes "level3_title". The search then starts again, which handles further braces.
    name = name.substr(0, open) + name.substr(colon + 1, close - colon - 1) + name.substr(close + 1);
  }
  return name;
}
TEST_F(TextContent, ScreensUseOnlyExistingTexts) {
  for (auto& file : ListFiles("content/Prefabs", true)) {
    if (file.starts_with("Sample/")) continue;
    std::string screen;
    ReadFile("content/Prefabs/" + file, screen);
    At("screen", file);
    for (size_t at = screen.find("key."); at != screen.npos; at = screen.find("key.", at + 4)) {
      // Only a "key." right after "&" or ";" refers to a text. In "monkey.png" an "n" stands
      // before it, so it is passed over.
      if (at < 1 || (screen[at - 1] != '&' && screen[at - 1] != ';')) continue;
      // The name ends at a quote, a tag, another "&" or a space, so "&key.play<" gives "play". If
      // none follows, substr takes the rest of the file.
      size_t end = screen.find_first_of("\"<& ", at);
      Text(Plain(screen.substr(at + 4, end - at - 4)));
    }
  }
}

TEST_F(TextContent, FontsHaveAllLettersOfTheTexts) {
  for (std::string code : LocalizationManager::supportedLocale) {
    At("content/Fonts", code);
    std::set<char32_t> letters;
    for (auto& file : ListFiles("content/Texts/" + code))
      for (auto& [key, text] : Read("content/Texts/" + code + "/" + file))
        for (std::string_view rest = text; !rest.empty();) letters.insert(NextCharacter(rest));
    std::string missing;
    // Control characters such as line breaks need no glyph. A letter for which FontFor finds no
    // font counts as missing.
    for (char32_t letter : letters)
      if (const Font* font = FontFor(code, letter); letter >= ' ' && !(font && font->Has(letter)))
        AppendCharacter(missing, letter);
    Expect(missing.empty(), "no font has " + missing);
  }
}

TEST_F(TextContent, HelpDeskQuestionsHaveAnswers) {
  auto& faq = FAQConfigManager::Instance();
  faq.InitConfigs();
  constexpr int32_t kGreeting = 0, kDeletion = 5;  // an automatic message with that id asks to delete the account
  for (std::string code : LocalizationManager::supportedLocale) {
    LocalizationManager::Instance().SetCurrentLocale(code);
    EXPECT_FALSE(faq.GetAnswer(kGreeting).empty()) << code << " isn't listed in faq_config_manager.cpp";
  }
  // The locale is shared state and the loop leaves the last one set, so it is put back before the
  // questions are read.
  LocalizationManager::Instance().SetCurrentLocale("en");
  auto questions = faq.GetQuestions(kGreeting);
  EXPECT_GE(questions.size(), 5u);
  for (auto& question : questions) {
    At("faq", question->Id);
    Expect(question->Id != kDeletion, "would delete the player's account");
    Expect(!faq.GetQuestion(question->Id).empty() && !faq.GetAnswer(question->Id).empty(), "lacks a text");
    // Compares the questions found with the ids listed: if three are listed and only two come
    // back, one id leads nowhere.
    Expect(faq.GetQuestions(question->Id).size() == question->AndroidQuestionList.size(),
           "refers to a missing question");
  }
}
}  // namespace
