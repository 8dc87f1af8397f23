#include <gtest/gtest.h>

#include <algorithm>

#include "config/game_config_manager.h"
#include "core/debug_options.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "decoration/catalogue/directory.h"
#include "decoration/map/deco_map.h"
#include "decoration/map/deco_point.h"
#include "decoration/map/pinch_map.h"
#include "decoration/notices.h"
#include "decoration/reserved/depth.h"
#include "decoration/reserved/mesh_editor.h"
#include "decoration/reserved/tile_map.h"
#include "decoration/stories/story_center.h"
#include "decoration/stories/story_executor.h"
#include "decoration/tables.h"
#include "decoration/transition.h"
#include "engine/object/loop.h"
#include "storage/storage_manager.h"
#include "tests/decoration/purse.h"
#include "tests/play/player.h"
#include "ui/notices/star_popups.h"
#include "ui/reserved/paged_scroll.h"
#include "ui/scene_root.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

TEST(TownStories, StepsAreMappedToOneOfEightDirections) {
  using enum DecorationWalkDirection;
  struct Case {
    Vec2 to;
    DecorationWalkDirection direction;
  };
  for (auto& [to, direction] : {Case{{1, 1}, RightUp}, {{-1, 0}, Left}, {{0, -1}, Down}, {{0.38f, 0.92f}, Up}})
    EXPECT_EQ(CalculateDirection({}, to).direction, direction) << to.x << " " << to.y;
  EXPECT_FALSE(CalculateDirection({2, 3}, {2, 3}).moves);
}

Ref<Node> Step(Node& list, Vec2 at) {
  auto step = Node::Make("Step", &list);
  step->SetPosition(Vec3(at));
  return step;
}

TEST(TownStories, CharactersAndTheCameraFollowTheirOwnPaths) {
  Player player;
  auto root = Node::Make("Story", SceneRoot::Instance().mRoot);
  auto path = Node::Make("NpcPath", root), film = Node::Make("CameraPath", root);
  Step(*path, {1, 1});
  Step(*path, {3, 1});
  auto rest = Step(*path, {3, 1})->Add<DecorationStoryAction>();
  rest->Type = DecorationStoryActionType::Idle;
  rest->Duration = 1;
  auto shot = Step(*film, {2, 2})->Add<DecorationStoryCameraAction>();
  shot->Size = 6;
  auto toy = Node::Make("Toy", root);
  auto story = toy->Add<DecorationStoryExecutorComponent>();
  int over = 0;
  story->SetData(DecorationStoryExecutorComponent::ParsePath(*root), {toy.get(), [&] { ++over; }});
  player.Play(1.5);  // the camera comes first
  EXPECT_NEAR(SceneRoot::Instance().mSceneCamera->half_height, 6, 0.01);
  EXPECT_GT(toy->WorldPosition().x, 1.2f);
  EXPECT_LT(toy->WorldPosition().x, 3);
  story->InsertHappyAnimation("jump", 1);
  const float stopped = toy->WorldPosition().x;
  player.Play(0.8);
  EXPECT_EQ(toy->WorldPosition().x, stopped);
  player.Play(3.5);
  EXPECT_NEAR(toy->WorldPosition().x, 3, 0.01);
  EXPECT_EQ(over, 1);
  for (double begun : {1.1, 0.5}) {  // also while the camera glides there
    story->Reset();
    player.Play(begun);
    story->QuickEnd();
    player.Play(0.8);
    EXPECT_NEAR(toy->WorldPosition().x, 3, 0.01);
  }
  EXPECT_EQ(over, 1) << "the end is reported only once";
  Destroy(root);
}

TEST(TownStories, CharactersJumpAgainButWalkOnWithoutAStart) {
  Player player;
  auto toy = Node::Make("Toy", SceneRoot::Instance().mRoot);
  auto figure = toy->Add<SkeletonRenderer>();
  std::shared_ptr<SkeletonData> walker;
  ASSERT_TRUE(ParseSetting("Prefabs/Sample/Walker", walker));
  figure->pose.SetData(walker);
  auto who = toy->Add<DecorationNpcComponent>();
  for (bool loop : {true, false}) {
    const char* action = loop ? "Walk" : "Jump";
    who->PlayAnimationWithCheck(action, loop, DecorationWalkDirection::Left);
    player.Play(0.1);
    who->PlayAnimationWithCheck(action, loop, DecorationWalkDirection::Left);
    EXPECT_EQ(figure->pose.TrackTime() > 0, loop) << action;
  }
  Destroy(toy);
}

