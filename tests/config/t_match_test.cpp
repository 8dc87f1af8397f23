#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "config/t_match_config_manager.h"
#include "core/services/level_groups_service.h"
#include "engine/data/preferences.h"
#include "engine/data/random.h"
#include "tests/config/given_tables.h"

using namespace engine;
using testing::ElementsAre;

namespace {

std::string ManyItems() {
  std::string rows = "[";
  for (int id = 1; id <= 60; ++id)
    rows += (id > 1 ? "," : "") + std::string("{\"Id\":") + std::to_string(id) +
            ",\"Layer\":" + std::to_string(id % 3 + 1) + ",\"ThemeId\":" + std::to_string(id % 6) +
            (id % 2 ? ",\"IsRed\":1" : "") + (id > 50 ? ",\"Forbid\":true" : "") + "}";
  return rows + "]";
}
std::string Band(const char* difficulty, int special) {
  return "[{\"LevelMin\":1,\"LevelMax\":90,\"SpecialRatio\":" + std::to_string(special) +
         ",\"DifficultyValue\":" + difficulty +
         R"(,"TargetCntMin":3,"TargetCntMax":9,"TargetTypeNormal":[0,1],"TargetTypeHard":[1,2],"TargetTypeDemon":[2,3],
    "UntargetTypeNormal":[5,5],"UntargetTypeHard":[6,6],"UntargetTypeDemon":[7,7],"UntargetCntNormal":[30,30],
    "UntargetCntHard":[36,36],"UntargetCntDemon":[40,40],"UntargetNormalLower":0.5,"UntargetHardLower":0.5,
    "UntargetDemonLower":0.5,"TimeNormal":2,"TimeHard":1.8,"TimeDemon":1.5,"ReduceGradeThreshold":3}])";
}

struct TMatchTest : testing::Test {
  void SetUp() override { Preferences::Get().DeleteAll(); }
  void Give(const char* difficulty = "[2,2]", int special = 0, const char* layouts = "[]") {
    GiveTables(
        {{"Configs/TMatchConfig/level", R"([{"LevelId":1,"LevelUserGroup":100,"LayoutId":1}])"},
         {"Configs/TMatchConfig/item", ManyItems()},
         {"Configs/TMatchConfig/layout", layouts},
         {"Configs/TMatchConfig/layoutdesign", Band(difficulty, special)},
         {"Configs/TMatchConfig/layoutgroupdesign",
          R"([{"LevelUserGroup":100,"UntargetCntValue":1,"GarbleNormalValue":0.4,"GarbleHardValue":0.5,"GarbleDemonValue":1}])"},
         {"Configs/TMatchConfig/targetdesign",
          R"([{"Difficulty":1,"FirstTargetLayer":[2]},{"Difficulty":2,"FirstTargetLayer":[1]},{"Difficulty":3,"FirstTargetLayer":[1]}])"}});
  }
};

TEST_F(TMatchTest, GeneratedLevelsFollowTheirDesignAndCanBeCleared) {
  Give();
  TMatchConfigManager config;
  EXPECT_FALSE(config.isDynamicCfg(1));
  EXPECT_TRUE(config.isDynamicCfg(50));
  std::vector<int> difficulties;
  for (int level = 50; level < 58; ++level) {
    difficulties.push_back(config.GetDifficulty(level));
    auto& cfg = config.GetDynamicCfg(level);
    EXPECT_THAT(TMatchConfigManager::LayoutFaults({cfg.NormalLayout}, config.ItemList(), cfg.NormalLayout.Id),
                ElementsAre());
    EXPECT_THAT(TMatchConfigManager::LayoutFaults({cfg.easyerLayout}, config.ItemList(), cfg.easyerLayout.Id),
                ElementsAre());
    EXPECT_EQ(cfg.NormalLayout.LevelTimes % 5, 0);
    EXPECT_GT(cfg.NormalLayout.LevelTimes, 30);
    std::set<int> ids(cfg.NormalLayout.TargetItemId.begin(), cfg.NormalLayout.TargetItemId.end());
    ids.insert(cfg.NormalLayout.NormalItemId.begin(), cfg.NormalLayout.NormalItemId.end());
    EXPECT_LE(*ids.rbegin(), 50) << "forbidden items aren't used";
  }
  EXPECT_THAT(difficulties, ElementsAre(1, 1, 2, 3, 1, 1, 2, 3));
  EXPECT_THAT(config.GetDynamicCfg(50).NormalLayout.NormalItemCnt, ElementsAre(12, 9, 6, 3, 3));
}

TEST_F(TMatchTest, GeneratedLevelStaysTheSameUntilItIsWon) {
  Give();
  std::vector<int32_t> targets;
  {
    TMatchConfigManager config;
    targets = config.GetDynamicCfg(70).NormalLayout.TargetItemId;
  }
  for (int i = 0; i < 3; ++i) {
    TMatchConfigManager afterARestart;
    EXPECT_EQ(afterARestart.GetDynamicCfg(70).NormalLayout.TargetItemId, targets);
    EXPECT_EQ(afterARestart.GetLevel(70)->ReduceGradeThreshold, 3);
  }
  std::string key = "TMacthCacheDynamicCfg70";
  for (const char* damage : {"{", "{}", R"({"NormalLayout":{"TargetItemId":[999]},"easyerLayout":{}})"}) {
    Preferences::Get().SetText(key, damage);
    TMatchConfigManager config;
    EXPECT_FALSE(config.GetDynamicCfg(70).NormalLayout.TargetItemId.empty()) << damage;
    EXPECT_NE(Preferences::Get().GetText(key), damage);
  }
  TMatchConfigManager().DeleteDynamicCfgCache(70);
  EXPECT_FALSE(Preferences::Get().Has(key));
}

