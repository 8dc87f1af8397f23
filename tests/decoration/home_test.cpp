#include <gtest/gtest.h>

#include "core/composition.h"
#include "core/debug_options.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/fsm.h"
#include "core/game.h"
#include "core/services/island_service.h"
#include "decoration/actors/town_life.h"
#include "decoration/catalogue/select_popup.h"
#include "decoration/manager.h"
#include "decoration/map/deco_map.h"
#include "decoration/map/deco_point.h"
#include "decoration/map/pinch_map.h"
#include "decoration/panel/clearance_view.h"
#include "decoration/panel/main_view.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "engine/ui/touch.h"
#include "progress/home_param.h"
#include "sdk/sdk.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "tests/decoration/purse.h"
#include "tests/play/player.h"
#include "ui/fly/fly_targets.h"
#include "ui/notices/fly_notice.h"
#include "ui/quality_mgr.h"
#include "ui/scene_root.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

// Another mode, from which the player comes home.
struct Elsewhere : IFsmState {
  FsmStateType Type() const override { return FsmStateType::Makeover; }
  Task<bool> PreEnterAsync(std::shared_ptr<FsmParam>) override { co_return true; }
};

struct AtHome : testing::Test {
  Player player;
  Purse purse;
  Framework::Fsm& Modes() { return Main::Game()->Fsm(); }
  void Enter(FsmStateType from = FsmStateType::Login) {
    GoHome(from);
    player.Play(3);
    ASSERT_TRUE(Modes().CurrentState());
    ASSERT_EQ(Modes().CurrentState()->Type(), FsmStateType::Decoration);
  }
  AtHome() {
    AddStates(Modes());
    GetStorage<StorageGlobal>().guide.worldIntroFinished.Set(1, true);
  }
  DecoMap& Map() { return *DecoMap::Instance(); }
  // Returns the pixel at which a finger touches a point of the map.
  Vec2 Pixels(int32_t node) { return Map().PinchMap().ToPixels(Map().Point(node)->Foot() + Vec2{0, 0.2f}); }
  void LookAt(int32_t node) {
    Map().PinchMap().FocusTargetPosition(Map().Point(node)->Foot(), 1);
    player.Play(0.2);
  }
  void Hold(Vec2 pixels) {
    Touches::Feed({0, TouchPhase::Began, pixels});
    player.Play(1);
    Touches::Feed({0, TouchPhase::Ended, pixels});
    player.Play(0.5);
  }
  bool PanelOpen() { return bool(UIViewSystem::Instance()->Get<DecorationMainView>()); }
};

TEST_F(AtHome, AreaCanBeBuiltAgainAfterADeveloperReset) {
  Enter();
  auto built = [] { return DecoManager::Instance()->FindArea(101)->IsFinish(); };
  PressDebugOption("unlockCurrentArea");
  EXPECT_TRUE(built());
  PressDebugOption("clearDecoStorage");
  player.Play(2);
  EXPECT_TRUE(DecoMap::Instance());
  EXPECT_FALSE(built());
  PressDebugOption("unlockCurrentArea");
  EXPECT_TRUE(built());
}

TEST_F(AtHome, AStarBuysABuildingByTouch) {
  purse.stars = 2;
  Enter();
  EXPECT_EQ(Map().Point(101001)->Node()->CurrentItem()->Id(), 1010010) << "the point shows a mess at first";
  ASSERT_TRUE(player.Tap("UIWorldMainBubble(Clone)"));
  player.Play(0.8);
  ASSERT_TRUE(PanelOpen());
  EXPECT_EQ(player.Text("TopGroup/Stars"), "2");
  ASSERT_TRUE(player.Tap("SureSelectButton"));
  EXPECT_EQ(purse.stars, 1) << "the star is paid at the tap, not after the animation";
  EXPECT_EQ(Map().Point(101001)->Node()->Status(), DecoNodeStatus::Finish);
  player.Play(0.3);
  EXPECT_TRUE(player.Sees("VFX_Trail_0(Clone)")) << "the star is flying";
  player.Picture("star_flies");
  EXPECT_TRUE(player.Waits([&] { return player.Sees("UIWorldSceneNPCDialog(Clone)"); }, 3)) << "a passer-by cheers";
  player.Play(0.3);
  player.Picture("passer_by");
  EXPECT_TRUE(player.Waits([&] { return !PanelOpen(); }, 3));
  player.Play(2);
  EXPECT_FALSE(player.Sees("UIWorldSceneNPCDialog(Clone)"));
  EXPECT_FALSE(Map().IsStill());
  EXPECT_FALSE(TouchLock::Locked());
  EXPECT_TRUE(player.Sees("UIWorldMainBubble(Clone)")) << "the next building is offered";
  player.Picture("lobby_at_home");
}

