#include "engine/draw/text.h"

#include <algorithm>
#include <cstdlib>

#include "draw_fixture.h"
#include "engine/draw/font.h"
#include "engine/draw/glyph_sheet.h"

using namespace engine;

namespace {

struct TextTest : DrawFixture {
  TextBlock block;
  TextStyle style = FindTextStyle("body");
  ~TextTest() override { SetTextLanguage("en"); }
  std::vector<int> Sources() {  // from left to right
    auto characters = block.Characters();
    std::sort(characters.begin(), characters.end(), [](auto& a, auto& b) { return a.at.x < b.at.x; });
    std::vector<int> sources;
    for (auto& c : characters) sources.push_back(c.source);
    return sources;
  }
};

TEST_F(TextTest, ShrinksOrWrapsTextToFitItsArea) {
  block.Set("Collect", style, {110, 60});
  EXPECT_EQ(block.LineCount(), 1);
  EXPECT_LT(block.UsedSize(), style.size);
  block.Set("one two three four five six seven", style, {200, 400});
  EXPECT_GT(block.LineCount(), 2);
  EXPECT_LE(block.Size().x, 200.5f);
  EXPECT_GE(block.UsedSize(), style.size * style.smallest);
  block.Set("These words", style, {200, 400});
  EXPECT_EQ(block.LineCount(), 2) << "there is room for two lines at full size";
  EXPECT_EQ(block.UsedSize(), style.size);
  block.Set("Incomprehensibilities", style, {60, 400});  // no place to break it
  EXPECT_LE(block.Size().x, 60.5f);
  block.Set("two\nlines", style, {});
  EXPECT_EQ(block.LineCount(), 2);
  block.Set("", style, {100, 100});
  EXPECT_TRUE(block.Characters().empty());
}

TEST_F(TextTest, BreaksLongWordsAtSoftHyphens) {
  const std::string word = "Schildkröten\u00ADnest";
  block.Set("Schildkrötennest", style, {});
  const Vec2 whole = block.Size();
  const size_t letters = block.Characters().size();
  block.Set(word, style, {});
  EXPECT_EQ(block.Characters().size(), letters) << "an unused soft hyphen is invisible";
  EXPECT_NEAR(block.Size().x, whole.x, 1);
  block.Set(word, style, {whole.x * 0.85f, 200});
  EXPECT_EQ(block.LineCount(), 2);
  EXPECT_EQ(block.Characters().size(), letters + 1) << "a hyphen is shown at the break";
  EXPECT_EQ(block.UsedSize(), style.size);
  EXPECT_LE(block.Size().x, whole.x * 0.85f);
}

TEST_F(TextTest, ShowsEmojiAndOmitsUnknownCharacters) {
  block.Set("a😀b", style, {});
  EXPECT_EQ(Sources(), (std::vector<int>{0, 1, 5}));
  block.Set("a\U000F1234b", style, {});
  EXPECT_EQ(Sources(), (std::vector<int>{0, 5}));
}

// This includes languages into which the game isn't translated.
TEST_F(TextTest, HasLettersForNamesInManyScripts) {
  for (const char* name : {"राहुल", "রহিম", "குமார்", "రవి", "דוד", "გიორგი", "Արամ", "សុខ", "အောင်", "ສົມ", "አበበ", "සමන්",
                           "રાજ", "ਗੁਰ", "ರವಿ", "രവി", "محمد"}) {
    block.Set(name, style, {});
    EXPECT_FALSE(block.Characters().empty()) << name;
  }
}

// Runs in a process of its own, because fonts are never unloaded.
TEST_F(TextTest, LoadsLargeFontsInTheBackground) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  auto letters = [&] {
    TextBlock name;
    name.Set("a玩b", style, {});
    return name.Characters().size();
  };
  auto reads = [&] {
    static std::string asked;
    FetchFontsBy([](std::string_view address) { asked += address; });
    const size_t first = letters(), again = letters();
    const auto font = LoadAsset<FontFile>(asked);
    return first == 2 && again == 2 && font && letters() == 3;
  };
  EXPECT_EXIT(std::_Exit(reads() ? 0 : 1), testing::ExitedWithCode(0), "");
}

