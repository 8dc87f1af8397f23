#include "engine/motion/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text_input.h"
#include "screen_fixture.h"

using namespace engine;

namespace {

struct WidgetsTest : ScreenFixture {
  Object* Me() { return this; }
  static void Play(double seconds) {
    for (double t = 0; t < seconds; t += 0.02) Step(0.02);
  }
};

TEST_F(WidgetsTest, ButtonShrinksWhilePressedAndKeepsOtherTweens) {
  auto made = Show(R"(<Screen><Node name="A" size="300 300" scale="2" add="Button"/></Screen>)");
  auto a = made->Find("A");
  auto turning = RotateBy(a, {0, 0, 360}, 10);
  int clicks = 0, kept = 0;
  a->Get<Button>()->Clicked.Add({Me(), [&] { ++clicks; }});
  a->Get<Button>()->ClickedByTemplate.Add({Me(), [&] { ++kept; }});
  Finger(TouchPhase::Began, {540, 960});
  Play(0.1);
  EXPECT_NEAR(a->PressScale(), 0.94f, 1e-3);
  a->SetScale(3);  // as during its opening animation
  Finger(TouchPhase::Ended, {540, 960});
  Finger(TouchPhase::Began, {540, 960});  // before it has sprung back
  Finger(TouchPhase::Ended, {540, 960});
  Play(0.3);
  EXPECT_EQ(a->PressScale(), 1);
  EXPECT_EQ(a->Scale().x, 3);
  EXPECT_TRUE(turning.Alive());
  a->Get<Button>()->Clicked.Clear();
  a->Get<Button>()->Click();
  EXPECT_EQ(clicks, 2);
  EXPECT_EQ(kept, 3);
  Finger(TouchPhase::Began, {540, 960});
  Play(0.1);
  a->SetActive(false);
  EXPECT_EQ(a->PressScale(), 1);
}

TEST_F(WidgetsTest, ToggleGroupKeepsExactlyOneToggleOn) {
  auto made = Show(R"(<Screen><Node name="Tabs" add="ToggleGroup">
    <Node name="A" at="-200 0" add="Toggle" on="true"><Node name="On"/><Node name="Off"/></Node>
    <Node name="B" at="200 0" add="Toggle"/></Node></Screen>)");
  std::string heard;
  made->Find<Toggle>("Tabs/A")->Changed.Add({Me(), [&](bool on) { heard += on ? "A+" : "A-"; }});
  made->Find<Toggle>("Tabs/B")->Changed.Add({Me(), [&](bool on) { heard += on ? "B+" : "B-"; }});
  Tap(made->Find("Tabs/A"));
  EXPECT_EQ(heard, "");
  Tap(made->Find("Tabs/B"));
  EXPECT_EQ(heard, "A-B+");
  EXPECT_FALSE(made->Find("Tabs/A/On")->Active());
  EXPECT_TRUE(made->Find("Tabs/A/Off")->Active());
}

TEST_F(WidgetsTest, ASliderFollowsTheFinger) {
  auto made = Show(R"(<Screen><Node name="S" size="200 40" add="Slider" interactable="true" value="0.25">
    <Node name="Fill" anchor="fill"/><Node name="Handle" size="30 30"/></Node></Screen>)");
  auto slider = made->Find<Slider>("S");
  EXPECT_EQ(made->Find("S/Fill")->Rectangle()->Size().x, 50);
  Finger(TouchPhase::Began, {540, 960});
  EXPECT_NEAR(slider->Value(), 0.5f, 1e-4);
  Finger(TouchPhase::Moved, {2000, 960});
  EXPECT_EQ(slider->Value(), 1);
  EXPECT_EQ(made->Find("S/Handle")->Position().x, 100);
  Finger(TouchPhase::Ended, {2000, 960});
}

constexpr const char* kList = R"(<Screen><ScrollView name="List" size="400 600" upright_bar="Bar" wheel="10">
  <Node name="Viewport" anchor="fill"><Node name="Content" anchor="wide top" size="0 1600"/></Node>
  <Node name="Bar" anchor="tall right" size="20 0" add="Scrollbar"><Node name="Handle" anchor="fill"/></Node></ScrollView></Screen>)";