TEST_F(AtHome, BuildingBubblesAppearFromLevelThreeOn) {
  purse.level = 2;
  Enter();
  EXPECT_FALSE(player.Sees("UIWorldMainBubble(Clone)"));
}

TEST_F(AtHome, AreaCompletedByATableChangePaysOnce) {
  for (auto& stage : DecoManager::Instance()->FindArea(101)->Stages())
    stage->Record().state = int32_t(DecoStageStatus::Finished);
  for (int logins = 0; logins < 2; ++logins) {
    Enter();
    EXPECT_EQ(purse.coins, 100);
    EXPECT_EQ(player.Sees("Hooray!"), logins == 0) << "the player is told only once";
    EXPECT_TRUE(Map().Point(102001)->node()->Active()) << "the next area is open";
  }
}

TEST_F(AtHome, AnExtendedAreaDoesNotPromiseItsGiftAgain) {
  Enter();
  const auto box = [&] {
    DecoManager::Instance()->Select(101001);
    player.Play(0.8);
    return (*player.Find("TopGroup/Box")->Get<Image>()->sprite)->name;
  };
  EXPECT_EQ(box(), "gift");
  DecoManager::Instance()->FindArea(101)->Record().state = int32_t(DecoAreaStatus::Complete);
  EXPECT_EQ(box(), "chest-open");
}

TEST_F(AtHome, TooFewStarsKeepThePanelOpen) {
  Enter();
  player.Tap("UIWorldMainBubble(Clone)");
  player.Play(0.8);
  player.Tap("SureSelectButton");
  player.Play(0.5);
  EXPECT_TRUE(player.Sees("UILackStars(Clone)"));
  EXPECT_TRUE(PanelOpen());
  EXPECT_EQ(Map().Point(101001)->Node()->Status(), DecoNodeStatus::Unlock);
}

TEST_F(AtHome, SaysWhenNoVideoIsAvailableForABuilding) {
  auto& home = *DecoManager::Instance();
  const_cast<TableNodes&>(home.FindNode(101001)->Config()).costType = 999;
  SDK::GetInstance().words["ads"] = "none";
  purse.level = 20;
  Enter();
  ASSERT_TRUE(home.Select(101001));
  player.Play(0.8);
  player.Picture("for_a_video");
  ASSERT_TRUE(player.Tap("ADSButton"));
  player.Play(0.3);
  EXPECT_TRUE(player.Sees("The video is still loading. Try again in a moment!"));
  EXPECT_TRUE(PanelOpen());
  SDK::GetInstance().words.clear();
  player.Play(40);  // a video is available now
  ASSERT_TRUE(player.Tap("ADSButton"));
  player.Play(6);
  ASSERT_TRUE(player.Tap("Close"));
  EXPECT_TRUE(player.Waits([&] { return home.FindNode(101001)->IsOwned() && !PanelOpen(); }, 5));
}

