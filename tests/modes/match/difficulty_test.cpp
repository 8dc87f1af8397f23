#include <set>

#include "config/game_system_config_manager.h"
#include "modes/match/difficulty/dynamic_model.h"
#include "modes/match/difficulty/evaluation_model.h"
#include "modes/match/difficulty/fillers.h"
#include "modes/match/difficulty/layer_drop_model.h"
#include "modes/match/generator/layers.h"
#include "modes/match/generator/toys.h"
#include "tests/modes/match/match_player.h"

using namespace engine;

namespace {

using Counts = std::vector<int32_t>;

TEST(Fillers, AreMergedAddedAndRemovedInTriples) {
  Player player;
  TMatch::Layout six;
  six.NormalItemId = {1, 2, 3, 4, 5, 6};
  six.NormalItemCnt = {3, 6, 3, 9, 6, 12};
  auto merged = six, fewer = six, more = six;
  MergeFillers(merged, 2);
  EXPECT_EQ(merged.NormalItemId, (Counts{2, 4, 5, 6}));
  EXPECT_EQ(merged.NormalItemCnt, (Counts{9, 12, 6, 12}));
  MergeFillers(merged, 3);
  EXPECT_EQ(merged.NormalItemId.size(), 4u) << "four kinds always stay";
  RemoveFillers(fewer, 9);
  EXPECT_EQ(fewer.NormalItemId, (Counts{2, 4, 5, 6}));
  EXPECT_EQ(fewer.NormalItemCnt, (Counts{6, 9, 3, 12}))
      << "the smallest groups go first, and the last one among equals";
  RemoveFillers(fewer, 1000);
  EXPECT_TRUE(fewer.NormalItemId.empty());
  AddFillers(more, 12, 2, Chance());
  EXPECT_EQ(Counts(more.NormalItemCnt.end() - 2, more.NormalItemCnt.end()), (Counts{6, 6}));
  TMatch::Layout full;
  for (auto& row : Config::DynamicConfigManager::Instance()->TargetPoolList()) full.NormalItemId.push_back(row.MatchId);
  AddFillers(full, 12, 2, Chance());  // nothing is left in the pool
  EXPECT_TRUE(full.NormalItemCnt.empty());
}

TEST(Generator, CutsSpaceIntoLayersAndVisitsEachCellOnce) {
  Random chance(3);
  auto layers = CutLayers({2.75f, 0, 4.3f, 0, 0.125f, 3.125f}, {1.05f, 0.95f, 1.05f}, chance);
  ASSERT_EQ(layers.size(), 3u);
  for (size_t i = 0; i < 3; ++i) {
    ASSERT_EQ(layers[i].size(), 20u);
    EXPECT_NEAR(layers[i][0].y, 0.125f + 0.475f + 0.95f * float(i), 1e-4);
  }
  std::set<std::pair<float, float>> cells;
  for (auto at : layers[0]) cells.emplace(at.x, at.z);
  EXPECT_EQ(cells.size(), 20u);
}

TEST(Generator, BuriesMoreTargetsWithMoreShufflingAndLosesNone) {
  LevelToys toys;
  toys.targets.assign(9, 1);
  toys.others.assign(30, 2);
  using enum TMatchLevelRandomizerEShuffleType;
  struct Case {
    TMatchLevelRandomizer::ShuffleData shuffle;
    int least, most;  // targets that are no longer on top
  };
  for (auto& [shuffle, least, most] : {Case{{Num, 0}, 0, 0}, Case{{Num, 15}, 1, 4}, Case{{Num, 45}, 5, 9}}) {
    Random chance(7);
    auto stack = StackToys(toys, shuffle, chance);
    EXPECT_EQ(std::count(stack.begin(), stack.end(), 1), 9);
    const auto buried = std::count(stack.begin(), stack.begin() + 30, 1);
    EXPECT_GE(buried, least) << shuffle.ShuffleNum;
    EXPECT_LE(buried, most) << shuffle.ShuffleNum;
  }
  // Even if there are more toys than cells, all of them are placed.
  EXPECT_EQ(PlaceToys(Counts(10, 1), {{{0, 0, 0}, {1, 0, 0}}, {{0, 1, 0}}}).size(), 10u);
  EXPECT_TRUE(PlaceToys(Counts(10, 1), {}).empty());
}

TEST(Generator, DrawsRequiredKindsAndHidesMysteryToysInTriples) {
  TMatch::Layout layout;
  layout.LevelType = 2;
  layout.TargetItemId = {9};
  layout.TargetItemCnt = {10};
  layout.NormalItemId = {8};
  layout.NormalItemCnt = {12};
  layout.RandomItemId = {1, 2, 3};
  layout.RandomItemCnt = {3, 3, 3};
  layout.RandomItemCntRange = {3, 0, 0};
  layout.RandomItemMustHold = {0, 1, 0};
  layout.RandomItemIdCntMin = layout.RandomItemIdCntMax = 2;
  for (uint64_t seed = 1; seed < 20; ++seed) {
    Random chance(seed);
    auto toys = DrawToys(layout, chance);
    std::set<int32_t> kinds(toys.others.begin(), toys.others.end());
    EXPECT_EQ(kinds.size(), 3u);
    EXPECT_TRUE(kinds.count(2));
    int32_t hidden = 0;
    for (auto& item : HideToys(layout, {1, 720, 35, 50}, chance)) hidden += item.cnt;
    EXPECT_EQ(hidden % 3, 0);
    EXPECT_GT(hidden, 6);
  }
}

TEST(Difficulty, RepeatedFailuresSelectTheEasierLayout) {
  for (int failures : {0, 8}) {
    Player player({.save = [&] {
      GetStorage<StorageTMatch>().mainLevel = 12;
      GetStorage<StorageTMatch>().mainLevelFailCnt = failures;
    }});
    auto level = TMatchConfigManager::Instance()->GetLevel(12);
    auto layout = EvaluationSystemModel::Instance()->GetCurrentLevelLayout();
    EXPECT_EQ(layout.Id, failures ? level->EasierLayoutId : level->LayoutId);
    EXPECT_EQ(DynamicModel::Instance()->DynamicType, failures ? 2 : 0);
  }
}

TEST(Difficulty, WinStreaksMakeHighLevelsHarderUntilAFailure) {
  Player player({.save = [] { GetStorage<StorageTMatch>().mainLevel = 600; }});
  auto& saved = GetStorage<StorageTMatch>();
  auto model = DynamicModel::Instance();
  for (int i = 0; i < 5; ++i) {
    model->GetCurrentDynamicLayout();
    model->HalfDifficultyFactor();
    model->Win();
  }
  EXPECT_EQ(saved.difficultyFactor, -5);
  model->GetCurrentDynamicLayout();
  EXPECT_EQ(model->DynamicType, 1);
  EXPECT_GT(model->DynamicCount, 0);
  EXPECT_EQ(saved.cutTime, -1);
  model->HalfDifficultyFactor();  // this time without a win
  EXPECT_EQ(saved.difficultyFactor, -2);
}

TEST(Difficulty, SkillChangesOnlyAfterTwoEqualResults) {
  using Skill = EvaluationSystemModel::Skill;
  Player player({.save = [] { GetStorage<StorageTMatch>().mainLevel = 40; }});
  auto model = EvaluationSystemModel::Instance();
  auto& saved = GetStorage<StorageTMatch>();
  auto play = [&](EvaluationSystemModel::Test strong) {
    for (int i = 0; i < 8; ++i) {
      const auto test = i % 2 ? EvaluationSystemModel::Test::HandSpeed_H : EvaluationSystemModel::Test::EagleEye_H;
      saved.evaluation.curLevelEvaluationType = int32_t(test);
      saved.evaluation.modifyLayout = test == strong;
      saved.mainLevelFailCnt = 1;
      model->Win(3);
    }
  };
  play(EvaluationSystemModel::Test::HandSpeed_H);
  EXPECT_EQ(model->GetUserEvaluation(), Skill::HandSpeed);
  play(EvaluationSystemModel::Test::EagleEye_H);
  EXPECT_EQ(model->GetUserEvaluation(), Skill::HandSpeed);
  play(EvaluationSystemModel::Test::EagleEye_H);
  EXPECT_EQ(model->GetUserEvaluation(), Skill::EagleEye);
}

TEST(Difficulty, TargetsLieDeeperAfterWinsAndHigherAfterFailures) {
  auto shuffle = [](std::vector<bool> wins, int failures) {
    Player player({.save = [&] {
      auto& saved = GetStorage<StorageTMatch>();
      saved.mainLevel = 22;
      saved.mainLevelFailCnt = failures;
      for (bool won : wins) saved.noramlFirstPass.Add(won);
    }});
    FsmParamTMatch param;
    LayerDropModel::Instance()->TryToUseNewLayerDrop(param);
    EXPECT_TRUE(param.randomizerData);
    return LayerDropModel::Instance()->ShuffleNumber;
  };
  const int plain = shuffle({}, 0);
  EXPECT_GT(shuffle({false, false, true, true, true, true, true}, 0), plain);
  EXPECT_LT(shuffle({false, false, false}, 0), plain);
  EXPECT_LE(shuffle({}, 3), plain);
}

}  // namespace