TEST_F(WidgetsTest, ListFollowsTheFingerAndSpringsBack) {
  auto made = Show(kList);
  auto list = made->Find<ScrollView>("List");
  auto content = list->Content()->Rectangle();
  Step(0.02);  // the first frame reports where it is
  int moves = 0;
  list->Moved.Add({Me(), [&](Vec2) { ++moves; }});
  EXPECT_EQ(list->Normalized(), (Vec2{0, 1}));
  Vec2 start{450, 960};
  Finger(TouchPhase::Began, start);
  Finger(TouchPhase::Moved, start + Vec2{0, 30});
  Finger(TouchPhase::Moved, start + Vec2{0, 130});
  EXPECT_NEAR(content->AnchoredPosition().y, 100, 0.1f);
  EXPECT_EQ(moves, 1);
  Finger(TouchPhase::Moved, start + Vec2{0, -430});
  float pulled = content->AnchoredPosition().y;
  EXPECT_LT(pulled, -100);
  EXPECT_GT(pulled, -460);  // the farther it is pulled, the more it resists
  EXPECT_GT(list->Normalized().y, 1);
  Finger(TouchPhase::Ended, start + Vec2{0, -430});
  Play(2);
  EXPECT_NEAR(content->AnchoredPosition().y, 0, 0.1f);
}

TEST_F(WidgetsTest, FlickedListScrollsOnAndStopsAtItsEnd) {
  auto made = Show(kList);
  auto list = made->Find<ScrollView>("List");
  auto content = list->Content()->Rectangle();
  Vec2 at{450, 800};
  Finger(TouchPhase::Began, at);
  for (int i = 0; i < 8; ++i) Finger(TouchPhase::Moved, at += Vec2{0, 40});
  Finger(TouchPhase::Ended, at);
  float left = content->AnchoredPosition().y;
  Play(0.2);
  EXPECT_GT(content->AnchoredPosition().y, left + 50);
  Play(5);
  EXPECT_LE(content->AnchoredPosition().y, 1000.1f);
  EXPECT_EQ(list->Speed(), Vec2());
}

TEST_F(WidgetsTest, NestedListsScrollSeparatelyAndStopUnderAFinger) {
  auto made =
      Show(R"(<Screen><ScrollView name="Page" size="400 600"><Node name="Content" anchor="wide top" size="0 1600">
    <ScrollView name="Strip" anchor="wide top" size="0 300" horizontal="true" vertical="false">
      <Node name="Content" anchor="tall left" size="1200 0"><Node anchor="fill" add="Button"/></Node></ScrollView>
    </Node></ScrollView></Screen>)");
  auto page = made->Find<ScrollView>("Page"), strip = made->Find<ScrollView>("Page/Content/Strip");
  auto drag = [](Vec2 by) {
    Vec2 at{540, 1100};
    Finger(TouchPhase::Began, at);
    for (int i = 0; i < 6; ++i) Finger(TouchPhase::Moved, at += by);
    Finger(TouchPhase::Ended, at);
  };
  int clicks = 0;
  strip->Content()->Child(0)->Get<Button>()->Clicked.Add({Me(), [&] { ++clicks; }});
  drag({-40, 0});
  EXPECT_LT(strip->Speed().x, 0);
  EXPECT_EQ(page->Content()->Rectangle()->AnchoredPosition(), Vec2());
  Finger(TouchPhase::Began, {540, 1100});
  EXPECT_EQ(strip->Speed(), Vec2());
  Finger(TouchPhase::Ended, {540, 1100});
  EXPECT_EQ(clicks, 0) << "the tap stopped the list instead of clicking the button";
  Tap({540, 1100});
  EXPECT_EQ(clicks, 1);
  float across = strip->Content()->Rectangle()->AnchoredPosition().x;
  drag({0, 20});
  EXPECT_GT(page->Content()->Rectangle()->AnchoredPosition().y, 60);
  EXPECT_EQ(strip->Content()->Rectangle()->AnchoredPosition().x, across);
  EXPECT_GT(page->Speed().y, 0);
  Tap({540, 1100});
  EXPECT_EQ(page->Speed(), Vec2()) << "a finger on the strip also stops the page";
  EXPECT_EQ(clicks, 1);
}

// Children use two fingers, and a palm may lie on the screen.
TEST_F(WidgetsTest, AListFollowsOneFingerAtATime) {
  auto made = Show(kList);
  auto content = made->Find<ScrollView>("List")->Content()->Rectangle();
  Touches::SetSeveralFingers(true);
  Vec2 first{450, 800}, second{450, 1100};
  Finger(TouchPhase::Began, first, 1);
  Finger(TouchPhase::Began, second, 2);
  for (int i = 0; i < 20; ++i) {
    const float before = content->AnchoredPosition().y;
    Finger(TouchPhase::Moved, first += Vec2{0, 8}, 1);
    EXPECT_NEAR(content->AnchoredPosition().y, before, 10);
    Finger(TouchPhase::Moved, second += Vec2{0, 8}, 2);
    EXPECT_NEAR(content->AnchoredPosition().y, before, 10);
  }
  Finger(TouchPhase::Ended, first, 1);
  Finger(TouchPhase::Moved, second += Vec2{0, 8}, 2);
  const float left = content->AnchoredPosition().y;
  Finger(TouchPhase::Moved, second += Vec2{0, 60}, 2);
  EXPECT_NEAR(content->AnchoredPosition().y, left + 60, 1) << "the list follows the remaining finger";
  Finger(TouchPhase::Ended, second, 2);
  Touches::SetSeveralFingers(false);
}