// The table may list more than four gifts.
TEST_F(AtHome, AllGiftsOfAnAreaFitInTheWindow) {
  auto param = std::make_shared<ClearanceParam>();
  param->area = 101;
  param->rewards = {{1, 1500}, {10, 1}, {11, 1}, {12, 1}, {13, 1}, {14, 1}, {15, 1}, {17, 1}};
  auto window = UIViewSystem::Instance()->Open<UiClearanceController>(param);
  player.Play(1.5);
  player.Picture("area_of_eight_gifts");
  auto frame = window->SceneObject()->Find("Root"), cells = frame->Find("Rewards");
  ASSERT_EQ(cells->ChildCount(), 8u);
  for (auto& cell : cells->Children()) {
    const Rect area = cell->Rectangle()->Area();
    for (float side : {area.x, area.Right()})
      EXPECT_LT(std::abs(frame->ToLocal(cell->ToWorld({side, 0, 0})).x), frame->Rectangle()->Size().x / 2 - 30);
  }
}

TEST_F(AtHome, FiveLooksCanBeReachedByScrolling) {
  Enter();
  auto param = std::make_shared<DecorationMainParam>();
  param->node = 100003;
  UIViewSystem::Instance()->Open<DecorationMainView>(param);
  player.Play(0.8);
  player.Picture("five_looks");
  ASSERT_TRUE(player.Drag("1000032", {-400, 0}));
  player.Play(0.5);
  player.Picture("five_looks_moved");
  ASSERT_TRUE(player.Tap("1000034"));
  EXPECT_TRUE(player.Sees("1000034/SelectedBase"));
}

TEST_F(AtHome, ClosingThePanelDuringAPurchaseStillBuilds) {
  purse.stars = 1;
  Enter();
  player.Tap("UIWorldMainBubble(Clone)");
  player.Play(0.8);
  player.Tap("SureSelectButton");
  UIViewSystem::Instance()->CloseAll({});
  player.Play(1);
  EXPECT_EQ(Map().Point(101001)->Node()->Status(), DecoNodeStatus::Finish);
  EXPECT_FALSE(TouchLock::Locked());
  EXPECT_FALSE(Map().IsStill());
}

TEST_F(AtHome, MapIsInactiveInOtherModes) {
  Modes().RigsterState(FsmStateType::Makeover, New<Elsewhere>());
  Enter();
  auto map = DecoMap::Instance();
  Modes().ChangeState(FsmStateType::Makeover);
  player.Play(2);
  EXPECT_FALSE(map->node()->Active());
  Enter(FsmStateType::Makeover);
  EXPECT_EQ(DecoMap::Instance(), map) << "the map is kept, so that coming home is quick";
  EXPECT_TRUE(map->node()->Active());
}

TEST_F(AtHome, TheWorldSlidesAwayWithItsPage) {
  GetStorage<StorageGlobal>().guide.guideFinished.Set("GUIDE_201", "GUIDE_201");  // the player has built before
  Enter();
  player.LeaveWindows();
  for (auto [tab, aside] : {std::pair("Shop", 1), {"Rank", -1}, {"Main", 0}}) {
    ASSERT_TRUE(player.Tap(tab));
    player.Play(1);
    EXPECT_NEAR(SceneRoot::Instance().mSceneCamera->viewport.x, aside, 0.01) << tab;
  }
  // The player changes their mind while the pages slide.
  const auto& view = SceneRoot::Instance().mSceneCamera->viewport;
  for (auto [first, second] : {std::pair("Energy", "Shop"), {"Team", "Rank"}}) {
    ASSERT_TRUE(player.Tap(first));
    player.Play(0.03);
    const float pushed = std::abs(view.x);
    EXPECT_GT(pushed, 0);
    ASSERT_TRUE(player.Tap(second));
    EXPECT_GE(std::abs(view.x), pushed) << "the first page is still there";
    ASSERT_TRUE(player.Tap("Main"));
    player.Play(1);
    EXPECT_EQ(view.x, 0);
  }
}

