#include <gtest/gtest.h>

#include "core/services/island_service.h"
#include "decoration/catalogue/select_popup.h"
#include "decoration/map/deco_map.h"
#include "decoration/map/deco_point.h"
#include "decoration/map/pinch_map.h"
#include "engine/data/text.h"
#include "storage/currency.h"
#include "storage/decoration.h"
#include "storage/storage_manager.h"
#include "tests/decoration/purse.h"
#include "tests/play/player.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

// Draws pictures of the player's town. Without GAME_PICTURES, it only checks that this works.
TEST(HomeLook, DrawsTheFirstBuildings) {
  Player player;
  Purse purse;
  purse.stars = 100;
  auto map = DecoMap::Make(*DecoManager::Instance()->CurrentWorld());
  map->ShowBubbles(true);
  player.Play(0.5);
  player.Picture("home_fresh");
  DecoManager::Instance()->Select(101001);
  player.Play(0.8);
  player.Picture("home_panel");
  player.Tap("SureSelectButton");
  player.Play(0.5);
  player.Picture("home_building");
  player.Play(1.5);
  player.Picture("home_swept");
  DecoManager::Instance()->Select(101002, 1010022);
  player.Play(0.8);
  player.Picture("home_choice");
  player.Tap("SureSelectButton");
  player.Play(2);
  map->PinchMap().FocusTargetPosition({6, 8}, 1.9f);
  player.Play(0.2);
  player.Picture("home_far");
}

TEST(HomeLook, DrawsTwoFinishedAreas) {
  Player player;
  Purse purse;
  purse.stars = 10000;
  auto& home = *DecoManager::Instance();
  while (auto next = home.CurrentWorld()->GetNormalSuggestNode())
    if (next->Area().Id() > 102 || !home.Build(next->Id(), 0)) break;
  auto map = DecoMap::Make(*home.CurrentWorld());
  for (auto& area : home.CurrentWorld()->Areas()) area->RemoveMask();
  map->PinchMap().FocusTargetPosition(map->PlaceOf(*home.FindArea(101)), 1);
  player.Play(8);
  player.Picture("area_101");
  map->PinchMap().FocusTargetPosition(map->PlaceOf(*home.FindArea(102)), 1);
  player.Play(0.3);
  player.Picture("area_102");
  map->PinchMap().FocusTargetPosition({-2, 4}, 1.9f);
  player.Play(0.3);
  player.Picture("town");
}

TEST(HomeLook, DrawsEveryAreaBeforeAndAfterBuilding) {
  if (!std::getenv("GAME_PICTURES")) GTEST_SKIP() << "only draws pictures, so it needs GAME_PICTURES";
  Player player;
  Purse purse;
  purse.stars = 10000;
  auto& home = *DecoManager::Instance();
  auto world = home.CurrentWorld();
  Ref<DecoMap> map;
  auto look = [&](DecoArea& area, const char* when) {
    if (!map) map = DecoMap::Make(*world);
    area.RemoveMask();
    map->GatherPictures();
    map->PinchMap().FocusTargetPosition(map->PlaceOf(area), 1);
    player.Play(0.5);
    player.Picture(Format("area_{0}_{1}", area.Id(), when));
  };
  for (auto& area : world->Areas()) {
    if (area->IsThemeArea() || area->IsIsland()) continue;
    look(*area, "before");
    while (auto next = world->GetNormalSuggestNode()) {
      if (next->Area().Id() != area->Id()) break;
      ASSERT_TRUE(home.Build(next->Id(), 0));
    }
    look(*area, "built");
  }
}

// Clouds cover an island until the first visit. After that, all its places can be built immediately, for the island's
// own coins.
TEST(HomeLook, EveryIslandBuildingCanBeBoughtOnce) {
  Player player;
  Purse purse;
  purse.islandCoins = 600;
  auto& home = *DecoManager::Instance();
  auto map = DecoMap::Make(*home.CurrentWorld());
  for (int32_t id : {111, 112}) {
    home.ShowIslandAreaByID(id);
    auto island = home.FindArea(id);
    map->PinchMap().FocusTargetPosition(map->PlaceOf(*island), 1);
    player.Play(0.2);
    player.Picture(Format("island_{0}_clouds", id));
    home.FocusIslandArea(id).Detach();
    player.Play(6);
    EXPECT_TRUE(*island->Record().islandShowed);
    player.Picture(Format("island_{0}_fresh", id));
    island->EachNode([&](DecoNode& node) {
      ASSERT_TRUE(home.BuyItem(node.Config().itemList.front())) << node.Id();
      EXPECT_TRUE(node.IsFinish());
    });
    EXPECT_TRUE(island->IsFinish());
    EXPECT_FALSE(home.BuyItem(id * 10000 + 11)) << "the player already owns this building";
    player.Play(1.5);
    player.Picture(Format("island_{0}_built", id));
  }
  // Only one of the two islands is shown at a time.
  EXPECT_FALSE(map->Point(111001)->node()->Active());
  EXPECT_TRUE(map->Point(112001)->node()->Active());
}