// Trembling hands move 3 mm during a tap, which is 48 units on a phone. A fast flick over the same distance scrolls.
TEST_F(WidgetsTest, SlightlySlippingTapStillClicksInAList) {
  auto made =
      Show(R"(<Screen><ScrollView name="List" size="400 600"><Node name="Content" anchor="wide top" size="0 1600">
    <Node name="Row" anchor="wide top" size="0 200" add="Button"/></Node></ScrollView></Screen>)");
  int clicks = 0;
  made->Find<Button>("List/Content/Row")->Clicked.Add({Me(), [&] { ++clicks; }});
  auto slip = [&](Vec2 by, int frames) {
    made->Find<ScrollView>("List")->SetNormalized({0, 1});
    Vec2 at{540, 1160};
    Finger(TouchPhase::Began, at);
    for (int i = 0; i < frames; ++i) Finger(TouchPhase::Moved, at += by / float(frames));
    Finger(TouchPhase::Ended, at);
    Play(1);
  };
  for (Vec2 by : {Vec2{48, 0}, {-48, 0}, {0, 48}, {0, -48}}) slip(by, 30);
  EXPECT_EQ(clicks, 4);
  slip({0, 65}, 30);
  slip({0, 48}, 8);
  EXPECT_EQ(clicks, 4) << "a longer or faster movement scrolls the list";
}

TEST_F(WidgetsTest, DraggedListFollowsTheFingerAfterCodeMovesIt) {
  auto made = Show(kList);
  auto list = made->Find<ScrollView>("List");
  auto content = list->Content()->Rectangle();
  auto y = [&] { return content->AnchoredPosition().y; };
  Vec2 at{450, 960};
  Finger(TouchPhase::Began, at);
  Finger(TouchPhase::Moved, at += Vec2{0, 30});
  content->SetAnchoredPosition({0, 500});  // by code, such as rows that were added above
  Finger(TouchPhase::Moved, at += Vec2{0, 10});
  EXPECT_NEAR(y(), 510, 0.1f);
  for (int i = 0; i < 5; ++i) Finger(TouchPhase::Moved, at + Vec2{0, float(i & 1)});
  Finger(TouchPhase::Ended, at);
  EXPECT_LT(std::abs(list->Speed().y), 100) << "a jump by code doesn't count as a flick";
  // Code scrolls to another place while the list is pulled far beyond its end.
  Finger(TouchPhase::Began, at);
  Finger(TouchPhase::Moved, at += Vec2{0, -900});
  Finger(TouchPhase::Moved, at += Vec2{0, -900});
  EXPECT_LT(y(), -100);
  content->SetAnchoredPosition({0, 500});
  Finger(TouchPhase::Moved, at += Vec2{0, 10});
  EXPECT_NEAR(y(), 510, 0.1f);
  Finger(TouchPhase::Ended, at);
  // The finger catches the list while it comes back from beyond its end.
  content->SetAnchoredPosition({0, -200});
  Finger(TouchPhase::Began, at = {450, 960});
  Finger(TouchPhase::Moved, at += Vec2{30, 0});
  const float caught = y();
  EXPECT_LT(caught, -50);
  Finger(TouchPhase::Moved, at += Vec2{1, 0});
  EXPECT_NEAR(y(), caught, 0.5f);
  Finger(TouchPhase::Ended, at);
}

TEST_F(WidgetsTest, ListReportsEveryMoveAndUpdatesItsScrollbar) {
  auto made = Show(kList);
  auto list = made->Find<ScrollView>("List");
  auto bar = made->Find<Scrollbar>("List/Bar");
  Vec2 told;
  list->Moved.Add({Me(), [&](Vec2 at) { told = at; }});
  Step(0.02);
  EXPECT_NEAR(bar->Part(), 600.f / 1600, 1e-4);
  list->Content()->Rectangle()->SetAnchoredPosition({0, 500});
  Step(0.02);
  EXPECT_NEAR(told.y, 0.5f, 1e-4);
  EXPECT_NEAR(bar->Value(), 0.5f, 1e-4);
  bar->SetValue(0.25f);
  EXPECT_NEAR(list->Content()->Rectangle()->AnchoredPosition().y, 750, 0.1f);
  list->Content()->Rectangle()->SetSizeDelta({0, 160000});
  Step(0.02);
  EXPECT_NEAR(bar->node()->Find("Handle")->Rectangle()->Size().y, 20, 0.1f) << "the handle stays large enough to touch";
  list->SetNormalized({0, 1});
  EXPECT_NEAR(list->Content()->Rectangle()->AnchoredPosition().y, 0, 0.1f);
  Touches::FeedWheel({450, 960}, {0, -3});
  Step(0.02);
  EXPECT_NEAR(list->Content()->Rectangle()->AnchoredPosition().y, 30, 0.1f);
  // If code moves the list far beyond its end, it slides back.
  list->Content()->Rectangle()->SetAnchoredPosition({0, -600});
  Play(2);
  EXPECT_NEAR(list->Content()->Rectangle()->AnchoredPosition().y, 0, 0.1f);
}