TEST_F(AtHome, DraggingMovesTheMapButNeverShowsItsEdge) {
  GetStorage<StorageGlobal>().guide.guideFinished.Set("GUIDE_201", "GUIDE_201");  // the player has built before
  Enter();
  auto& camera = Map().PinchMap();
  camera.FocusTargetPosition({8, 8}, 1);
  const Vec2 start = camera.Position(), screen = ScreenSize();
  auto drag = [&](Vec2 by) {
    Vec2 at = screen * 0.5f;
    Touches::Feed({0, TouchPhase::Began, at});
    player.Play(0.05);
    for (int i = 0; i < 5; ++i) Touches::Feed({0, TouchPhase::Moved, at += by / 5}), player.Play(0.04);
    Touches::Feed({0, TouchPhase::Ended, at});
    player.Play(1.5);
  };
  drag({screen.x / 4, 0});
  EXPECT_LT(camera.Position().x, start.x - 2) << "the map follows the finger";
  for (int i = 0; i < 12; ++i) drag({screen.x * 0.4f, screen.y * 0.4f});
  auto& eye = *SceneRoot::Instance().mSceneCamera;
  EXPECT_GE(eye.ScreenToWorld({0, 0, 0}).x, -20);
  const Vec2 corner = camera.Position();
  drag({screen.x * 0.4f, 0});
  EXPECT_EQ(camera.Position().x, corner.x) << "the map stops at its edge";
}

// One finger rests on something that can be built while the other one moves, or both begin on a bubble.
TEST_F(AtHome, APinchZoomsWithoutTappingAnything) {
  GetStorage<StorageGlobal>().guide.guideFinished.Set("GUIDE_201", "GUIDE_201");
  purse.stars = 2;
  Enter();
  auto& camera = Map().PinchMap();
  auto wide = [&] { return (camera.ToPixels({8, 8}) - camera.ToPixels({0, 0})).Length(); };
  auto pinch = [&](Vec2 rests, Vec2 way) {
    Vec2 at = rests + Vec2{60, 140} - way / 2;
    Touches::Feed({1, TouchPhase::Began, rests});
    Touches::Feed({2, TouchPhase::Began, at});
    for (int i = 0; i < 8; ++i) player.Play(0.02), Touches::Feed({2, TouchPhase::Moved, at += way / 8});
    for (int finger : {2, 1}) Touches::Feed({finger, TouchPhase::Ended, finger == 1 ? rests : at}), player.Play(0.1);
    player.Play(0.8);
  };
  float before = wide();
  pinch(Pixels(101001), {0, 160});
  EXPECT_GT(wide(), before * 1.2f);
  before = wide();
  pinch(player.PixelsOf(*player.Find("UIWorldMainBubble(Clone)")), {0, -160});
  EXPECT_LT(wide(), before * 0.8f);
  EXPECT_FALSE(PanelOpen());
  ASSERT_TRUE(player.Tap("UIWorldMainBubble(Clone)"));
  player.Play(0.8);
  EXPECT_TRUE(PanelOpen());
}

// The same flick moves the map as far at 30 frames per second as at 120. The same is true for flights of the camera.
TEST(HomeMap, GlidesEquallyFarAtAnyFrameRate) {
  Player player;
  auto map = DecoMap::Make(*DecoManager::Instance()->CurrentWorld());
  player.Play(0.2);
  auto& camera = map->PinchMap();
  Vec2 rests[2], flown[2];
  for (int rate = 0; rate < 2; ++rate) {
    const double frame = rate ? 1 / 120.0 : 1 / 30.0;
    auto run = [&](double seconds) {
      for (double t = 0; t < seconds - 1e-6; t += frame) Step(frame);
    };
    camera.FocusTargetPosition({8, 8}, 1);
    Vec2 at = ScreenSize() * 0.5f;
    Touches::Feed({0, TouchPhase::Began, at});
    run(frame);
    for (double t = 0; t < 0.2 - 1e-6; t += frame) {
      Touches::Feed({0, TouchPhase::Moved, at += Vec2{-float(frame) * 900, 0}});
      run(frame);
    }
    Touches::Feed({0, TouchPhase::Ended, at});
    run(2);
    rests[rate] = camera.Position();
    camera.FocusPosition({0, 4}, 1, 1).Detach();
    run(0.5);
    flown[rate] = camera.Position();
    run(1);
  }
  EXPECT_GT(rests[0].x, 10) << "the map glides on after the finger is lifted";
  EXPECT_NEAR(rests[0].x, rests[1].x, 0.6);
  EXPECT_NEAR(flown[0].x, flown[1].x, 0.8);
}