TEST_F(TextTest, BreaksLinesByTheRulesOfEachLanguage) {
  const std::pair<const char*, const char*> texts[] = {{"jp", "日本語の長い文章はどこでも折り返せます"},
                                                       {"th", "ข้อความภาษาไทยยาวมากที่ไม่มีช่องว่างเลย"},
                                                       {"zh", "连续赢了三次！这是给你的奖励，请收下"},
                                                       {"kr", "세 번 연속으로 승리했어요 여기 보상을"}};
  for (auto& [language, text] : texts) {
    SetTextLanguage(language);
    block.Set("", style, {});
    block.Set(text, style, {200, 400});
    EXPECT_GT(block.LineCount(), 1) << text;
    EXPECT_LE(block.Size().x, 201) << text;
    EXPECT_GT(block.UsedSize(), style.size * 0.69f) << text;
  }
}

TEST_F(TextTest, KeepsPunctuationWithTheWordBeforeIt) {
  for (std::string text : {"Encore dix niveaux !", "C'est déjà fini ?", "Il en reste : 50 %"}) {
    for (float wide = 90; wide < 500; wide += 10) {
      block.Set(text, style, {wide, 400});
      for (auto& sign : block.Characters())
        if (std::string_view("!?:%").find(text[size_t(sign.source)]) != std::string_view::npos)
          EXPECT_GT(sign.at.x, 20) << text << " in " << wide;
    }
  }
}

TEST_F(TextTest, KeepsAnEllipsisWithItsWord) {
  const std::pair<std::string, std::string> texts[] = {{"Gleich geht es los … 20%", "los"},
                                                       {"Und … Pfannkuchen?", "Und"},
                                                       {"… und du auch!", "und"},
                                                       {"…¡y tú también!", "y"}};
  for (auto& [text, word] : texts) {
    for (float wide = 90; wide < 500; wide += 10) {
      block.Set(text, style, {wide, 400});
      auto height = [&](const std::string& part) {
        return std::ranges::find(block.Characters(), int(text.find(part)), &TextBlock::Character::source)->at.y;
      };
      EXPECT_NEAR(height("…"), height(word), 1) << text << " in " << wide;
    }
  }
}

TEST_F(TextTest, BreaksJapaneseOnlyBetweenWords) {
  SetTextLanguage("jp");
  const std::string text = "おもちゃを3つ見つけてください。あなたのチームです。333日目の";
  block.Set(text, style, {3 * style.size, 2000});
  std::string rows;
  float above = 1e9f;
  for (auto& c : block.Characters()) {
    if (c.at.y < above - 1 && !rows.empty()) rows += '|';
    above = c.at.y;
    rows += text.substr(size_t(c.source), 3 - 2 * size_t(text[size_t(c.source)] == '3'));
  }
  EXPECT_EQ(rows, "おもちゃを|3つ|見つけて|ください。|あなたの|チームです。|333日目の");
}
TEST_F(TextTest, GivesThaiLinesMoreSpacing) {
  auto apart = [&](const char* text) {
    block.Set(text, style, {});
    return (block.Characters().front().at.y - block.Characters().back().at.y) / style.size;
  };
  EXPECT_GT(apart("ที่นี่\nที่นี่"), apart("here\nhere") + 0.15f);
}

TEST_F(TextTest, LaysOutRightToLeftScripts) {
  block.Set("ab دذ", style, {});
  EXPECT_EQ(Sources(), (std::vector<int>{0, 1, 2, 5, 3}));
  block.Set("دذ ab", style, {});
  EXPECT_EQ(Sources(), (std::vector<int>{5, 6, 4, 2, 0}));
  style.parts = true;
  block.Set("דדד", style, {});
  block.Set("דדדדדד", style, {block.Size().x + 1, 400});
  EXPECT_EQ(block.Characters()[0].source, 4) << "the first line's last letter";
  EXPECT_EQ(block.Characters()[3].source, 10);
}

TEST_F(TextTest, SplitsOnlyWordsThatWouldBecomeTooSmall) {
  style.parts = true;
  const std::string name = "Bartholomew";
  block.Set(name, style, {});
  const float wide = block.Size().x;
  block.Set(name, style, {wide * 0.8f, 400});
  EXPECT_EQ(block.LineCount(), 1);
  block.Set(name, style, {wide * 0.6f, 400});
  EXPECT_EQ(block.LineCount(), 2);
  EXPECT_GE(block.UsedSize(), style.size * style.smallest);
}