TEST_F(WidgetsTest, TextInputEnforcesItsFilterAndLimit) {
  auto made = Show(R"(<Screen><Node name="In" size="400 80" add="TextInput" limit="5">
    <Label name="Text"/><Label name="Hint" text="Name"/></Node></Screen>)");
  auto input = made->Find<TextInput>("In");
  Touches::FeedText("lost");
  Step(0.02);
  EXPECT_EQ(input->Text(), "");
  Tap(made->Find("In"));
  EXPECT_FALSE(made->Find("In/Hint")->Active());
  input->allows = {Me(), [](char32_t c) { return c != 'x'; }};
  Touches::FeedText(
      "axb\n\xF0\x9F\x98\x80"
      "cd");  // the emoji counts as two characters
  Step(0.02);
  EXPECT_EQ(input->Text(),
            "ab\xF0\x9F\x98\x80"
            "c");
  Touches::FeedKey(Key::Backspace);
  Touches::FeedKey(Key::Backspace);
  std::string entered;
  input->Entered.Add({Me(), [&](const std::string& text) { entered = text; }});
  Touches::FeedKey(Key::Enter);
  Step(0.02);
  EXPECT_EQ(entered, "ab");
  EXPECT_FALSE(Touches::Selected());
  EXPECT_EQ(made->Find<Label>("In/Text")->Text(), "ab");
}

TEST_F(WidgetsTest, TextInputEditsWholeCharactersAndAllowsCorrections) {
  auto made = Show(R"(<Screen><Node name="In" size="400 80" add="TextInput"><Label name="Text"/></Node></Screen>)");
  auto input = made->Find<TextInput>("In");
  int told = 0;
  input->Changed.Add({Me(), [&](const std::string& text) {
                        ++told;
                        std::string upper = text;
                        for (char& c : upper) c = char(c >= 'a' && c <= 'z' ? c - 32 : c);
                        input->SetText(upper);
                      }});
  Tap(made->Find("In"));
  Touches::FeedText("ab");
  Step(0.02);
  EXPECT_EQ(input->Text(), "AB");
  EXPECT_EQ(told, 2);
  Touches::FeedText("👨‍👩‍👧e\u0301🇩🇪");
  for (int i = 0; i < 2; ++i) Touches::FeedKey(Key::Backspace);
  Step(0.02);
  EXPECT_EQ(input->Text(), "AB👨‍👩‍👧");
  for (int i = 0; i < 2; ++i) Touches::FeedKey(Key::Left);
  Touches::FeedComposed("に");
  Step(0.02);
  EXPECT_EQ(made->Find<Label>("In/Text")->Text(), "Aに|B👨‍👩‍👧");
  Touches::FeedText("日");
  Step(0.02);
  EXPECT_EQ(input->Text(), "A日B👨‍👩‍👧");
}

TEST_F(WidgetsTest, LabelsFollowTheLanguage) {
  static std::string language;
  language = "en";
  Label::SetLookup([](std::string_view key) { return language + std::string(key.substr(5)); });
  auto made = Show(R"(<Screen><Label name="A" text="&amp;key.ok"/><Label name="B" text="ok" active="false"/>
    <Label name="C" text="&amp;key.c" active="false"/></Screen>)");
  EXPECT_EQ(made->Find<Label>("A")->Text(), "enok");
  language = "de";
  Label::LanguageChanged();
  EXPECT_EQ(made->Find<Label>("A")->Text(), "deok");
  made->Find("C")->SetActive(true);
  EXPECT_EQ(made->Find<Label>("C")->Text(), "dec");
  auto label = made->Find<Label>("A");
  label->SetText("&key.ok");  // a player's name may look like a key
  EXPECT_EQ(label->Text(), "&key.ok");
  EXPECT_EQ(Copy(label->node(), made)->Get<Label>()->Text(), "&key.ok");
  label->SetKey("&key.ok");
  EXPECT_EQ(label->Text(), "deok");
  label->SetKey("plain");
  EXPECT_EQ(label->Text(), "plain");
  Label::SetLookup(nullptr);
}

}  // namespace