TEST_F(AtHome, CameraFlightEndsWhenReplacedOrTheMapHides) {
  Enter();
  auto& camera = Map().PinchMap();
  struct Flyer : Object {
    int ended = 0;
    Task<> Fly(Vec2 to) {
      co_await DecoMap::Instance()->PinchMap().FocusPosition(to, 1, 5);
      ++ended;
    }
  };
  auto flyer = New<Flyer>();
  flyer->Fly({8, 8}).Detach();
  player.Play(0.2);
  flyer->Fly({0, 4}).Detach();
  player.Play(0.1);
  EXPECT_EQ(flyer->ended, 1);
  EXPECT_TRUE(camera.Flying());
  Map().node()->SetActive(false);
  player.Play(0.1);
  EXPECT_EQ(flyer->ended, 2);
}

TEST_F(AtHome, SeasonLooksCannotBeObtainedByALongPress) {
  purse.level = 8;
  Enter();
  player.LeaveWindows();
  constexpr int32_t kPavilion = 100001;
  LookAt(kPavilion);
  Hold(Pixels(kPavilion));
  EXPECT_FALSE(PanelOpen());
  auto& home = *DecoManager::Instance();
  EXPECT_FALSE(home.ChangeItem(kPavilion, 1000012)) << "the player doesn't own the season's look";
  home.RewardAreaTheme(2, 1);
  EXPECT_TRUE(home.ChangeItem(kPavilion, 1000012));
}

TEST_F(AtHome, CameraShowsANewThemeUnlessThePlayerIsBuilding) {
  purse.level = 8;
  Enter();
  player.LeaveWindows();
  constexpr int32_t kPavilion = 100001, kPlot = 101001;
  auto& home = *DecoManager::Instance();
  LookAt(kPlot);
  home.RewardAreaTheme(2, 1);
  player.Play(1);
  EXPECT_NEAR(Pixels(kPavilion).x, ScreenSize().x / 2, 50);
  ASSERT_TRUE(home.Select(kPlot));
  player.Play(1);
  home.RewardAreaTheme(3, 1);  // it was paid for late
  player.Play(1);
  EXPECT_NEAR(Pixels(kPlot).x, ScreenSize().x / 2, 50);
}

// The trembling finger moves by 2 mm while it is held, and the map follows it. But a finger that slowly goes on only
// moves the map.
TEST_F(AtHome, ALongPressToleratesATremblingFinger) {
  purse.level = 8;
  Enter();
  player.LeaveWindows();
  purse.stars = 3;
  for (int32_t node : {101001, 101002}) ASSERT_TRUE(DecoManager::Instance()->Build(node, 0));
  player.Play(1);
  LookAt(101002);
  for (float mm : {4.f, 2.1f}) {
    Vec2 at = Pixels(101002);
    ASSERT_FALSE(PanelOpen());
    Touches::Feed({0, TouchPhase::Began, at});
    for (int i = 0; i < 20; ++i)
      player.Play(0.03), Touches::Feed({0, TouchPhase::Moved, at += {ScreenSize().x * mm / 65 / 20, 0}});
    EXPECT_EQ(PanelOpen(), mm < 3) << mm;
    Touches::Feed({0, TouchPhase::Ended, at});
    player.Play(0.5);
  }
}