TEST(TownStories, HappyAnimationsAreParsedFromText) {
  auto node = Node::Make("Story");
  auto center = node->Add<DecorationStoryCenter>();
  center->NpcHappyDataList = "teddy#wave,1.5#jump,2 cat#nap";
  auto data = center->GetHappyDataList();
  DestroyNow(node);
  ASSERT_EQ(data.size(), 2u);
  EXPECT_EQ(data[0].NpcName, "teddy");
  EXPECT_EQ(data[0].AnimationNameList, (std::vector<std::string>{"wave", "jump"}));
  EXPECT_EQ(data[0].DurationList, (std::vector<float>{1.5f, 2}));
  EXPECT_TRUE(data[1].AnimationNameList.empty()) << "an animation without a length is ignored";
}

TEST(MapDepth, HigherPositionsLieFurtherBack) {
  namespace Depth = DecorationPropertyComponent;
  EXPECT_FLOAT_EQ(Depth::Y2Z(0.0625f), 0.062f) << "halves are rounded to the even neighbour";
  EXPECT_FLOAT_EQ(Depth::Y2Z(0.1875f), 0.188f);
  EXPECT_FLOAT_EQ(Depth::ConvertBuildingPosition(Depth::ConvertBaseAnchorPosition(105, {1, 2}), {3, 4.5f}).z, -297.5f);
  std::string error;
  EXPECT_TRUE(Depth::CheckAreaZ(109, 200, error));
  EXPECT_FALSE(Depth::CheckAreaZ(109, 200.5f, error));
  EXPECT_EQ(error, "z = 200.5, not in [100, 200]");
  int32_t z = 1;
  EXPECT_FALSE(Depth::GetAreaBaseZ(999, z));
  EXPECT_EQ(z, 0);
  EXPECT_FLOAT_EQ(Depth::ConvertSurfacePosition(107, {}, 3).z, 1999.97f);
  EXPECT_EQ(Depth::FloatZToIntZ(-0.0000005f), -1);
  EXPECT_EQ(Depth::FloatZToIntZ(1.5f), 1500000);
  EXPECT_EQ(Depth::CompareFloatZ(1.0000005f, 1), 0);
  EXPECT_EQ(Depth::CompareFloatZ(1.00001f, 1), 1);
}
TEST(MapDepth, AtlasIsChosenByDepthOrElseByName) {
  const std::vector<DecorationAtlasConfig> atlases{{.AreaId = 101, .MinZ = 0, .MaxZ = 5, .Sprites = {"lamp"}},
                                                   {.AreaId = 101, .MinZ = 5, .MaxZ = 9, .Sprites = {"lamp", "tree"}},
                                                   {.AreaId = 102, .MinZ = 0, .MaxZ = 20, .Sprites = {"tree"}}};
  auto chosen = [&](const char* sprite, float z) {
    return DecorationPropertyComponent::CalculateAtlasNames(101, sprite, atlases, z);
  };
  EXPECT_EQ(chosen("tree", 5), (std::vector{0, 1})) << "the depth lies on the border of both atlases";
  EXPECT_EQ(chosen("tree", 7), std::vector{1});
  EXPECT_EQ(chosen("tree", 12), std::vector{1});
  EXPECT_EQ(chosen("lamp", 12), (std::vector{0, 1}));
}

TEST(MeshEditor, MovingAHandleMovesTheMesh) {
  auto node = Node::Make("Editor");
  auto editor = node->Add<MeshEditor>();
  editor->mesh = std::make_shared<Mesh>();
  editor->mesh->corners.resize(2);
  std::vector<MeshEditor::Handle> handles;
  for (float x : {0.f, 2.f}) {
    handles.push_back(Node::Make("Handle", node)->Add<SpriteRenderer>());
    handles.back()->node()->SetPosition({x, 0, 0});
  }
  editor->Edit(handles);
  EXPECT_FALSE(editor->NearVertex({0, 0}, 0));
  auto near = editor->NearVertex({1.5f, 0}, 1);
  ASSERT_EQ(near, handles[1]);
  near->node()->SetPosition({4, 0, 0});
  editor->OnFrame(0);
  EXPECT_EQ(editor->mesh->bounds.center, (Vec3{2, 0, 0}));
  editor->OnWillSave();
  EXPECT_EQ(node->ChildCount(), 0u);
  DestroyNow(node);
}

