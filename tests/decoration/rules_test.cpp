#include <gtest/gtest.h>

#include "core/debug_options.h"
#include "core/event_dispatcher.h"
#include "decoration/rules/area_109.h"
#include "decoration/tables.h"
#include "net/protocol/others.pb.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "tests/decoration/purse.h"
#include "tests/play/player.h"

using namespace engine;

namespace {

DecoManager& Home() { return *DecoManager::Instance(); }
DecoNodeStatus StatusOf(int32_t node) { return Home().FindNode(node)->Status(); }

struct HomeRules : testing::Test {
  // Builds what is suggested until the condition holds.
  void BuildUntil(const std::function<bool()>& done) {
    for (int i = 0; i < 200 && !done(); ++i) {
      auto next = Home().CurrentWorld()->GetNormalSuggestNode();
      ASSERT_TRUE(next);
      auto built = Home().Build(next->Id(), 0);
      ASSERT_TRUE(built) << next->Id();
      last = *built;
    }
  }
  Player player;
  Purse purse;
  Built last;
};

TEST_F(HomeRules, FreshTownStartsWithItsFirstChore) {
  auto world = Home().CurrentWorld();
  ASSERT_TRUE(world);
  EXPECT_EQ(world->GetNormalSuggestNode()->Id(), 101001);
  EXPECT_EQ(StatusOf(101001), DecoNodeStatus::Unlock);
  EXPECT_EQ(StatusOf(101002), DecoNodeStatus::Lock) << "this point waits for the first chore";
  EXPECT_EQ(StatusOf(101004), DecoNodeStatus::Lock) << "this point belongs to a later stage";
  EXPECT_FALSE(Home().FindArea(102)->IsUnlock());
  EXPECT_EQ(world->GetCurrentStageId(), 10101);
}

// The save holds only what the player has reached.
TEST_F(HomeRules, QueriesDoNotWriteToTheSave) {
  auto area = Home().FindArea(105);
  area->EachNode([](DecoNode& node) { EXPECT_FALSE(node.IsOwned()); });
  EXPECT_FALSE(area->IsFinish() || area->Visited() || area->ThemeStageOwned(1, 0) || area->CurrentStage());
  EXPECT_FALSE(area->FindRecord());
}

TEST_F(HomeRules, BuildsOnlyWhatIsUnlockedAndPaid) {
  EXPECT_FALSE(Home().Build(101001, 1010011)) << "the player has no stars";
  purse.stars = 3;
  EXPECT_FALSE(Home().Build(101002, 1010021)) << "this point is still locked";
  EXPECT_FALSE(Home().Build(101001, 1010021)) << "the look belongs to another point";
  EXPECT_FALSE(Home().Build(5, 0));
  EXPECT_EQ(purse.stars, 3);
  auto built = Home().Build(101001, 1010011);
  ASSERT_TRUE(built);
  EXPECT_EQ(purse.stars, 2);
  EXPECT_EQ(StatusOf(101001), DecoNodeStatus::Finish);
  EXPECT_EQ(Home().FindNode(101001)->CurrentItem()->Id(), 1010011);
  EXPECT_FALSE(Home().Build(101001, 1010011)) << "the point is already built";
  EXPECT_EQ(purse.stars, 2);
  EXPECT_FALSE(Home().Build(101002, 1010023)) << "this look has a price of its own";
  EXPECT_TRUE(Home().Build(101002, 1010022));
}

TEST_F(HomeRules, AFinishedAreaPaysOnceAndOpensTheNext) {
  purse.stars = 1000;
  BuildUntil([&] { return last.area != 0; });
  EXPECT_EQ(last.area, 101);
  EXPECT_EQ(last.nextArea, 102);
  EXPECT_EQ(last.rewards, Home().FindArea(101)->Rewards());
  EXPECT_EQ(1000 - purse.stars, 29) << "the first area costs 29 stars";
  EXPECT_TRUE(Home().FindArea(101)->IsFinish());
  EXPECT_EQ(Home().FindArea(102)->Status(), DecoAreaStatus::Unlock) << "its opening hasn't been shown yet";
  EXPECT_EQ(Home().GetAreaDecorationRate(101), 1);
  Home().LoadWorlds();
  EXPECT_EQ(Home().FindArea(102)->Status(), DecoAreaStatus::MaskRemove);
  EXPECT_TRUE(Home().FindArea(101)->IsFinish());
  last = {};
  BuildUntil([&] { return last.area != 0; });
  EXPECT_EQ(last.area, 102);
}

TEST_F(HomeRules, TheWholeTownCanBeBuilt) {
  purse.stars = 100000;
  BuildUntil([&] { return !Home().CurrentWorld()->GetNormalSuggestNode(); });
  EXPECT_TRUE(Home().CurrentWorld()->IsFinish());
  EXPECT_EQ(Home().CurrentWorld()->GetCurrentStageId(), 10804);
  EXPECT_EQ(100000 - purse.stars, 780);
}

TEST_F(HomeRules, ADeveloperOptionFinishesOneAreaAtATime) {
  for (int32_t area : {101, 102}) {
    EXPECT_FALSE(Home().FindArea(area)->IsFinish());
    ASSERT_TRUE(PressDebugOption("unlockCurrentArea"));
    EXPECT_TRUE(Home().FindArea(area)->IsFinish());
  }
  EXPECT_FALSE(Home().FindArea(103)->IsFinish());
  PressDebugOption("DecoItemId", "1030023");
  PressDebugOption("UnlockSpecialNode");
  EXPECT_TRUE(Home().GetItem(1030023)->IsOwned());
}

TEST_F(HomeRules, LooksWithAPriceAreBoughtOnce) {
  purse.stars = 100;
  BuildUntil([&] { return last.node == 101002; });
  const int64_t before = purse.stars;
  EXPECT_FALSE(Home().ChangeItem(101002, 1010023)) << "the look isn't paid yet";
  EXPECT_FALSE(Home().BuyItem(1010033)) << "the look's point isn't built yet";
  ASSERT_TRUE(Home().BuyItem(1010023));
  EXPECT_EQ(before - purse.stars, Home().GetItem(1010023)->Config().price);
  EXPECT_EQ(Home().FindNode(101002)->CurrentItem()->Id(), 1010023);
  EXPECT_FALSE(Home().BuyItem(1010023));
  EXPECT_TRUE(Home().ChangeItem(101002, 1010021));
  EXPECT_TRUE(Home().ChangeItem(101002, 1010023)) << "the player owns the look now";
}

TEST_F(HomeRules, AGrantedThemeIsOwnedAndApplied) {
  auto corner = Home().FindArea(100);
  ASSERT_TRUE(corner);
  Home().RewardAreaTheme(2, 1);
  EXPECT_TRUE(corner->ThemeStageOwned(2, 1));
  EXPECT_EQ(Home().FindNode(100001)->CurrentItem()->Id(), 1000012);
  EXPECT_FALSE(corner->RewardTheme(2, 1)) << "the player already owns the theme";
}

TEST_F(HomeRules, OldSavesUnlockTheAreaAfterAFinishedOne) {
  auto& world = Home().CurrentWorld()->Record();
  world.areasData.Get(101)->state = int32_t(DecoAreaStatus::Complete);
  EXPECT_FALSE(Home().FindArea(102)->IsUnlock());
  Home().LoadWorlds();
  EXPECT_TRUE(Home().FindArea(102)->IsUnlock());
}

TEST(HomeChanges, UpdatedTablesNeverBlockBuilding) {
  Player player({.save =
                     [] {
                       auto area = GetStorage<StorageDecoration>().worldMap.GetOrAdd(1)->areasData.GetOrAdd(101);
                       area->state = int32_t(DecoAreaStatus::MaskRemove);
                       auto stage = area->stagesData.GetOrAdd(10101);
                       stage->state = int32_t(DecoStageStatus::Unlock);
                       auto node = stage->nodesData.GetOrAdd(101001);
                       node->status = int32_t(DecoNodeStatus::Finish);
                       node->currentItemId = 1010019;
                     },
                 .tables = {{"Configs/Decoration/worlds", R"([{"id":1,"areaIds":[101]}])"},
                            {"Configs/Decoration/areas", R"([{"id":101,"stages":[10100,10101,10102,10103]}])"},
                            {"Configs/Decoration/stages", R"([{"id":10100,"nodes":[101004],"nextStageId":10101},
                                                    {"id":10101,"nodes":[101001],"nextStageId":10102},
                                                    {"id":10102,"nodes":[101002],"nextStageId":10103},
                                                    {"id":10103,"nodes":[101003]}])"},
                            {"Configs/Decoration/nodes", R"([{"id":101001,"itemList":[1010011]},
                                                   {"id":101002,"price":1,"itemList":[1010021]},
                                                   {"id":101003,"price":1,"itemList":[1010031]},
                                                   {"id":101004,"price":1,"itemList":[1010041]}])"},
                            {"Configs/Decoration/item", R"([{"id":1010011},{"id":1010021},{"id":1010031},
                                                  {"id":1010041}])"}}});
  EXPECT_EQ(StatusOf(101004), DecoNodeStatus::Unlock) << "the first stage is new";
  EXPECT_EQ(StatusOf(101002), DecoNodeStatus::Unlock) << "the unbuilt points before it were removed";
  EXPECT_EQ(Home().FindNode(101001)->CurrentItem()->Id(), 1010011) << "the chosen look was removed";
  EXPECT_EQ(StatusOf(101003), DecoNodeStatus::Lock);
  Home().FindArea(101)->Stages()[2]->Record().state = int32_t(DecoStageStatus::Finished);
  Home().LoadWorlds();
  EXPECT_EQ(StatusOf(101003), DecoNodeStatus::Unlock) << "the last stage is new";
}

TEST(HomeChanges, PointCanDependOnAnEarlierStage) {
  Player player({.tables = {{"Configs/Decoration/worlds", R"([{"id":1,"areaIds":[101]}])"},
                            {"Configs/Decoration/areas", R"([{"id":101,"stages":[10101,10102],"isDefaultUnlock":1}])"},
                            {"Configs/Decoration/stages", R"([{"id":10101,"nodes":[101001],"nextStageId":10102},
                                                    {"id":10102,"nodes":[101002]}])"},
                            {"Configs/Decoration/nodes", R"([{"id":101001,"price":1,"itemList":[1010011]},
                                  {"id":101002,"price":1,"itemList":[1010021],"dependNodeIds":[101001]}])"},
                            {"Configs/Decoration/item", R"([{"id":1010011},{"id":1010021}])"}}});
  EXPECT_EQ(StatusOf(101002), DecoNodeStatus::Lock);
  Home().FindNode(101001)->UnlockNextAfterFirstBuy();
  EXPECT_EQ(StatusOf(101002), DecoNodeStatus::Unlock);
}