TEST_F(AtHome, ASlowTapOpensTheBuildingPanelToo) {
  purse.level = 8;  // the player has had the lessons
  Enter();
  player.LeaveWindows();
  purse.stars = 3;
  constexpr int32_t kFountain = 101002, kLamps = 101003, kFence = 101004;
  ASSERT_TRUE(DecoManager::Instance()->Build(101001, 0));
  player.Play(1);
  LookAt(kFountain);
  Hold(Pixels(kFountain));
  EXPECT_TRUE(PanelOpen());
  UIViewSystem::Instance()->CloseAll({UIViewLayer::Lobby});
  for (int32_t node : {kFountain, kLamps}) ASSERT_TRUE(DecoManager::Instance()->Build(node, 0));
  player.Play(1);

  LookAt(kFence);
  auto fence = Map().Point(kFence);
  Vec2 gap = fence->Foot();  // between its broken pieces
  while (fence->Surrounds(gap) && fence->Contains(gap)) gap.x += 0.05f;
  ASSERT_TRUE(fence->Surrounds(gap));
  Hold(Map().PinchMap().ToPixels(gap));
  EXPECT_TRUE(PanelOpen());
}

TEST_F(AtHome, ATapOnAClosedAreaSaysWhatIsMissing) {
  purse.level = 8;
  Enter();
  player.LeaveWindows();
  const Vec2 clouds = Map().PlaceOf(*DecoManager::Instance()->FindArea(102));
  Map().PinchMap().FocusTargetPosition(clouds, 1);
  player.Play(0.2);
  player.TapAt(Map().PinchMap().ToPixels(clouds));
  player.Play(0.5);
  EXPECT_TRUE(UIViewSystem::Instance()->Get<FlyNoticeView>());
}

TEST_F(AtHome, TheFirstTapOnABuildingTellsHowToChangeIt) {
  purse.stars = 3;
  purse.level = 8;  // the player has had the lessons
  Enter();
  player.LeaveWindows();
  for (int32_t point : {101001, 101002}) ASSERT_TRUE(DecoManager::Instance()->Build(point, 0));
  player.Play(1);
  LookAt(101002);
  for (bool first : {true, false}) {
    player.TapAt(Pixels(101002));
    player.Play(0.5);
    EXPECT_EQ(player.Sees("Hold a building to change its look."), first);
    if (first) player.Picture("hold_to_change");
    player.Play(2);
  }
}

TEST_F(AtHome, CameraStaysOnABuildingWhoseLookWasChanged) {
  purse.stars = 3;
  Enter();
  auto& home = *DecoManager::Instance();
  for (int32_t point : {101001, 101002}) ASSERT_TRUE(home.Build(point, 0)) << point;
  ASSERT_TRUE(home.Select(101002));
  player.Play(1);
  const Vec2 there = Map().PinchMap().Position();
  ASSERT_TRUE(player.Tap("1010022"));
  ASSERT_TRUE(player.Tap("SureSelectButton"));
  player.Play(2);
  EXPECT_FALSE(PanelOpen());
  EXPECT_EQ(home.FindNode(101002)->CurrentItem()->Id(), 1010022);
  EXPECT_EQ(Map().PinchMap().Position(), there) << "the changed building stays in view";
}

TEST_F(AtHome, AnIslandIsBuiltByTouchForIslandCoins) {
  purse.islandCoins = 600;
  GetStorage<StorageGlobal>().guide.guideFinished.Set("GUIDE_201", "GUIDE_201");  // the player has built before
  Enter();
  constexpr int32_t kChest = 111001;
  auto& home = *DecoManager::Instance();
  Map().PinchMap().FocusTargetPosition(Map().Point(kChest)->Foot(), 1);
  player.Play(0.2);
  player.TapAt(Pixels(kChest));
  player.Play(1);
  EXPECT_FALSE(PanelOpen()) << "clouds still cover the island";
  EXPECT_TRUE(UIViewSystem::Instance()->Get<FlyNoticeView>()) << "the tap must have an answer";
  GetStorage<StorageDecoration>().unlockIslandAreas.Set(111, purse.level);
  player.TapAt(Pixels(kChest));
  player.Play(6);
  Map().PinchMap().FocusTargetPosition(Map().Point(kChest)->Foot(), 1);
  player.Play(0.2);
  ASSERT_TRUE(player.TapAt(Pixels(kChest)));
  player.Play(1);
  ASSERT_TRUE(PanelOpen());
  EXPECT_FALSE(player.Sees("TopGroup/Slider")) << "nothing on the island costs stars";
  EXPECT_TRUE(FindFlyTarget(ItemType::IslandDecToken, kFlyHome)) << "bought island coins fly to the counter";
  player.Picture("island_panel");
  ASSERT_TRUE(player.Tap("BuyButton"));
  player.Play(0.3);
  EXPECT_FALSE(player.Sees("VFX_Trail_0(Clone)"));
  EXPECT_TRUE(player.Waits([&] { return !PanelOpen(); }, 4));
  EXPECT_LT(purse.islandCoins, 600);
  EXPECT_TRUE(home.FindNode(kChest)->CurrentItem());
}