TEST_F(TMatchTest, SpecialLayoutsFollowInTurnExceptAfterDemonLevels) {
  Give("[0,0]", 100, R"([{"Id":5,"SpecialType":1,"SpecialUserGroup":[100],"DifficultyMark":2,"TargetItemId":[1]},
    {"Id":6,"SpecialType":1,"SpecialUserGroup":[7]},{"Id":8,"SpecialType":1,"SpecialUserGroup":[100],"DifficultyMark":3,
    "SpecialEasierLayoutId":5}])");
  TMatchConfigManager config;
  std::vector<int> ids;
  for (int level = 100; level < 104; ++level) ids.push_back(config.GetDynamicCfg(level).NormalLayout.Id);
  EXPECT_THAT(ids, ElementsAre(5, 8, TMatchConfigManager::TMatchDynamicNormalLayoutId, testing::_));
  EXPECT_EQ(config.GetDynamicCfg(100).easyerLayout.Id, 5) << "a layout without an easier one is its own easier layout";
  EXPECT_EQ(config.GetDynamicCfg(101).easyerLayout.Id, 5);
}

TEST_F(TMatchTest, PlayersTestGroupDecidesWhichTablesAreUsed) {
  struct Groups : LevelGroupsService {
    std::string_view TableFolder() const override { return folder; }
    std::string folder;
    Service<LevelGroupsService> service{this};
  } groups;
  GiveTables(
      {{"Configs/TMatchConfig/level", R"([{"LevelId":1,"LevelUserGroup":100,"LayoutId":1}])"},
       {"Configs/TMatchConfig/revive", R"([{"Type":1,"ReviveCost":900},{"Type":1,"Times":2,"ReviveCost":1900}])"},
       {"Configs/TMatchConfig/layout", R"([{"Id":5,"LevelTimes":200}])"},
       {"Configs/TMatchConfigTest2/level", R"([{"LevelId":1,"LevelUserGroup":100,"LayoutId":2}])"}});
  TMatchConfigManager config;
  auto before = config.GetLevel(1);
  EXPECT_EQ(config.GetRevive(1, 1)->ReviveCost, 900);
  groups.folder = "TMatchConfigTest2";
  EXPECT_EQ(config.GetLevel(1)->LayoutId, 2);
  EXPECT_EQ(before->LayoutId, 1) << "rows stay valid after the tables change";
  EXPECT_EQ(config.GetRevive(1, 7)->ReviveCost, 1900) << "a table that the group doesn't replace stays in use";
  EXPECT_FALSE(config.GetRevive(3, 0));
  EXPECT_EQ(config.GetLayout(1, 5)->LevelTimes, 200) << "the group has no layouts of its own";
}

TEST_F(TMatchTest, DuelWithAnUnknownLayoutUsesTheFirstOne) {
  GiveTables({{"Configs/PVPConfig/layoutpvp", R"([{"Id":101},{"Id":102,"LevelTimes":90},{"Id":102}])"}});
  Config::PVPConfigManager duels;
  EXPECT_EQ(duels.GetLayout(102)->LevelTimes, 90);
  EXPECT_EQ(duels.GetLayout(7)->Id, 101);
}

TEST_F(TMatchTest, LayoutsThatCannotBeClearedAreReported) {
  std::vector<TMatch::Item> items(3);
  for (int i = 0; i < 3; ++i) items[size_t(i)].Id = i + 1;
  auto check = [&](auto change) {
    TMatch::Layout layout;
    layout.Id = 9;
    layout.TargetItemId = {1};
    layout.TargetItemCnt = {3};
    layout.NormalItemId = {2};
    layout.NormalItemCnt = {0};
    change(layout);
    auto faults = TMatchConfigManager::LayoutFaults({layout}, items, 9);
    return faults.empty() ? "" : faults.front();
  };
  EXPECT_EQ(check([](auto&) {}), "");
  EXPECT_EQ(check([](auto& l) { l.TargetItemId = {1, 3}, l.TargetItemCnt = {3, 0}; }),
            "layout : 9 TargetItemCnt index 1, value is 0");
  EXPECT_EQ(check([](auto& l) { l.NormalItemCnt = {4}; }), "layout : 9 NormalItemCnt index 0, value is 4");
  EXPECT_EQ(check([](auto& l) { l.NormalItemId = {7}; }), "layout : 9 NormalItemId : 7 can not find in items");
  EXPECT_EQ(check([](auto& l) { l.NormalItemId = {1}; }),
            "layout : 9 TargetItemId : 1 should not exist in NormalItemId");
  EXPECT_EQ(check([](auto& l) { l.LevelType = 2, l.RandomItemIdCntMax = 1; }),
            "layout : 9 RandomItemIdCntMax > RandomItemId.Count");
}
}  // namespace