// Players can't open area 109. Its story is told after area 108, and in the next world it counts as built.
TEST(HomeArea109, TellsItsStoryAndIsCompleteInTheNextWorld) {
  Player player(
      {.tables = {
           {"Configs/Decoration/worlds", R"([{"id":1,"areaIds":[108,109]},{"id":2,"areaIds":[102]}])"},
           {"Configs/Decoration/areas", R"([{"id":108,"stages":[10801],"isDefaultUnlock":1,"nextAreaId":109},
                                                   {"id":109,"stages":[10901]},{"id":102,"stages":[]}])"},
           {"Configs/Decoration/stages", R"([{"id":10801,"nodes":[108001]},{"id":10901,"nodes":[109001]}])"},
           {"Configs/Decoration/nodes", R"([{"id":108001,"costType":501,"price":1,"itemList":[1080011]},
                                                   {"id":109001,"costType":501,"price":1,"itemList":[1090011]}])"},
           {"Configs/Decoration/item", R"([{"id":1080011},{"id":1090011}])"},
           {"Configs/Game/story",
            R"([{"Id":7,"TriggerPosition":3,"TriggerParam":"109","Role_id":2,"Role_param":"happy","Position":2,"En":"story_121"}])"}}});
  Purse purse;
  purse.stars = 1;
  EXPECT_FALSE(CheckUnlock109AreaStory()) << "area 108 isn't built yet";
  EXPECT_TRUE(Home().Build(108001, 1080011));
  EXPECT_TRUE(Home().FindArea(108)->IsFinish());
  EXPECT_FALSE(Home().FindArea(109)->IsUnlock());
  EXPECT_TRUE(CheckUnlock109AreaStory());
  GetStorage<StorageGlobal>().story.finishedStory.Add(7);
  EXPECT_FALSE(CheckUnlock109AreaStory()) << "the story is told only once";

  Home().FindWorld(1)->TryUnlock();
  EXPECT_FALSE(Home().FindArea(109)->IsFinish());
  Home().FindWorld(2)->TryUnlock();
  EXPECT_TRUE(Home().FindArea(109)->IsFinish());
  EXPECT_EQ(Home().FindNode(109001)->CurrentItem()->Id(), 1090011);
}

