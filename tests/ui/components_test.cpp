// The small components that templates add to nodes.
#include <gtest/gtest.h>

#include "engine/draw/sprite_renderer.h"
#include "engine/platform/platform.h"
#include "tests/play/player.h"
#include "ui/quality_mgr.h"
#include "ui/reserved/behaviour_event.h"
#include "ui/reserved/bm_font_scale.h"
#include "ui/reserved/bubble_label_info.h"
#include "ui/reserved/ck_scroll_view.h"
#include "ui/reserved/reuseable.h"
#include "ui/reserved/toggle_button.h"
#include "ui/scene_root.h"
#include "ui/ui_root.h"
#include "ui/widgets/bar_mark.h"

using namespace engine;

namespace {

// Builds a node with a rectangle of the given size, so a test can set up the few nodes it needs
// without a template.
Ref<Node> Thing(const char* name, Ref<Node> parent, Vec2 size, Vec3 at = {}) {
  auto thing = Node::Make(name, parent);
  RectOf(thing).SetSizeDelta(size);
  thing->SetPosition(at);
  return thing;
}
Ref<Node> Screen() { return UIRoot::Instance().ViewRoot(); }

// The spot lies inside a list, so a finger that moves a little must still click, while a longer
// drag belongs to the list. Moving by 20 counts as a click and moving by 150 doesn't.
TEST(Components, HotSpotInAScrollViewIgnoresDrags) {
  struct Counter : Object {
    int clicks = 0;
    void Click() { ++clicks; }
  };
  Player player;
  auto counter = New<Counter>();
  auto view = Thing("List", Screen(), {800, 800});
  view->Add<CKScrollView>();
  auto content = Thing("Content", view, {800, 2000});
  Thing("Spot", content, {300, 300})->Add<CKEmptyButton>()->OnPointClick.Add({counter.get(), &Counter::Click});
  player.Play(0.1);
  player.Drag("Spot", {0, 20}, 0.2);
  EXPECT_EQ(counter->clicks, 1);
  player.Drag("Spot", {0, 150}, 0.2);
  EXPECT_EQ(counter->clicks, 1);
}

// Only places within the given area hold a child, and a place that leaves it gives its child back
// for others to use. The first place starts in the middle and the second at x 5000, far outside.
TEST(Components, HiddenPlacesLendTheirChildToVisibleOnes) {
  Player player;
  auto pattern = Thing("Pattern", Screen(), {50, 50});
  Ref<Node> places[2];
  for (int i = 0; i < 2; ++i) {
    places[i] = Thing("Place", Screen(), {100, 100}, {i * 5000.f, 0, 0});
    places[i]->Add<UIReuseable>()->Init(pattern, {-1000, -1000, 2000, 2000}, nullptr);
  }
  player.Play(0.3);
  ASSERT_EQ(places[0]->ChildCount(), 1u);
  EXPECT_EQ(places[1]->ChildCount(), 0u);
  Node* child = places[0]->Child(0);
  // The pattern measures 50 by 50, but its copy takes the size of the place, 100 by 100.
  EXPECT_EQ(RectOf(child).Size(), Vec2(100, 100));
  // The first place has to leave, and time has to pass, before the second one arrives. Otherwise
  // no free child would be there to be reused.
  places[0]->SetPosition({5000, 0, 0});
  player.Play(0.1);
  places[1]->SetPosition({});
  player.Play(0.1);
  EXPECT_EQ(places[1]->Child(0), child);
  // The pool is shared, so it is emptied before the next test.
  UIReuseable::ClearPool();
}

TEST(Components, ToggleReportsOnlyChanges) {
  struct Heard : Object {
    std::vector<bool> states;
    void Hear(bool on) { states.push_back(on); }
  };
  Player player;
  auto heard = New<Heard>();
  auto root = Thing("Switch", Screen(), {200, 100});
  for (const char* name : {"On", "Off", "Knob"}) Thing(name, root, {10, 10});
  Thing("Left", root, {10, 10}, {-50, 0, 0});
  Thing("Right", root, {10, 10}, {50, 0, 0});
  Thing("Button", root, {200, 100})->Add<Button>();
  // The toggle gets its parts by name, so the nodes above must exist first.
  auto toggle = New<UIToggleButton>(
      root, UIToggleButton::InitInfo{"Button", "On", "Off", "Knob", "Left", "Right", {heard.get(), &Heard::Hear}});
  // It starts switched off, with the knob at the left mark.
  EXPECT_EQ(root->Find("Knob")->Position().x, -50);
  // The state is already off, so this must not be reported. The tap then switches it on, which
  // gives the single true expected below.
  toggle->Toggle(false);
  player.Tap("Switch/Button");
  // Gives the knob time to slide from -50 to 50.
  player.Play(0.3);
  EXPECT_EQ(heard->states, std::vector<bool>{true});
  EXPECT_EQ(root->Find("Knob")->Position().x, 50);
  EXPECT_TRUE(root->Find("On")->ActiveSelf());
  EXPECT_FALSE(root->Find("Off")->ActiveSelf());
}

TEST(Components, MovementReportsItsStartAndEnd) {
  struct Heard : Object {
    std::string all;
  };
  Player player;
  auto heard = New<Heard>();
  auto thing = Thing("Thing", Screen(), {10, 10});
  auto events = thing->Add<BehaviourEventEx>();
  for (std::string name : {"OnMoveBegin", "OnMove", "OnMoveEnd"})
    events->RegisterEvent(name, {heard.get(), [to = heard.get(), name] { to->all += name + " "; }});
  // Lets the node come to rest at its first position, so that only the move below is reported.
  player.Play(0.1);
  thing->SetPosition({5, 0, 0});
  player.Play(0.1);
  // A single jump gives each of the three events exactly once, in this order.
  EXPECT_EQ(heard->all, "OnMoveBegin OnMove OnMoveEnd ");
}

// "Hi" fits the box at the label's own size of 40 and must keep it, so both its limits are 40. The
// long text has to shrink to between 10 and 30.
TEST(Components, TextSizeAdaptsToItsBox) {
  Player player;
  for (auto [text, smallest, largest] :
       {std::tuple("Hi", 40, 40), {"A long text that needs more than one line", 10, 30}}) {
    auto node = Thing("Fit", Screen(), {200, 60});
    auto label = node->Add<Label>();
    label->SetSize(40);
    label->SetText(text);
    node->Add<BMFontScale>();
    player.Play(0.2);
    EXPECT_GE(*label->letters, float(smallest)) << text;
    EXPECT_LE(*label->letters, float(largest)) << text;
    EXPECT_LE(label->PreferredSize().y, 60) << text;
    // Halving the height to 30 must make the text adapt again, without a new text being set.
    RectOf(node).SetSizeDelta({200, 30});
    player.Play(0.1);
    EXPECT_LE(label->PreferredSize().y, 30) << text;
  }
}

TEST(Components, BubbleLabelIsPlacedInTheNearestCorner) {
  Player player;
  auto area = Thing("Area", Screen(), {800, 1000});
  struct Case {
    Vec3 at;
    BubbleLabelInfo::Area area;
    float angle;
  };
  using Area = BubbleLabelInfo::Area;
  for (auto& c : {Case{{-200, 300, 0}, Area::LeftTop, 45},
                  {{200, 300, 0}, Area::RightTop, 315},
                  {{-200, -300, 0}, Area::LeftBottom, 135},
                  {{200, -300, 0}, Area::RightBottom, 225},
                  {{0, 0, 0}, Area::RightBottom, 180 + 38.66f}}) {
    BubbleLabelInfo info(Thing("Thing", area, {10, 10}, c.at), area);
    EXPECT_EQ(info.BubbleArea, c.area);
    EXPECT_NEAR(info.Angle, c.angle, 0.01f);
  }
}

TEST(Components, SpritesFarFromTheCameraAreDisabled) {
  Player player;
  auto& root = SceneRoot::Instance();
  auto near = Node::Make("Near", root.mRoot)->Add<SpriteRenderer>(),
       far = Node::Make("Far", root.mRoot)->Add<SpriteRenderer>();
  far->node()->SetPosition({60, 0, 0});
  root.AddObjectToGrid(root.mRoot);
  // Visibility is worked out by this call, so it's made again after the camera has moved.
  root.checkGridVisible();
  EXPECT_TRUE(near->Enabled());
  EXPECT_FALSE(far->Enabled());
  root.mSceneCamera->node()->SetPosition({60, 0, -100});
  root.checkGridVisible();
  EXPECT_FALSE(near->Enabled());
  EXPECT_TRUE(far->Enabled());
  // Removes the scene root together with the moved camera, so the next test doesn't inherit them.
  Destroy(Ref<Node>(root.node()));
}

// A mark's place is a share of the bar's width, while positions count from the middle. On a bar
// 400 wide, a place of 0.75 belongs at x 100.
TEST(Components, MarksAreAtTheirPositionOnABar) {
  Player player;
  auto view = player.Open("Prefabs/UI/Activities/Chests/CollectDiamondView");
  Ref<Node> bar = view->Find("Root/Bar"), boxes = view->Find("Root/Bar/Boxes");
  player.Play(0.1);
  const Vec2 size = bar->Rectangle()->Size();
  for (auto& box : boxes->Children())
    EXPECT_NEAR(box->Position().x, size.x * (*box->Get<Mark>()->place - 0.5f), 1) << box->Name();
}

TEST(Components, WorldIsHiddenWhileAnyGuardIsHeld) {
  Player player;
  // Static, so that the lambda below can use it without a capture.
  static Ref<Node> world;
  world = Node::Make("World");
  auto before = std::exchange(SceneRoot::shownWorld, [] { return world; });
  // Both guards hide the same world. Releasing one must not show it while the other is still held.
  Guard game = SceneRoot::Instance().Hide(), window = SceneRoot::Instance().Hide();
  window.Release();
  EXPECT_FALSE(world->ActiveSelf());
  game.Release();
  EXPECT_TRUE(world->ActiveSelf());
  // The earlier function is put back before the world is destroyed, so nothing asks for the
  // destroyed node through it.
  SceneRoot::shownWorld = before;
  DestroyNow(world);
  Destroy(Ref<Node>(SceneRoot::Instance().node()));
}

TEST(Components, GraphicsQualityDependsOnThePhonesMemory) {
  Player player;
  using Level = QualityMgr::QualityLevel;
  // The levels step up with memory: 1999 is VeryLow, 2050 Low and 2500 Medium. A memory of 0 gives
  // High instead of the lowest level, and on Linux even 1500 gives High.
  for (auto& [system, memory, level] : {std::tuple("Android 9", 1999, Level::VeryLow),
                                        {"Android 9", 2050, Level::Low},
                                        {"Android 9", 2500, Level::Medium},
                                        {"Android 9", 0, Level::High},
                                        {"Linux 6.1", 1500, Level::High}}) {
    Platform::Get().system = system;
    Platform::Get().memoryMb = memory;
    QualityMgr::MatchQuality();
    EXPECT_EQ(QualityMgr::Level, level) << system << memory;
  }
}

}  // namespace
