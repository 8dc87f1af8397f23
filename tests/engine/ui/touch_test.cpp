#include "engine/ui/touch.h"

#include <array>
#include <optional>

#include "engine/data/text.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/one_finger.h"
#include "engine/ui/scroll_view.h"
#include "screen_fixture.h"

using namespace engine;

namespace {

struct TouchTest : ScreenFixture {
  std::string heard;
  Callback<void()> Hear(std::string what) {
    return {static_cast<Object*>(this), [this, what] { heard += what + ";"; }};
  }
  Callback<void(const Touch&)> HearTouch(std::string what) {
    return {static_cast<Object*>(this), [this, what](const Touch&) { heard += what + ";"; }};
  }
  std::string Heard() { return std::exchange(heard, ""); }
};

TEST_F(TouchTest, TopmostNodeOrItsNearestTouchableParentIsClicked) {
  auto made = Show(R"(<Screen>
    <Node name="Below" size="400 400" add="Button"><Node name="Icon" size="100 100"><Image anchor="fill" touchable="true"/></Node></Node>
    <Node name="Above" at="150 0" size="200 200" add="Button"><Label anchor="fill" text="x"/></Node>
  </Screen>)");
  auto below = made->Find<Button>("Below"), above = made->Find<Button>("Above");
  below->Clicked.Add(Hear("below"));
  above->Clicked.Add(Hear("above"));
  Tap(made->Find("Below/Icon"));
  EXPECT_EQ(Heard(), "below;");
  Tap(made->Find("Above"));
  EXPECT_EQ(Heard(), "above;");
  above->SetInteractable(false);  // still takes the touch
  Tap(made->Find("Above"));
  EXPECT_EQ(Heard(), "");
  made->Find("Above")->Add<CanvasGroup>()->touchable = false;
  Tap(Vec2{540 + 100, 960});
  EXPECT_EQ(Heard(), "below;");
  // A press that ends elsewhere is no click, nor is one that was cancelled.
  Finger(TouchPhase::Began, {540, 960});
  Finger(TouchPhase::Ended, {540, 100});
  Finger(TouchPhase::Began, {540, 960});
  Finger(TouchPhase::Cancelled, {540, 960});
  EXPECT_EQ(Heard(), "");
  EXPECT_EQ(Touches::AllAt({540, 960}).size(), 2u);
}

TEST_F(TouchTest, TouchAreaReportsAllTouchEventsInOrder) {
  auto made = Show(R"(<Screen><Node name="Area" size="300 300" add="TouchArea"/></Screen>)");
  auto area = made->Find<TouchArea>("Area");
  EXPECT_FALSE(Touches::HitsUI({540, 960}));  // nobody listens
  area->Pressed.Add(HearTouch("press"));
  area->Released.Add(HearTouch("release"));
  area->Clicked.Add(HearTouch("click"));
  area->DragBegun.Add(HearTouch("begin"));
  area->Dragged.Add(HearTouch("drag"));
  area->DragEnded.Add(HearTouch("end"));
  area->Entered.Add(HearTouch("enter"));
  area->Left.Add(HearTouch("leave"));
  EXPECT_TRUE(Touches::HitsUI({540, 960}));
  Tap(made->Find("Area"));
  EXPECT_EQ(Heard(), "enter;press;release;click;leave;");
  Finger(TouchPhase::Began, {540, 960});
  Finger(TouchPhase::Moved, {550, 960});
  EXPECT_EQ(Heard(), "enter;press;");
  EXPECT_EQ(Touches::Down().size(), 1u);
  Finger(TouchPhase::Moved, {600, 960});
  Finger(TouchPhase::Moved, {900, 960});
  EXPECT_EQ(Heard(), "begin;drag;leave;drag;");
  Finger(TouchPhase::Ended, {900, 960});
  EXPECT_EQ(Heard(), "release;end;");
  Step(0.02);
  EXPECT_TRUE(Touches::Down().empty());
}

TEST_F(TouchTest, PollingOncePerFrameSeesEveryTouch) {
  auto see = [] {
    std::string seen;
    for (auto& t : Touches::Down())
      seen += Format("{0} {1} {2};", t.finger, std::array{"began", "moved", "ended", "cancelled"}[size_t(t.phase)],
                     int(t.moved.x));
    return seen;
  };
  Touches::Feed({0, TouchPhase::Began, {5, 5}});
  Touches::Feed({0, TouchPhase::Moved, {8, 5}});
  Touches::Feed({0, TouchPhase::Ended, {8, 5}});
  std::string all;
  for (int i = 0; i < 3; ++i) {
    Step(0.02);
    all += see() + "|";
  }
  EXPECT_EQ(all, "0 began 3;|0 ended 0;||") << "a tap shorter than a frame";
  for (auto phase : {TouchPhase::Began, TouchPhase::Ended, TouchPhase::Began, TouchPhase::Ended})
    Touches::Feed({0, phase, {5, 5}});
  for (int i = 0; i < 3; ++i) Step(0.02);
  EXPECT_EQ(see(), "") << "two taps in one frame";
  Finger(TouchPhase::Began, {5, 5});
  Touches::Feed({0, TouchPhase::Moved, {15, 5}});
  Finger(TouchPhase::Moved, {35, 5});
  EXPECT_EQ(see(), "0 moved 30;");
  Step(0.02);
  EXPECT_EQ(see(), "0 moved 0;") << "the finger rests";
  Finger(TouchPhase::Cancelled, {35, 5});
  EXPECT_EQ(see(), "0 cancelled 0;");
  Step(0.02);
  EXPECT_EQ(see(), "");
}

// Trembling hands move 3 mm during a tap, which is beyond the edge of a small button.
TEST_F(TouchTest, TapMaySlipSlightlyOffAButton) {
  auto made = Show(R"(<Screen><Node name="Close" size="104 104" add="Button"/>
    <Node name="Next" at="104 0" size="104 104" add="Button"/></Screen>)");
  made->Find<Button>("Close")->Clicked.Add(Hear("close"));
  made->Find<Button>("Next")->Clicked.Add(Hear("next"));
  for (float way : {-48.f, 48.f, -200.f}) {
    Finger(TouchPhase::Began, {540 + way / 4, 960});
    Finger(TouchPhase::Ended, {540 + way * 5 / 4, 960});
  }
  EXPECT_EQ(Heard(), "close;close;") << "the third touch moved too far for a tap";
}

TEST_F(TouchTest, HandlerMayDestroyTheTouchedNode) {
  auto made = Show(R"(<Screen><Node name="A" size="300 300" add="Button TouchArea"/></Screen>)");
  made->Find<Button>("A")->Clicked.Add({static_cast<Object*>(this), [made] { DestroyNow(made); }});
  made->Find<Button>("A")->Clicked.Add(Hear("after"));
  Tap(made->Find("A"));
  EXPECT_FALSE(made);
  EXPECT_EQ(log, std::vector<std::string>());
}

// Otherwise the second tap would press something below the window.
TEST_F(TouchTest, DoubleTapClosesOnlyOneWindow) {
  auto made = Show(R"(<Screen><Node name="Below" size="300 300" add="Button"/>
    <Node name="Window" size="300 300" add="Button"/></Screen>)");
  int below = 0;
  made->Find<Button>("Below")->Clicked.Add({static_cast<Object*>(this), [&] { ++below; }});
  made->Find<Button>("Window")->Clicked.Add({static_cast<Object*>(this), [&] { Destroy(made->Find("Window")); }});
  for (int i = 0; i < 2; ++i) Tap({540, 960});
  EXPECT_EQ(below, 0);
  Step(0.4);
  Tap({540, 960});
  EXPECT_EQ(below, 1);
}
// Otherwise the second tap would press something in the window, even if that covers the game like another program.
TEST_F(TouchTest, DoubleTapDoesNotPressTheOpenedWindow) {
  for (bool covers : {false, true}) {
    auto made = Show(R"(<Screen><Node name="Opens" size="300 300" add="Button"/>
      <Node name="Window" size="300 300" active="false" add="Canvas Button" overrides="true" order="9"/></Screen>)");
    int pressed = 0;
    made->Find<Button>("Opens")->Clicked.Add(
        {static_cast<Object*>(this), [&] { made->Find("Window")->SetActive(true); }});
    made->Find<Button>("Window")->Clicked.Add({static_cast<Object*>(this), [&] { ++pressed; }});
    Tap({540, 960});
    const Guard cover = covers ? CoveredByOtherApp().Take() : Guard();
    Tap({540, 960});
    EXPECT_EQ(pressed, 0) << covers;
    Step(0.4);
    Tap({540, 960});
    EXPECT_EQ(pressed, 1) << covers;
    DestroyNow(made);
    Step(0.4);
  }
}
TEST_F(TouchTest, ButtonIsNotClickedOnceAWindowCoversIt) {
  auto made = Show(R"(<Screen><Node name="Held" size="300 300" add="Button"/>
    <Node name="Window" size="300 300" active="false" add="Canvas Button" overrides="true" order="9"/></Screen>)");
  made->Find<Button>("Held")->Clicked.Add(Hear("held"));
  Finger(TouchPhase::Began, {540, 960});
  made->Find("Window")->SetActive(true);
  Finger(TouchPhase::Ended, {540, 960});
  EXPECT_EQ(Heard(), "");
}
TEST_F(TouchTest, AcceptsOneOrSeveralFingersAndNoneWhileLocked) {
  auto made = Show(R"(<Screen><Node name="A" at="-200 0" size="200 200" add="Button"/>
    <Node name="B" at="200 0" size="200 200" add="Button"/></Screen>)");
  made->Find<Button>("A")->Clicked.Add(Hear("a"));
  made->Find<Button>("B")->Clicked.Add(Hear("b"));
  Vec2 a = Middle(made->Find("A")), b = Middle(made->Find("B"));
  auto both = [&] {
    Finger(TouchPhase::Began, a, 1);
    Finger(TouchPhase::Began, b, 2);
    Finger(TouchPhase::Ended, b, 2);
    Finger(TouchPhase::Ended, a, 1);
  };
  both();
  EXPECT_EQ(Heard(), "a;");
  Touches::SetSeveralFingers(true);
  both();
  EXPECT_EQ(Heard(), "b;a;");
  {
    OneFinger alone;
    both();
    EXPECT_EQ(Heard(), "a;");
  }
  both();
  EXPECT_EQ(Heard(), "b;a;");
  Touches::SetSeveralFingers(false);
  {
    const SeveralFingers step;
    const OneFinger alone;
    both();
    EXPECT_EQ(Heard(), "b;a;") << "SeveralFingers takes precedence over OneFinger";
  }
  {
    Finger(TouchPhase::Began, a);
    TouchLock lock;
    Finger(TouchPhase::Ended, a);
    Tap(b);
  }
  EXPECT_EQ(Heard(), "");
  Tap(b);
  EXPECT_EQ(Heard(), "b;");
}

// Two fingers are lifted together, and the first tap locks touches for a moment.
TEST_F(TouchTest, FingerLiftedDuringALockIsReleased) {
  auto made = Show(R"(<Screen><Node name="A" at="-200 0" size="200 200" add="Button"/>
    <Node name="B" at="200 0" size="200 200" add="Button"/></Screen>)");
  std::optional<TouchLock> lock;
  made->Find<Button>("A")->Clicked.Add({static_cast<Object*>(this), [&] { lock.emplace(); }});
  made->Find<Button>("B")->Clicked.Add(Hear("b"));
  const Vec2 a = Middle(made->Find("A")), b = Middle(made->Find("B"));
  Touches::SetSeveralFingers(true);
  Finger(TouchPhase::Began, a, 1);
  Finger(TouchPhase::Began, b, 2);
  Touches::Feed({1, TouchPhase::Ended, a});
  Finger(TouchPhase::Ended, b, 2);
  ASSERT_TRUE(lock);
  lock.reset();
  const OneFinger alone;
  Tap(b);
  Touches::SetSeveralFingers(false);
  EXPECT_EQ(Heard(), "b;");
}

TEST_F(TouchTest, TheScreenHidesTheSceneFromTouches) {
  static Ref<Node> thing;
  thing = Node::Make("Thing");
  auto area = thing->Add<TouchArea>();
  area->Clicked.Add(HearTouch("thing"));
  auto cast = [](Vec2) { return thing.get(); };
  Touches::AddSceneCaster(cast);
  Tap(Vec2{100, 100});
  EXPECT_EQ(Heard(), "thing;");
  Show(R"(<Screen><Field anchor="fill"/></Screen>)");
  Tap(Vec2{100, 100});
  EXPECT_EQ(Heard(), "");
  Touches::RemoveSceneCaster(cast);
  DestroyNow(thing);
}

TEST_F(TouchTest, HigherCanvasesGetTouchesFirstAndMasksClipThem) {
  auto made = Show(R"(<Screen>
    <Node name="High" size="200 200" add="Canvas" overrides="true" order="10"><Node name="In" anchor="fill" add="Button"/></Node>
    <Node name="Late" size="400 400" add="Button"/>
    <Node name="Window" at="0 400" size="100 100" add="RectMask"><Node name="Wide" size="600 100" add="Button"/></Node>
  </Screen>)");
  EXPECT_EQ(Touches::Topmost({540, 960}), made->Find("High/In"));
  EXPECT_EQ(Touches::Topmost({540 + 150, 960}), made->Find("Late"));
  EXPECT_EQ(Touches::Topmost({540, 1360}), made->Find("Window/Wide"));
  EXPECT_FALSE(Touches::Topmost({540 + 200, 1360}));
  made->Find("High/In")->SetScale(0);  // its size is 0 now, so it gets no more touches
  EXPECT_EQ(Touches::Topmost({540, 960}), made->Find("Late"));
  EXPECT_EQ(Touches::Topmost({540, 1360}), made->Find("Window/Wide"));
}

}  // namespace