TEST_F(AtHome, TheCatalogueShowsTheIslandCoinCounter) {
  purse.islandCoins = 600;
  purse.stars = 10000;
  purse.level = 50;
  auto& home = *DecoManager::Instance();
  for (int i = 0; i < 9; ++i) home.Build(home.CurrentWorld()->GetNormalSuggestNode()->Id(), 0);
  home.RewardAreaTheme(2, 1);
  GetStorage<StorageGlobal>().guide.guideFinished.Set("GUIDE_201", "GUIDE_201");
  GetStorage<StorageDecoration>().unlockIslandAreas.Set(111, 1);
  Enter();
  player.LeaveWindows();
  auto counted = [&] { return player.Sees("600"); };
  UIViewSystem::Instance()->Open<DecorationSelectPopup>(std::make_shared<DecorationSelectPopupParam>());
  player.Play(0.5);
  for (auto* way : {"Right", "111", "111"}) player.Tap(way), player.Play(4);
  EXPECT_TRUE(counted());
  ASSERT_TRUE(player.Tap(std::to_string(home.FindNode(111001)->Config().itemList.front())));
  player.Play(1);
  ASSERT_TRUE(PanelOpen());
  EXPECT_TRUE(counted());
  player.Tap("SelectUI/CloseButton");
  player.Play(1);
  EXPECT_TRUE(counted());
  for (int page = 0; page < 3; ++page) player.Tap("Root/CloseButton"), player.Play(1);
  ASSERT_FALSE(DecorationSelectPopup::Shown());
  EXPECT_FALSE(counted());
}

// When the home world is created, it isn't known yet which events run.
TEST_F(AtHome, IslandAppearsOnceItsEventIsKnownToRun) {
  struct Season : IslandService {
    bool open = false;
    bool IsOpen(int32_t area) const override { return open && area == kSecondIsland; }
    Service<IslandService> service{this};
  } season;
  Enter();
  auto shows = [this](int32_t point) { return Map().Point(point)->node()->Active(); };
  EXPECT_TRUE(shows(111001));
  for (bool open : {true, false, true}) {
    season.open = open;
    EventDispatcher::Instance().DispatchEventImmediately(ActivityUpdateEvent());
    EXPECT_EQ(shows(112001), open);
    EXPECT_EQ(shows(111001), !open);
    GoHome(FsmStateType::TripleMatch);
    EXPECT_EQ(player.Waits([&] { return player.Sees("Find Snowy Island in Themes, under Sunny Island."); }, 1), !open);
    player.Play(2);
  }
  for (int32_t island : {112001, 111001}) {
    DecoManager::Instance()->Select(island);
    player.Play(1);
    ASSERT_TRUE(PanelOpen());
    season.open = !season.open;
    EventDispatcher::Instance().DispatchEventImmediately(ActivityUpdateEvent());
    EXPECT_TRUE(shows(island)) << "the island stays while its panel is open";
    UIViewSystem::Instance()->Close<DecorationMainView>();
    player.Play(1);
    EXPECT_FALSE(shows(island));
  }
}

