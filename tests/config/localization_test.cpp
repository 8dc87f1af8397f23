#include "config/localization_manager.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "config/faq_config_manager.h"
#include "config/locale_config_manager.h"
#include "config/localize_rich_text.h"
#include "core/services/remote_values_service.h"
#include "engine/object/loop.h"
#include "engine/scene/node.h"
#include "engine/ui/label.h"
#include "storage/common.h"
#include "storage/storage_manager.h"
#include "tests/config/given_tables.h"
#include "tests/scripted_platform.h"

using namespace engine;

namespace {

struct LocalizationTest : testing::Test {
  void SetUp() override {
    GiveTables({{"Configs/LocaleConfig/locale_en", R"([{"Key":"hello","Value":"Hello"},{"Key":"","Value":"lost"},
      {"Key":"greet","Value":"%{hello} %s, 100% sure, %s"},{"Key":"a","Value":"a%{b}"},{"Key":"b","Value":"b%{a}"},
      {"Key":"only_en","Value":"x"},{"Key":"&key","Value":"no"}])"},
                {"Configs/LocaleConfig/locale_de", R"([{"Key":"hello","Value":"Hallo"}])"}});
    LocaleConfigManager::Instance().InitConfigs();
    texts.SetCurrentLocale("en");
  }
  LocalizationManager& texts = LocalizationManager::Instance();
};

TEST_F(LocalizationTest, FindsTextsAndFillsTheirPlaceholders) {
  for (const char* key : {"hello", "&key.hello", "  &key.hello\n"}) EXPECT_EQ(texts.GetLocalizedString(key), "Hello");
  EXPECT_EQ(texts.GetLocalizedStringWithFormat("greet", "Ann"), "Hello Ann, 100% sure, %s");
  EXPECT_EQ(texts.GetLocalizedStringWithFormats("greet", {"Ann", "Ben", "Cleo"}), "Hello Ann, 100% sure, Ben");
  EXPECT_EQ(texts.GetLocalizedStringWithFormat("missing %s", "Ann"), "missing %s");
  EXPECT_EQ(texts.GetLocalizedString("&key"), "");
  EXPECT_EQ(texts.GetLocalizedString("a"), "aba") << "texts that refer to each other don't cause an endless loop";
  EXPECT_EQ(LocalizationManager::Format("%S%", {"5"}), "5%");
  EXPECT_EQ(LocalizationManager::Format("-%%s %{b} %%", {"5", "6"}), "-%5 %{b} %%")
      << "the percent sign may come first, as in Turkish";
}

TEST_F(LocalizationTest, ChangesLanguage) {
  EXPECT_FALSE(texts.SetCurrentLocale("vi"));
  EXPECT_TRUE(texts.SetCurrentLocale("de"));
  EXPECT_EQ(Texts::Get().Get("&key.hello"), "Hallo");
  EXPECT_EQ(texts.GetLocalizedString("only_en"), "only_en");
  AddedI18nConfig added;
  added.Key = "hello";
  added.En = "Howdy";
  added.De = "Servus";
  ReplaceLocalConfigManager::Instance().AddedI18nConfigs({added});
  EXPECT_EQ(texts.GetLocalizedString("hello"), "Servus");
  EXPECT_EQ(texts.GetLocalizedString("hello", "sv"), "Howdy");
}

TEST_F(LocalizationTest, LaunchTextsFallBackToBuiltInOnes) {
  struct Remote : RemoteValuesService {
    Service<RemoteValuesService> service{this};
    std::string Value(std::string_view name, std::string own) const override {
      return name == "locale_de" ? R"([{"Key":"launch","Value":"Los"}])" : name == "locale_fr" ? "<html>" : own;
    }
  } remote;
  auto folder = std::filesystem::temp_directory_path() / ("texts" + std::to_string(getpid()));
  std::filesystem::create_directories(folder / "Configs/LocaleConfig");
  for (const char* code : {"de", "fr"})
    std::ofstream(folder / "Configs/LocaleConfig" / (std::string("locale_loading_") + code))
        << R"([{"Key":"launch","Value":"Go"}])";
  const std::string before = std::exchange(Platform::Get().contentFolder, folder.string());
  LocaleConfigManager launch;
  launch.LoadBakLocale();
  Platform::Get().contentFolder = before;
  std::filesystem::remove_all(folder);
  EXPECT_EQ(launch.GetLocalString("launch", "de"), "Los");
  EXPECT_EQ(launch.GetLocalString("launch", "fr"), "Go");
  EXPECT_EQ(launch.GetLocalString("launch", "it"), "launch");
}

TEST_F(LocalizationTest, MapsTheDeviceLanguageToASupportedOne) {
  auto& platform = Platform::Get();
  for (auto [device, code] : std::initializer_list<std::pair<const char*, const char*>>{{"vi", "en"},
                                                                                        {"ko-KR", "kr"},
                                                                                        {"zh-TW", "zht"},
                                                                                        {"zh_Hans_CN", "zh"},
                                                                                        {"zh-Hans-HK", "zh"},
                                                                                        {"pt-BR", "pt"},
                                                                                        {"", "en"}}) {
    platform.language = device;
    EXPECT_EQ(texts.GetSystemLanguage(), code) << device;
  }
}

TEST_F(LocalizationTest, LabelsFollowTheLanguageAndFadeIn) {
  auto node = Node::Make("Title");
  node->Add<Label>();
  auto text = node->Add<LocalizeRichText>();
  text->SetTerm("hello");
  std::string english = text->GetText();
  texts.SetCurrentLocale("de");
  EXPECT_NE(text->GetText(), english);
  text->SetText("as it is");
  EXPECT_EQ(text->GetText(), "as it is");

  bool done = false;
  text->DoFade(1, 0.1f, {text.get(), [&] { done = true; }});
  EXPECT_EQ(text->GetColor().a, 0) << "fading in starts at transparent";
  for (int i = 0; i < 3; ++i) Step(0.001);
  EXPECT_EQ(text->GetColor().a, 1);
  Step(0.001);
  EXPECT_TRUE(done);
  DestroyNow(node);
}

TEST_F(LocalizationTest, HelpDeskAnswersInThePlayersLanguage) {
  givenTables["Configs/FAQ/faq"] = R"({"faq":[{"Id":1,"Question":"q1","Answer":"a1","AndroidQuestionList":[3,9,2]},
      {"Id":2,"Question":"q2","Answer":"lost"},{"Id":3,"Question":"q1"}],
    "i18n":[{"Key":"q1","En":"Why?","De":"Warum?"},{"Key":"a1","En":"Because."},{"Key":"q2","En":"How?"}]})";
  auto& faq = FAQConfigManager::Instance();
  faq.InitConfigs();
  EXPECT_EQ(faq.GetQuestion(1), "Why?");
  texts.SetCurrentLocale("de");
  EXPECT_EQ(faq.GetQuestion(1), "Warum?");
  EXPECT_EQ(faq.GetAnswer(1), "Because.") << "English is used if there is no translation";
  EXPECT_EQ(faq.GetAnswer(2), "");
  EXPECT_EQ(faq.GetAnswer(7), "");
  auto next = faq.GetQuestions(1);
  ASSERT_EQ(next.size(), 2u);
  EXPECT_EQ(next[0]->Id, 3);
  EXPECT_EQ(next[1]->Id, 2);
  EXPECT_TRUE(faq.IsFaqAnswer("Because."));
  EXPECT_FALSE(faq.IsFaqAnswer(""));
}
}  // namespace