TEST(HomeIslands, AreOfferedAsTheServerListsThem) {
  std::string offered;
  Player player({.answers = {Answers<wire::CGetConfig, wire::SGetConfig>([&](auto&, auto& answer) {
                   answer.mutable_config()->set_json(offered);
                   return 0;
                 })}});
  Purse purse;
  const auto ask = [&](const char* json) {
    offered = json;
    Home().RequestUnlockIslandAreasConfig();
    player.Play(0.1);
    return Home().GetUnlockIslandAreas().size();
  };
  EXPECT_EQ(ask(R"({"areaIds": {"111": 1, "112": 40}})"), 1u);
  EXPECT_EQ(ask("{}"), 1u) << "an answer without islands keeps the last list";
  EXPECT_EQ(ask(R"({"areaIds": {}})"), 0u);
}

// What the panel, the map and the catalogue need of every row.
TEST(HomeTables, EveryPointCanBeShownAndBuilt) {
  Player player;
  auto& tables = DecorationConfigManager::Instance();
  for (auto& area : tables.AreaConfigList())
    for (auto& node : tables.GetAreaNodes(area.id)) {
      EXPECT_FALSE(node->itemList.empty()) << node->id << ": without a look, its confirm button does nothing";
      for (int32_t item : node->itemList) {
        EXPECT_TRUE(tables.GetItemConfig(item)) << item;
        EXPECT_TRUE(tables.GetItemPosConfig(item)) << item << " has no position on the map";
      }
    }
  EXPECT_EQ(tables.GetNodeBelongAreaID(103002), 103);
  EXPECT_EQ(tables.GetNodeBelongAreaID(7), -1);
}

}  // namespace