TEST_F(TextTest, TagsFormatTheTextTheyEnclose) {
  style.tags = true;
  block.Set("see <a href=rules>here</a>, <b>now</b> <3", style, {900, 100});
  EXPECT_EQ(block.Characters().size(), 16u);
  EXPECT_EQ(block.LinkAt(block.Characters()[5].at + Vec2{2, 5}), "rules");
  EXPECT_EQ(block.LinkAt({5, 50}), "");
  auto wide = [&](const char* text) {
    block.Set(text, style, {});
    return block.Size().x;
  };
  EXPECT_NEAR(wide("<size=200%>ab</size>"), wide("ab") * 2, 0.1f);
  EXPECT_NEAR(wide("<mspace=50>iW</mspace>"), 100, 0.1f);
  EXPECT_GT(wide("<sprite=\"Common01Atlas\" name=\"badge\">a"), wide("a") + 20);
  EXPECT_EQ(wide("<sprite=\"none\" name=\"none\">a"), wide("a"));
}

TEST_F(TextTest, AppearsInTheFirstFrame) {
  struct Shown : Drawable {
    TextBlock* block = nullptr;
    void Paint(Painter& painter) override {
      block->Paint(painter, {}, Mat4::Placement({-5, -5, 0}, {}, {0.01f, 0.01f, 1}), {1, 1, 1});
    }
  };
  style.size = 300;
  block.Set("I", style, {1000, 1000});
  Node::Make("Text", world)->Add<Shown>()->block = &block;
  EXPECT_GT(At(0, 0).r, 0.3f);
}

// There are more letters than the sheets can hold, so those that aren't used make room.
TEST_F(TextTest, GlyphSheetReplacesUnusedLetters) {
  const Font* font = FontFor("zh", 0x4E00);
  ASSERT_TRUE(font && font->Dense());
  auto* first = GlyphSheet::Find(*font, font->GlyphOf(0x4E00));
  GlyphSheet::BeginFrame(1e9);
  ASSERT_TRUE(GlyphSheet::Ready(*first));
  GlyphSheet::BeginFrame(0);
  auto* later = GlyphSheet::Find(*font, font->GlyphOf(0x4E8C));
  EXPECT_FALSE(GlyphSheet::Ready(*later));  // no time left in this frame
  std::vector<GlyphSheet::Glyph*> all{first};
  GlyphSheet::Glyph* gone = nullptr;
  for (uint32_t i = 0; i < 4000 && !gone; ++i) {
    if (i % 100 == 0) {
      GlyphSheet::BeginFrame(1e9);
      for (auto* glyph : all)
        if (glyph->sheet == GlyphSheet::kMissing) gone = glyph;
      continue;
    }
    all.push_back(GlyphSheet::Find(*font, font->GlyphOf(0x4E00 + i)));
    ASSERT_TRUE(GlyphSheet::Ready(*all.back())) << i;
  }
  ASSERT_TRUE(gone);
  EXPECT_TRUE(GlyphSheet::Ready(*gone));
  // Nothing of the removed letters is left around the new ones.
  struct Upper : Drawable {
    float sheet = 0;
    void Paint(Painter& painter) override {
      const Vec2 sharp{100, 0};
      painter.Quad({.texture = GlyphSheet::Picture().get(), .ink = Ink::Text},
                   {{{-5, -5, 0}, {sheet + 0.01f, 0.6f}, 0xFFFFFFFF, sharp},
                    {{-5, 5, 0}, {sheet + 0.01f, 1}, 0xFFFFFFFF, sharp},
                    {{5, 5, 0}, {sheet + 0.99f, 1}, 0xFFFFFFFF, sharp},
                    {{5, -5, 0}, {sheet + 0.99f, 0.6f}, 0xFFFFFFFF, sharp}});
    }
  };
  Node::Make("Sheet", world)->Add<Upper>()->sheet = gone->sheet;
  Step(0.01);
  for (uint32_t pixel : Renderer::ReadPixels().pixels) ASSERT_EQ(pixel & 255, 0u);
}

TEST(Fonts, DamagedFilesAreRejected) {
  EXPECT_FALSE(FontFile::Decode("", "a"));
  EXPECT_FALSE(FontFile::Decode(std::string(5000, 'x'), "a"));
}

TEST(Fonts, OneTypefaceCanServeSeveralLanguages) {
  const auto file = LoadAsset<FontFile>("Fonts/Latin");
  ASSERT_TRUE(file);
  EXPECT_EQ(Font::Make(file, 2)->Face(), 0);
}

}  // namespace