TEST(TileMap, FindsTheCellAroundAPoint) {
  auto node = Node::Make("Tiles");
  auto tiles = node->Add<TileMapComponent>();
  EXPECT_EQ(tiles->WorldPositionToGridPosition({0.2f, -0.3f}), (Vec2{0.5f, -0.5f}));
  tiles->CellSize = Vec2{2, 1};
  tiles->CellLayout = TileMapCellLayout::Isometric;
  EXPECT_EQ(tiles->WorldPositionToGridPosition({0.9f, 0.1f}), (Vec2{1, 0}));
  EXPECT_EQ(tiles->WorldPositionToGridPosition({0.1f, 0.1f}), (Vec2{0, 0.5f}));
  DestroyNow(node);
}

// The finished town.
struct TownEnd : testing::Test {
  Player player;
  Purse purse;
  DecoManager& Home() { return *DecoManager::Instance(); }
  void BuildAll() {
    purse.stars = 1000;
    while (auto next = Home().CurrentWorld()->GetNormalSuggestNode()) ASSERT_TRUE(Home().Build(next->Id(), 0));
    for (auto& area : Home().CurrentWorld()->Areas()) area->RemoveMask();
  }
};

TEST_F(TownEnd, AComingSoonSignAppearsWhenEverythingIsBuilt) {
  BuildAll();
  auto map = DecoMap::Make(*Home().CurrentWorld());
  map->ShowBubbles(true);
  map->PinchMap().FocusTargetPosition(map->EndOfTown() - Vec2{0, 4}, 1);
  player.Play(0.5);
  player.Picture("coming_soon_sign");
  auto& newer = Home().FindNode(108014)->Record();  // as if an update had added it to the tables
  newer.status = int32_t(DecoNodeStatus::Unlock);
  map->ShowBubbles(true);
  EXPECT_FALSE(player.Sees("UIWorldComingSoonButton(Clone)"));
  newer.status = int32_t(DecoNodeStatus::Finish);
  map->ShowBubbles(true);
  ASSERT_TRUE(player.Tap("UIWorldComingSoonButton(Clone)/Button"));
  player.Play(0.6);
  player.Picture("coming_soon");
  ASSERT_TRUE(player.Tap("Root/Button"));
  player.Play(0.6);
  EXPECT_FALSE(UIViewSystem::Instance()->HasPopup());
  EXPECT_EQ(StarHelp::Suggest(), StarHelp::Suggestion::Looks);
  purse.stars = 10000;
  for (auto& row : DecorationConfigManager::Instance().ItemConfigList())
    if (row.openResource == int32_t(ResourceId::Key)) Home().BuyItem(row.id);
  EXPECT_EQ(StarHelp::Suggest(), StarHelp::Suggestion::Nothing);
  UIViewSystem::Instance()->Open<StarHelp>();
  player.Play(0.6);
  player.Picture("star_help_whole_town");
}

TEST_F(TownEnd, TheMapSortsItsSpritesByDepth) {
  auto map = DecoMap::Make(*Home().CurrentWorld());
  DecorationPropertyComponent::Renderers all, unbuilt;
  DecorationPropertyComponent::GenerateSortSpriteRenderer(*map->node(), all, unbuilt);
  auto depth = [](auto& one) { return one->node()->WorldPosition().z; };
  EXPECT_TRUE(std::ranges::is_sorted(all, {}, depth));
  const auto& scenery = *map->node()->Find("Surface/Scenery");
  EXPECT_TRUE(std::ranges::any_of(all, [&](auto& one) { return one->node()->IsBelow(&scenery); }));
  // The clouds over closed areas are in this list from the start, but nothing of the first area ever is.
  ASSERT_FALSE(unbuilt.empty());
  const auto& first = *map->node()->Find("Areas/101");
  for (auto& one : unbuilt) {
    EXPECT_FALSE(one->node()->IsBelow(&scenery)) << one->node()->Name();
    EXPECT_FALSE(one->node()->IsBelow(&first)) << one->node()->Name();
  }
}