TEST(HomeLook, TheCatalogueOpensAreasThemesAndIslands) {
  Player player;
  Purse purse;
  purse.stars = 10000;
  purse.level = 50;
  auto& home = *DecoManager::Instance();
  for (int i = 0; i < 9; ++i) home.Build(home.CurrentWorld()->GetNormalSuggestNode()->Id(), 0);
  home.RewardAreaTheme(2, 1);
  for (int32_t island : {111, 112}) GetStorage<StorageDecoration>().unlockIslandAreas.Set(island, 1);
  auto map = DecoMap::Make(*home.CurrentWorld());
  UIViewSystem::Instance()->Open<DecorationSelectPopup>(std::make_shared<DecorationSelectPopupParam>());
  player.Play(0.5);
  player.Picture("catalogue_areas");
  player.Tap("101");
  player.Play(0.8);
  player.Picture("catalogue_items");
  player.Tap("Root/CloseButton");
  player.Tap("Right");
  player.Play(0.2);
  player.Tap("100");
  player.Play(0.2);
  player.Tap("3");
  player.Play(0.8);
  player.Picture("catalogue_themes");
  player.Tap("Root/CloseButton");
  player.Play(0.2);
  player.Tap("111");
  player.Play(0.2);
  player.Tap("111/Help");
  player.Play(5);
  player.Picture("catalogue_island");
  player.Tap("111");
  player.Play(3);
  player.Picture("catalogue_island_items");
  player.Tap("Root/DecButton");
  player.Tap("Root/CloseButton");
  player.Play(0.2);
  EXPECT_TRUE(player.Sees("111/Check")) << "the home shows this island from now on";
  player.Tap("112");
  player.Play(5);
  EXPECT_EQ(map->Island(), 112);
  for (int page = 0; page < 3; ++page) player.Tap("Root/CloseButton"), player.Play(0.5);
  EXPECT_EQ(map->Island(), 111) << "the player has only looked at the other one";
  EXPECT_FALSE(UIViewSystem::Instance()->Get<DecorationSelectPopup>());
  EXPECT_FALSE(map->IsStill());
}

TEST(HomeLook, TheCatalogueIsSnowyWhileTheSecondIslandIsForSale) {
  struct Winter : IslandService {
    bool IsOpen(int32_t area) const override { return area == kSecondIsland; }
    Service<IslandService> season{this};
  };
  Player player;
  Purse purse;
  purse.level = 50;
  DecoMap::Make(*DecoManager::Instance()->CurrentWorld());
  auto open = [] {
    DecorationSelectPopup::Show(std::make_shared<DecorationSelectPopupParam>());
    return DecorationSelectPopup::Shown()->SceneObject()->Find("Root/Snowflake");
  };
  EXPECT_FALSE(open());
  UIViewSystem::Instance()->Close<DecorationSelectPopup>();
  player.Play(0.5);
  GetStorage<StorageDecoration>().unlockIslandAreas.Set(kFirstIsland, 1);
  Winter winter;
  EXPECT_TRUE(open());
  player.Play(0.5);
  player.Picture("catalogue_winter");
  player.Tap("Right");
  player.Play(0.2);
  for (int page = 0; page < 2; ++page) player.Tap(std::to_string(kFirstIsland)), player.Play(0.2);
  player.Play(5);
  player.Picture("catalogue_winter_island");
  auto& own = GetStorage<StorageDecoration>().currentIslandID;
  own = kSecondIsland;
  EXPECT_TRUE(player.Tap("Root/DecButton"));
  EXPECT_EQ(own, kSecondIsland) << "the grey button changes nothing";
}

TEST(HomeLook, ClosingABuildingsPreviewReturnsToTheCatalogue) {
  Player player;
  Purse purse;
  purse.stars = 30;
  purse.level = 60;
  auto& home = *DecoManager::Instance();
  while (!home.FindNode(101002)->IsOwned()) home.Build(home.CurrentWorld()->GetNormalSuggestNode()->Id(), 0);
  purse.stars = 0;
  auto map = DecoMap::Make(*home.CurrentWorld());
  UIViewSystem::Instance()->Open<DecorationSelectPopup>(std::make_shared<DecorationSelectPopupParam>());
  player.Play(0.5);
  player.Tap("Content/101");
  player.Play(0.5);
  for (int again = 0; again < 2; ++again) {
    ASSERT_TRUE(player.Tap("Content/1010023"));
    player.Play(0.5);
    EXPECT_TRUE(DecorationSelectPopup::Shown()->IsHideUI);
    ASSERT_TRUE(player.Tap("SelectUI/CloseButton"));
    player.Play(0.5);
  }
  for (int page = 0; page < 2; ++page) player.Tap("Root/CloseButton"), player.Play(0.5);
  EXPECT_FALSE(DecorationSelectPopup::Shown());
  EXPECT_FALSE(map->IsStill());
}

TEST(HomeLook, DrawsTheCloudTransition) {
  Player player;
  ASSERT_TRUE(player.Open("Prefabs/UI/UITransition/LoadingTransition"));
  player.Play(0.12);
  player.Picture("clouds_closing");
  player.Play(0.6);
  player.Picture("clouds");
}
TEST(HomeLook, TransitionCloudsCoverAWideWindow) {
  Player player;
  SetScreenSize({1920, 1080});
  player.Play(0.1);
  auto clouds = player.Open("Prefabs/UI/UITransition/LoadingTransition");
  player.Play(0.6);
  Vec3 left[4], right[4], screen[4];
  RectOf(clouds->Find("Left")).WorldCorners(left);
  RectOf(clouds->Find("Right")).WorldCorners(right);
  RectOf(clouds).WorldCorners(screen);
  EXPECT_LE(left[0].x, screen[0].x);
  EXPECT_LE(right[0].x, left[2].x) << "a gap between the clouds would show the unfinished level";
  EXPECT_GE(right[2].x, screen[2].x);
}

}  // namespace
