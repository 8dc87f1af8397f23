#include "config/table.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "config/game_config_manager.h"
#include "config/game_system_config_manager.h"
#include "config/mini_game_config_managers.h"
#include "config/reserved/decoration_atlas.h"
#include "engine/files/files.h"
#include "engine/object/guard.h"
#include "engine/object/log.h"
#include "engine/platform/platform.h"
#include "tests/config/given_tables.h"

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {
std::vector<std::string> faults;

struct TableTest : testing::Test {
  void SetUp() override {
    faults.clear();
    sink_ = SetLogSink([](std::string_view text, bool fault) {
      if (fault) faults.emplace_back(text);
    });
  }
  void TearDown() override { SetLogSink(sink_); }
  LogSink sink_;
};

TEST_F(TableTest, ReadsTablesOnceAndPrefersTheFirstRow) {
  GiveTables({{"Configs/Game/shop", R"([
    {"Id": 7, "Price": "4.99", "itemid": [1, 2], "ItemCnt": [500, 3], "Unheard": {"of": []}},
    {"Id": 7, "Price": "9.99"}, {"Product_id": "a", "Product_id_google2": "b", "ItemId": [1], "ItemCnt": []}])"}});
  GameConfigManager config;
  EXPECT_EQ(tableReads, 0);
  EXPECT_EQ(config.GetShopCfgById(7)->Price, "4.99");
  EXPECT_THAT(config.GetRewardsByShopId(7), ElementsAre(ItemData{1, 500}, ItemData{2, 3}));
  EXPECT_TRUE(config.GetRewardsByShopId(0).empty()) << "an item without a count gives no reward";
  EXPECT_TRUE(config.GetShopCfgByProductId("b"));
  EXPECT_FALSE(config.GetShopCfgByProductId("a"));
  EXPECT_FALSE(config.GetShopCfgById(8));
  EXPECT_THROW((void)config.GetShopCfgById(8)->Price.size(), MissingReference);
  EXPECT_EQ(tableReads, 1);
  EXPECT_THAT(faults, ElementsAre());
}

TEST_F(TableTest, UsesValidRowsAndReportsInvalidOnes) {
  GiveTables({{"Configs/Game/shop", R"([{"Id": 1, "Price": ["x"], "LmtNum": 4}, 5, {"Id": "two", "LmtNum": 6}])"},
              {"Configs/Game/item",
               "[\n{\"ItemId\":1,\"Price\":3},\n{\"ItemId\":2,\"Name\":\"lost,\n{\"ItemId\":3"
               ",\"Price\":9},\n{\"ItemId\":4,\"Na"}});
  GameConfigManager config;
  ASSERT_EQ(config.ShopList().size(), 2u);
  EXPECT_EQ(config.ShopList()[0].LmtNum, 4);
  EXPECT_EQ(config.ShopList()[1].LmtNum, 6);
  EXPECT_THAT(faults, ElementsAre(HasSubstr("Configs/Game/shop, row 1, column Price"), HasSubstr("row 2"),
                                  HasSubstr("row 3, column Id")));
  EXPECT_EQ(config.GetItem(1)->Price, 3);
  EXPECT_EQ(config.GetItem(3)->Price, 9);
  EXPECT_FALSE(config.GetItem(4));
}

TEST_F(TableTest, LooksAgainForMissingTables) {
  GiveTables({});
  GameConfigManager config;
  EXPECT_EQ(config.GlobalConfig().MaxUserEnergy, 0);
  EXPECT_FALSE(config.GetItem(1));
  EXPECT_FALSE(config.GetItem(1));
  EXPECT_THAT(faults, ElementsAre("Load Configs/Game/global error!", "Load Configs/Game/item error!"));
  GiveTables({{"Configs/Game/item", R"([{"ItemId": 1204}])"}});
  EXPECT_EQ(config.GetBadgeCfg(5)->ItemId, 1204);
}

#ifdef GAME_DEVTOOLS
TEST_F(TableTest, DevelopersCanTryOtherTablesOfTheHomeWorld) {
  GiveTables({{"Configs/Decoration/areas", R"([{"Id": 1}])"}, {"Configs/Game/areas", R"([{"Id": 2}])"}});
  Guard before([old = Platform::Get().dataFolder] { Platform::Get().dataFolder = old; });
  const std::string folder = Platform::Get().dataFolder = testing::TempDir() + "/tables" + std::to_string(getpid());
  MakeFolder(folder + "/TestConfig");
  ReplaceFile(folder + "/TestConfig/areas.json", R"([{"Id": 7}])");
  EXPECT_EQ(Table<Shop>{"Configs/Decoration/areas"}.Rows()[0].Id, 7);
  EXPECT_EQ(Table<Shop>{"Configs/Game/areas"}.Rows()[0].Id, 2);
  std::filesystem::remove_all(folder);
  EXPECT_EQ(Table<Shop>{"Configs/Decoration/areas"}.Rows()[0].Id, 1);
}
#endif

TEST_F(TableTest, FindsRowsByIndexAndRange) {
  GiveTables(
      {{"Configs/Game/dailybonus", R"([{"Times":1},{"Times":2},{"Times":3}])"},
       {"Configs/Game/glodenhatter", R"([{"Id":1,"Times":1},{"Id":2,"Times":3},{"Id":3,"Times":5}])"},
       {"Configs/Game/levelchest", R"([{"Level":5},{"Level":8}])"},
       {"Configs/Game/weeklychallenge",
        R"([{"Week":1,"RewardGroup":2,"StarTimeSec":100,"EndTimeSec":200},{"Week":2,"StarTimeSec":200,"EndTimeSec":300}])"},
       {"Configs/Game/weeklychallengereward",
        R"([{"RewardGroup":2,"Id":1},{"RewardGroup":1,"Id":2},{"RewardGroup":2,"Id":3}])"}});
  GameConfigManager config;
  EXPECT_EQ(config.GetDailyBonusReward(3)->Times, 3);
  EXPECT_EQ(config.GetDailyBonusReward(7)->Times, 1);
  EXPECT_FALSE(config.GetGlodenHatterByTimes(0));
  EXPECT_EQ(config.GetGlodenHatterByTimes(4)->Id, 2);
  EXPECT_EQ(config.GetGlodenHatterByTimes(9)->Id, 3);
  EXPECT_EQ(config.GetLevelChestReward(10)->Level, 8);
  EXPECT_EQ(config.GetSuitableWeekId(200), 2) << "the end time belongs to the next week";
  EXPECT_EQ(config.GetSuitableWeekId(300), 1);
  auto& rewards = config.GetWeeklyChallengeRewards(0);
  ASSERT_EQ(rewards.size(), 2u);
  EXPECT_EQ(rewards[1]->Id, 3);
  EXPECT_EQ(&rewards, &config.GetWeeklyChallengeRewards(1));
}

TEST_F(TableTest, BadgesDependOnRangesOfRanks) {
  GameSystemConfigManager config;
  LeaderBoardSeasonRewards season{"s", "", {11, 12, 13}, {1, 11, 51, 101}};
  std::vector<int> badges;
  for (int rank : {0, 1, 10, 11, 100, 101}) badges.push_back(config.GetBadgeIdByRank(season, rank));
  EXPECT_THAT(badges, ElementsAre(13, 11, 11, 12, 13, 0));
}

TEST_F(TableTest, RobotsHaveDifferentNames) {
  GiveTables({{"Configs/GameSystem/namelibrary", R"([{"Name":"Ann"},{"Name":"Ben"},{"Name":"Cleo"}])"}});
  GameSystemConfigManager config;
  EXPECT_THAT(config.GetRandomNames(3), testing::UnorderedElementsAre("Ann", "Ben", "Cleo"));
  EXPECT_THROW(config.GetRandomNames(4), std::out_of_range);
}

TEST_F(TableTest, MiniGameTablesReturnDefaultsForMissingRows) {
  GiveTables({{"Configs/LittleGameCommon/droprule",
               R"([{"GetTimes":1,"DayLimit":5},{"GetTimes":0},{"GetTimes":2,"DayLimit":7}])"},
              {"Configs/LittleGameCommon/littlegameorder", R"([{"GameType":4,"Order":70,"FirstSelectGroup":2}])"},
              {"Configs/Pipe/level", R"([{"SortId":3,"Id":1,"LevelType":1},{"SortId":1,"Id":2,"LevelType":1},
                 {"SortId":0,"Id":3,"LevelType":2},{"SortId":2,"Id":4,"LevelType":1}])"},
              {"Configs/MiniCooking/deviceupgrade", R"([{"Id":1201},{"Id":1300},{"Id":1200},{"Id":99}])"}});
  LittleGameCommonConfigManager common;
  EXPECT_EQ(common.GetRuleCfg(1)->DayLimit, 5);
  EXPECT_EQ(common.GetRuleCfg(7)->DayLimit, 7);
  EXPECT_EQ(common.GetOrderByGameType(4), 70);
  EXPECT_EQ(common.GetOrderByGameType(5), 0);
  EXPECT_EQ(common.GetFirstSelectGroupId(4), 2);
  EXPECT_EQ(common.GetFirstSelectGroupId(5), 1);
  auto ids = [](auto rows) {
    std::vector<int32_t> all;
    for (auto& row : rows) all.push_back(row->Id);
    return all;
  };
  Config::PipeConfigManager pipe;
  EXPECT_THAT(ids(pipe.GetLevels(1)), ElementsAre(2, 4, 1));
  Config::MiniCookingConfigManager cooking;
  EXPECT_THAT(ids(cooking.GetLevelUpgrades(12)), ElementsAre(1201, 1200));
  EXPECT_THAT(ids(cooking.GetLevelUpgrades(0)), ElementsAre(99));
}

TEST_F(TableTest, MakeUpGroupsKnowTheirLevelAndOrder) {
  GiveTables({{"Configs/MakeUp/level", R"([{"Id":5,"GameId":1,"LevelType":1}])"},
              {"Configs/MakeUp/game", R"([{"Id":1,"GroupIds":[1,2],"MainGroupIds":[1,2],"BaseSkin":"base"}])"},
              {"Configs/MakeUp/group", R"([{"Id":1,"StepIds":[1,2]},{"Id":2,"StepIds":[3,9]}])"},
              {"Configs/MakeUp/step", R"([{"Id":1,"FxName":"a","DeleteSkin":["x"]},{"Id":2,"DeleteSkin":["y"]},
                 {"Id":3,"FxName":"c","DeleteSkin":["z"]}])"}});
  Config::MakeUpConfigManager config;
  EXPECT_EQ(config.GetLevelIdByGroup(2), 5);
  EXPECT_EQ(config.GetLevelIdByGroup(7), 1);
  EXPECT_TRUE(config.IsFirstGroupInLevel(1));
  EXPECT_FALSE(config.IsLastGroupInLevel(1));
  EXPECT_TRUE(config.IsLastGroupInLevel(2));
  EXPECT_THAT(config.GetGroupAllFx(1), ElementsAre("a", "c"));
  EXPECT_THAT(config.GetRoleAllSkins(1), ElementsAre("base", "z", "y", "x"));
}

TEST(DecorationAtlasTest, CountsAndFindsAtlases) {
  DecorationAtlasGroup group{"trees", {{}, {{4, 5}}, {{4}}}};
  int32_t index = 7;
  EXPECT_TRUE(group.TryFindAtlasIndex(4, index));
  EXPECT_EQ(index, 1);
  EXPECT_FALSE(group.TryFindAtlasIndex(6, index));
  EXPECT_EQ(index, -1);
  DecorationAtlasWorld world;
  world.Surface.TileMapAtlasGroup = group;
  world.AreaDict[1].SpriteRendererAtlasGroup = group;
  world.AreaDict[2].InInitiaTileMapAtlasGroup = group;
  EXPECT_EQ(world.CalculateAtlasCount(false, {{1, true}, {2, false}}), 3);
  EXPECT_EQ(world.CalculateAtlasCount(true, {}), 9);
}
}  // namespace