TEST_F(TownEnd, AStoryReleasesTheMapWhenItEnds) {
  BuildAll();
  auto map = DecoMap::Make(*Home().CurrentWorld());
  player.Play(0.5);
  ASSERT_TRUE(PressDebugOption("PlaySampleStory"));
  EXPECT_TRUE(map->IsStill());
  auto toy = map->node()->FindDeep("Teddy");
  const auto house = map->Point(101002)->node();
  float flattest = 1;
  player.Play(2.5);
  player.Picture("story_walk");
  EXPECT_NEAR(toy->WorldPosition().z, toy->WorldPosition().y, 0.002) << "the toy is sorted among the buildings";
  EXPECT_LT(SceneRoot::Instance().mSceneCamera->half_height, 5) << "the camera zooms in";
  for (double t = 0; t < 12 && map->IsStill(); t += 0.05) {
    player.Play(0.05);
    flattest = std::min(flattest, house->Scale().y);
    if (t >= 2.5 && t < 2.55) player.Picture("story_joy");
  }
  EXPECT_LT(flattest, 0.95f) << "the building hops";
  EXPECT_FALSE(map->IsStill());
  EXPECT_FALSE(map->node()->FindDeep("Teddy"));
}

TEST(TownWorlds, CloudsCoverTheSwitchBetweenWorlds) {
  Player player({.tables = {{"Configs/Decoration/worlds", R"([{"id":1,"areaIds":[101]},{"id":2,"areaIds":[102]}])"}}});
  Purse purse;
  auto& home = *DecoManager::Instance();
  home.LoadWorlds();
  DecoMap::Make(*home.CurrentWorld());
  EXPECT_TRUE(home.FindWorld(2)->IsLocked());
  home.SwitchWorld(7).Detach();
  player.Play(0.1);
  EXPECT_FALSE(UIViewSystem::Instance()->Get<LoadingTransitionController>()) << "there is no such world";
  home.SwitchWorld(2).Detach();
  player.Play(0.1);
  EXPECT_TRUE(TouchLock::Locked());
  EXPECT_TRUE(player.Waits([] { return !TouchLock::Locked(); }, 4));
  EXPECT_EQ(DecoMap::Instance()->World()->Id(), 2);
  EXPECT_TRUE(home.FindArea(102)->IsUnlock());
  EXPECT_EQ(home.GetCurrentWorldId(), 2);
}

TEST(TownDirectory, AFestivalLookIsAppliedToTheWholeTown) {
  Player player;
  Purse purse;
  purse.level = 50;
  purse.stars = 100;
  // A third look that belongs to a festival.
  auto& home = *DecoManager::Instance();
  auto& look = const_cast<TableItem&>(home.GetItem(1010023)->Config());
  look.source = int32_t(ItemSourceType::Activity);
  look.sourceParam = "spring";
  const float moved =
      const_cast<DecoItemPosConfig&>(*DecorationConfigManager::Instance().GetItemPosConfig(1010023)).x += 1;
  while (!home.FindNode(101002)->IsOwned()) home.Build(home.CurrentWorld()->GetNormalSuggestNode()->Id(), 0);
  ASSERT_TRUE(home.BuyItem(1010023));
  ASSERT_TRUE(home.ChangeItem(101002, 1010021));
  DecoMap::Make(*home.CurrentWorld());
  UiDecorationDirectoryNoticeController::Open(DirectoryParam::ViewMode::Area, DirectoryParam::OpenSource::ButtonClick,
                                              0);
  player.Play(0.5);
  player.Picture("directory");
  player.Tap("Right");
  player.Play(0.2);
  player.Tap("Content/-1");
  player.Play(0.2);
  player.Picture("directory_festival");
  player.Tap("DecButton");
  EXPECT_EQ(home.FindNode(101002)->CurrentItem()->Id(), 1010023);
  EXPECT_EQ(DecoMap::Instance()->Point(101002)->Foot().x, moved) << "each look has a position of its own";
  for (int i = 0; i < 2; ++i) player.Tap("Root/CloseButton"), player.Play(0.5);
  EXPECT_FALSE(DecorationSelectPopup::Shown());
}