TEST_F(AtHome, WeakDevicesShowOnlyPassersBy) {
  QualityMgr::Level = QualityMgr::QualityLevel::VeryLow;
  Enter();
  size_t seen = 0;
  for (int i = 0; i < 30; ++i) player.Play(1), seen = std::max(seen, Map().Town().Count());
  EXPECT_GT(seen, 0u);
  EXPECT_LT(seen, 10u) << "weak devices show nobody but passers-by";
}

TEST_F(AtHome, ToysEatAtTheTableOfTheSweetsTheme) {
  constexpr int32_t kCorner = 100, kSweets = 2, kSea = 3;
  constexpr Vec2 kTable{8.2f, -5.5f};
  QualityMgr::Level = QualityMgr::QualityLevel::VeryHigh;
  Enter();
  auto eatsNow = [&] {
    return std::ranges::any_of(Map().Town().node()->Children(),
                               [&](auto& one) { return (one->Position().xy() - kTable).Length() < 0.01f; });
  };
  auto eats = [&] { return player.Waits(eatsNow, 600); };
  EXPECT_FALSE(eats());
  auto corner = DecoManager::Instance()->FindArea(kCorner);
  corner->RewardTheme(kSweets, 1);
  corner->ChangeTheme(kSweets, 1);
  EXPECT_TRUE(eats());
  corner->RewardTheme(kSea, 1);
  corner->ChangeTheme(kSea, 1);
  EXPECT_FALSE(eatsNow()) << "the table is gone";
  // Themes may also change during a level, which hides the town.
  auto away = SceneRoot::Instance().Hide();
  for (int32_t theme : {kSweets, kSea}) corner->ChangeTheme(theme, 1);
  away.Release();
  player.Play(20);
}

TEST_F(AtHome, TownStaysBusyForAnHourWithNobodyStuck) {
  QualityMgr::Level = QualityMgr::QualityLevel::VeryHigh;
  auto& home = *DecoManager::Instance();
  while (auto next = home.CurrentWorld()->GetNormalSuggestNode()) {
    purse.stars = 1000;
    ASSERT_TRUE(home.Build(next->Id(), 0));
  }
  for (auto& area : home.CurrentWorld()->Areas()) area->RemoveMask();
  Enter();
  auto& town = Map().Town();
  const size_t begun = town.Count();
  EXPECT_GE(begun, 50u);
  struct Standing {
    Ref<Node> who;
    Vec2 at;
    bool Left() const { return !who || (who->Position().xy() - at).Length() > 0.001f; }
  };
  std::vector<Standing> before;
  int inside = 0;  // pairs of toys that stand inside each other, counted every half minute
  const auto toys = [&] {
    std::vector<Ref<DecoNpc>> all;
    town.node()->CollectBelow(all);
    return all;
  };
  for (int i = 0; i < 30; ++i) {
    for (int part = 0; part < 4; ++part) {
      player.Play(30);
      for (auto& one : toys())
        for (auto& other : toys())
          inside += one.get() < other.get() && (one->Position() - other->Position()).Length() < 0.15f;
    }
    EXPECT_GT(town.Count(), begun * 2 / 3) << i;
    EXPECT_LT(town.Count(), begun * 2) << i;
    // They may be at the same place again, but cars only for some seconds, and toys until they stop waiting for a car.
    std::erase_if(before, [](auto& one) { return one.Left(); });
    for (int second = 0; second < 70 && !before.empty(); ++second) {
      player.Play(1);
      std::erase_if(before, [](auto& one) { return one.Left(); });
      if (second == 10)
        EXPECT_TRUE(std::ranges::none_of(before, [](Standing& one) { return bool(one.who->Get<DecoCar>()); }));
    }
    for (auto& one : before) ADD_FAILURE() << one.who->Name() << " is stuck at " << one.at.x << " " << one.at.y;
    before.clear();
    for (auto& one : town.node()->Children())
      if (one->Get<DecoCar>() || one->Get<DecoNpc>()) before.push_back({one, one->Position().xy()});
  }
  EXPECT_LT(inside, 15);
}

}  // namespace
