#include <map>
#include <numeric>
#include <set>

#include "config/t_match_config_manager.h"
#include "engine/data/preferences.h"
#include "tests/content/content_check.h"

using namespace engine;

namespace {
struct LevelContent : ContentCheck {
  void Check(const char* table, const std::vector<TMatch::Layout>& layouts) {
    Unique(table, layouts, &TMatch::Layout::Id);
    for (auto& layout : layouts) {
      At(table, layout.Id);
      for (auto& fault : TMatchConfigManager::LayoutFaults(layouts, levels.ItemList(), layout.Id)) Expect(false, fault);
      Expect(!layout.TargetItemId.empty(), "has no toys to find");
      Expect(layout.Id < TMatchConfigManager::TMatchDynamicEasyerLayoutId,
             "has an id that is reserved for generated levels");
      for (auto* ids : {&layout.TargetItemId, &layout.NormalItemId})
        for (int32_t id : *ids)
          Expect(levels.GetItem(id) && !levels.GetItem(id)->Forbid,
                 Format("contains item {0}, which levels can't use", id));
      // One tap per second is quick, and the player also needs time to look.
      int things = std::accumulate(layout.TargetItemCnt.begin(), layout.TargetItemCnt.end(), 0);
      Expect(layout.LevelTimes >= 2 * things, "has too little time");
      if (layout.TargetItemId.size() + layout.NormalItemId.size() >= 8)
        Expect(SoughtHue(layout) <= 0.4f, "has too many toys in the colour of those to find");
      std::set<TMatchConfigManager::ItemColor> colors;
      for (int32_t id : layout.TargetItemId)
        Expect(colors.insert(CommonUtils::GetItemColor(*levels.GetItem(id))).second,
               Format("asks for {0} and another toy of the same colour", levels.GetItem(id)->PrefabName));
    }
  }
  // Returns the largest share of a heap that has the colour of a toy to find.
  float SoughtHue(const TMatch::Layout& layout) {
    std::map<TMatchConfigManager::ItemColor, int> things;
    int all = 0;
    auto count = [&](const std::vector<int32_t>& ids, const std::vector<int32_t>& counts) {
      for (size_t i = 0; i < ids.size(); ++i)
        things[CommonUtils::GetItemColor(*levels.GetItem(ids[i]))] += counts[i], all += counts[i];
    };
    count(layout.TargetItemId, layout.TargetItemCnt);
    count(layout.NormalItemId, layout.NormalItemCnt);
    int most = 0;
    for (int32_t id : layout.TargetItemId)
      most = std::max(most, things[CommonUtils::GetItemColor(*levels.GetItem(id))]);
    return float(most) / float(all);
  }
  TMatchConfigManager levels;
};

TEST_F(LevelContent, EveryLayoutCanBeCleared) {
  Check("layout", levels.LayoutList());
  TMatchActivityConfigManager events;
  Check("layoutactivity", events.LayoutList());
  Config::PVPConfigManager duels;
  Check("layoutpvp", duels.LayoutList());
}

// The toys to find in an event or a duel have a common theme. In a food festival, all of them are food.
TEST_F(LevelContent, EventAndDuelLevelsHaveOneTheme) {
  constexpr int kFestivalLevels = 30, kFoodThemes = 3;
  TMatchActivityConfigManager events;
  Config::PVPConfigManager duels;
  for (auto* layouts : {&events.LayoutList(), &duels.LayoutList()})
    for (auto& layout : *layouts) {
      At(layouts == &duels.LayoutList() ? "layoutpvp" : "layoutactivity", layout.Id);
      int theme = levels.GetItem(layout.TargetItemId[0])->ThemeId;
      for (int32_t id : layout.TargetItemId)
        Expect(levels.GetItem(id)->ThemeId == theme, "asks for toys of different themes");
      Expect(layout.Id > kFestivalLevels || theme <= kFoodThemes,
             "asks for toys that aren't food during a food festival");
    }
}

TEST_F(LevelContent, ItemsHaveShapesAndColours) {
  Unique("item", levels.ItemList(), &TMatch::Item::Id);
  for (auto& item : levels.ItemList()) {
    At("thing", item.PrefabName);
    std::string bytes;
    Expect(ReadAssetBytes("solid", "TMatch/Item/Prefabs/" + item.PrefabName, bytes), "has no shape");
    Expect(CommonUtils::GetItemColor(item) != TMatchConfigManager::ItemColor::None, "has no colour");
    if (item.BoosterId) Item(item.BoosterId);
  }
}

TEST_F(LevelContent, LevelsAreNumberedAndHaveLayouts) {
  for (size_t i = 0; i < levels.LevelList().size(); ++i) {
    auto& row = levels.LevelList()[i];
    At("level", row.LevelId);
    Expect(row.LevelId == int(i) + 1, "is out of order");
    auto normal = levels.GetLayout(row.LevelId, row.LayoutId),
         easier = levels.GetLayout(row.LevelId, row.EasierLayoutId);
    Expect(normal && easier, "has no layout");
    if (normal && easier) Expect(easier->LevelTimes >= normal->LevelTimes, "the easier layout is no easier");
  }
  EXPECT_GE(levels.LevelList().size(), 60u);

  // In the first levels, right taps can never fill the bar of seven places: two toys of each of three kinds leave one
  // free.
  for (int level = 1; level <= 8; ++level)
    EXPECT_LE(levels.GetLayout(level, levels.GetLevel(level)->LayoutId)->TargetItemId.size(), 3u);
  auto first = levels.GetLayout(1, levels.GetLevel(1)->LayoutId);
  EXPECT_EQ(std::accumulate(first->TargetItemCnt.begin(), first->TargetItemCnt.end(), 0) +
                std::accumulate(first->NormalItemCnt.begin(), first->NormalItemCnt.end(), 0),
            9)
      << "the first lesson needs exactly nine toys";
}

TEST_F(LevelContent, EvaluationLevelsChangeOnlyWhatTheyTest) {
  EvaluationSystemConfigManager evaluation;
  constexpr int kTests = 8, kHandSpeed = 2;  // hand speed of both difficulties, then the eye
  EXPECT_LT(evaluation.GlobalConfig().AllWeakThreshold, kTests);
  EXPECT_LT(evaluation.GlobalConfig().AllRounderThreshold, kTests / 2);
  for (auto& r : evaluation.LevelTypeList()) {
    At("leveltype", r.Id);
    bool speed = r.EvaluationTypeMark <= kHandSpeed;
    Expect(speed ? r.TimeChange < 0 && !r.ModelAdd : !r.TimeChange && r.ModelAdd > 0,
           "changes another setting than it tests");
  }
}

TEST_F(LevelContent, GeneratedLevelsAreValidAndNeverEnd) {
  auto& bands = levels.LayoutDesignList();
  ASSERT_FALSE(bands.empty());
  for (size_t i = 0; i < bands.size(); ++i) {
    At("layoutdesign", bands[i].LevelMin);
    Expect(bands[i].LevelMin == (i ? bands[i - 1].LevelMax + 1 : 1) && bands[i].LevelMax >= bands[i].LevelMin,
           "leaves a gap after the previous range of levels");
    for (auto* range :
         {&bands[i].DifficultyValue, &bands[i].TargetTypeNormal, &bands[i].TargetTypeHard, &bands[i].TargetTypeDemon,
          &bands[i].UntargetTypeNormal, &bands[i].UntargetTypeHard, &bands[i].UntargetTypeDemon,
          &bands[i].UntargetCntNormal, &bands[i].UntargetCntHard, &bands[i].UntargetCntDemon})
      Expect(range->size() == 2 && (*range)[0] <= (*range)[1], "needs a minimum and a maximum for each range");
  }
  EXPECT_GE(bands.back().LevelMax, 100'000);
  for (int difficulty : {1, 2, 3}) {
    auto& rows = levels.TargetDesignList();
    EXPECT_TRUE(std::any_of(rows.begin(), rows.end(), [&](auto& r) { return r.Difficulty == difficulty; }));
  }
  auto& groups = levels.LayoutGroupDesignList();
  EXPECT_TRUE(std::any_of(groups.begin(), groups.end(), [](auto& r) { return r.LevelUserGroup == 100; }));
  Preferences::Get().DeleteAll();
  for (int level : {61, 62, 63, 64, 65, 66, 150, 151, 152, 153, 154, 500, 501, 502, 503, 5000}) {
    auto row = levels.GetLevel(level);
    auto layout = levels.GetLayout(level, row->LayoutId);
    At("generated level", level);
    for (auto& fault : TMatchConfigManager::LayoutFaults({*layout}, levels.ItemList(), layout->Id))
      Expect(false, fault);
    int things = std::accumulate(layout->TargetItemCnt.begin(), layout->TargetItemCnt.end(), 0) +
                 std::accumulate(layout->NormalItemCnt.begin(), layout->NormalItemCnt.end(), 0);
    Expect(things >= 80 && things <= 320, Format("contains {0} toys", things));
  }
  for (int type : {1, 2}) EXPECT_TRUE(levels.GetRevive(type, 0));
  for (auto& r : levels.ReviveList())
    At("revive", r.Id), Items(r.RewardID, r.RewardCnt), Items(r.AdRewardID, r.AdRewardCnt);
  auto& global = levels.GlobalConfig();
  EXPECT_EQ(global.MatchLevelWinStartRate.size(), global.MatchLevelWinStartCnt.size());
}
}  // namespace