TEST(TownCatalogue, CentresAndMarksTheChosenTheme) {
  Player player;
  Purse purse;
  purse.level = 50;
  purse.stars = 100;
  auto& home = *DecoManager::Instance();
  for (int i = 0; i < 9; ++i) home.Build(home.CurrentWorld()->GetNormalSuggestNode()->Id(), 0);
  DecoMap::Make(*home.CurrentWorld());
  UIViewSystem::Instance()->Open<DecorationSelectPopup>(std::make_shared<DecorationSelectPopupParam>());
  player.Play(0.5);
  auto open = [&] {
    player.Tap("Right");
    player.Play(0.2);
    player.Tap("100");
    player.Play(0.2);
  };
  open();
  EXPECT_TRUE(player.Sees("99/SelectBG") && player.Sees("99/Check")) << "the original look is chosen at first";
  EXPECT_TRUE(player.Sees("2/Lock"));
  home.RewardAreaTheme(2, 1);
  const float chosen = player.PixelsOf(*player.Find("99/SelectBG")).x;
  EventDispatcher::Instance().DispatchEventImmediately(
      IAPSuccessEvent{.shop = GameConfigManager::Instance()->GetShopCfgById(1000501).get()});
  player.Play(0.1);
  EXPECT_FALSE(player.Sees("2/Lock")) << "paid late, while the list is open";
  EXPECT_NEAR(player.PixelsOf(*player.Find("99/SelectBG")).x, chosen, 2) << "the list stays where it is";
  player.Tap("Root/CloseButton");
  open();
  EXPECT_NEAR(player.PixelsOf(*player.Find("2")).x, ScreenSize().x / 2, 2);
  EXPECT_TRUE(player.Sees("2/Check"));
  player.Drag("Content/2", {400, 0});
  player.Play(1);
  player.Tap("Content/99");
  player.Play(0.6);
  player.Tap("DecButton");
  player.Play(0.6);
  player.Picture("look_applied");
  EXPECT_TRUE(player.Sees("99/Check") && player.Sees("99/SelectBG")) << "the original look is applied again";
  EXPECT_FALSE(player.Sees("2/Check"));
}

struct Runner : Object {
  explicit Runner(Player& p) : player(p) {}
  template <class T>
  Task<> Run(const char* name) {
    co_await Curtain::Cover<T>();
    player.Picture(name);
    covered = TouchLock::Locked();
    co_await Curtain::Uncover<T>();
    ++gone;
  }
  Player& player;
  bool covered = false;
  int gone = 0;
};

TEST(TownCurtains, CoverTheScreenAndDisappear) {
  Player player;
  auto runner = New<Runner>(player);
  runner->Run<UiLoadingCutainsController>("curtain").Detach();
  player.Play(0.2);
  auto curtain = UIViewSystem::Instance()->Get<UiLoadingCutainsController>();
  curtain->progress = {runner.get(), [] { return 0.5f; }};
  player.Play(0.1);
  EXPECT_EQ(player.Text("Info"), "50.0");
  player.Play(1);
  runner->Run<UITransitionToBrushController>("brush").Detach();
  player.Play(1.5);
  runner->Run<UITransitionToCarController>("car").Detach();
  player.Play(1.5);
  EXPECT_TRUE(runner->covered);
  EXPECT_EQ(runner->gone, 3);
  EXPECT_FALSE(TouchLock::Locked());
}

TEST(PagedScroll, ScrollsToAPageAndStopsAtTheEnd) {
  Player player;
  auto node = player.Open("Prefabs/Sample/Everything");
  auto view = Node::Make("View", player.Root());
  RectOf(view).SetSize({300, 100});
  auto content = Node::Make("Content", view);
  RectOf(content).Set({0, 0.5f}, {0, 0.5f}, {0, 0.5f}, {}, {500, 100});
  for (int i = 0; i < 5; ++i)
    RectOf(Node::Make(std::to_string(i), content))
        .Set({0, 0.5f}, {0, 0.5f}, {0, 0.5f}, {float(i) * 100, 0}, {100, 100});
  auto scroll = view->Add<ScrollView>();
  scroll->horizontal = true;
  scroll->vertical = false;
  auto paged = view->Add<ScrollViewExtension>();
  player.Play(0.1);
  EXPECT_EQ(paged->TotalPage(), 3);
  auto at = [&] { return RectOf(content).AnchoredPosition().x; };
  paged->ScrollTo(1, 0.1f, 0);
  player.Play(0.4);
  EXPECT_NEAR(at(), -100, 1);
  paged->ScrollTo(4, 0.1f, 0);
  player.Play(0.4);
  EXPECT_NEAR(at(), -200, 1) << "scrolling stops at the end of the content";
  paged->ScrollTo(9, 0.1f, 0);
  player.Play(0.2);
  EXPECT_NEAR(at(), -200, 1);
  Destroy(node);
}

}  // namespace
