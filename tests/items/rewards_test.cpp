#include "items/rewards.h"

#include <gtest/gtest.h>

#include <set>

#include "config/game_config_manager.h"
#include "core/services/currency_service.h"
#include "core/sub_system_manager.h"
#include "engine/data/random.h"
#include "items/reserved/rewards.h"
#include "tests/built_content.h"

using namespace CommonUtils;

namespace {

std::string booked;  // what arrived, in its order

struct Purse : CurrencyService {
  void Add(int32_t resource, int64_t amount, const BiUtil::ItemChangeReasonArgs&) override {
    booked += "r" + std::to_string(resource) + ":" + std::to_string(amount) + " ";
  }
  Service<CurrencyService> service{this};
};
const bool marbles = RegisterReward(ItemType::Marbles, [](auto&, auto& item, auto& reason) {
  booked += "marbles:" + std::to_string(item.cnt) + reason.data1 + " ";
});
const bool eggs = RegisterReward(ItemType::SmashEgg, [](auto&, auto&, auto&) { throw std::runtime_error("broken"); });
const bool moreEggs = RegisterReward(
    ItemType::SmashEgg, [](auto&, auto& item, auto&) { booked += "eggs:" + std::to_string(item.cnt) + " "; });

}  // namespace

TEST(Rewards, ArriveInOrderDespiteErrors) {
  UseBuiltContent();
  SubSystemManager systems;
  systems.AddGroup("Config");
  systems.AddSubSystem<GameConfigManager>();
  Purse purse;
  booked.clear();
  BiUtil::ItemChangeReasonArgs reason;
  reason.data1 = "!";
  // Coins, an unknown item, hammers with one receiver that throws, cards without a receiver, marbles, energy.
  AddRewards(std::vector<ItemData>{{1, 50}, {999999, 1}, {52, 5}, {10001, 1}, {54, 3}, {2, 1}}, reason);
  EXPECT_EQ(booked, "r201:50 eggs:5 marbles:3! r301:1 ");
}

TEST(Rewards, TimesDontOverflow) {
  Game::Item row;
  row.InfiniityTime = 3600;
  EXPECT_EQ(RewardTimeMs(row, {1, 2}), 7'200'000);
  EXPECT_EQ(RewardTimeMs(row, {1, 1'000'000}), 3'600'000'000'000);
}

TEST(Rewards, AreReadFromTexts) {
  EXPECT_EQ(RewardStringToData("301:5:3;0:9;201:50;301:7", ';', ':'),
            (ResourceAmounts{{ResourceId::Energy, 7}, {ResourceId::Coin, 50}}));
  EXPECT_EQ(RewardDoubleListToDictionary(std::vector{501, 201}, std::vector{1, 2}),
            (ResourceAmounts{{ResourceId::Key, 1}, {ResourceId::Coin, 2}}));
  EXPECT_THROW(RewardStringToData("", ';', ':'), std::invalid_argument);
  auto proceeds = GetProceedsList("201,100#301,5");
  ASSERT_EQ(proceeds.size(), 2u);
  EXPECT_EQ(proceeds[1].m_Amount, 5);
  EXPECT_TRUE(GetProceedsList("").empty());
  int32_t start = 0, end = 0;
  GetStartAndEndValue("[3,7]", start, end);
  EXPECT_EQ(start + end * 10, 73);
}

TEST(Chance, FollowsItsWeights) {
  engine::Chance().Seed(5);
  std::vector<int> counts(3);
  for (int i = 0; i < 10'000; ++i) ++counts[size_t(GetRandomWeightResult(std::vector{30, 20}))];
  EXPECT_NEAR(counts[0], 3000, 200);
  EXPECT_NEAR(counts[1], 2000, 200);
  EXPECT_NEAR(counts[2], 5000, 200) << "the remaining weight must bring no result";
  auto sure = GetRandomRewardItemData(std::vector{3, 4}, std::vector{30, 40}, std::vector{0, 100});
  ASSERT_TRUE(sure);
  EXPECT_EQ(sure->id + sure->cnt, 44);
  EXPECT_FALSE(GetRandomRewardItemData(std::vector{3}, std::vector{30}, std::vector{0}));
  EXPECT_EQ(GetRandomWeightIndex(std::vector{0, 0, 0}), 0);
  for (int i = 0; i < 100; ++i) EXPECT_EQ(GetRandomWeightIndex(std::vector{0, 7, 0}), 1);
  EXPECT_TRUE(GenerateRandom(0, 5, 10).empty());
  auto all = GenerateRandom(5, 5, 10);
  EXPECT_EQ(std::set(all.begin(), all.end()), (std::set{5, 6, 7, 8, 9}));
  for (auto [count, min, max] : {std::tuple{1, 5, 5}, {6, 5, 10}, {-1, 0, 5}})
    EXPECT_THROW(GenerateRandom(count, min, max), std::out_of_range);
}
