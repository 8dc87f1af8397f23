#include <gtest/gtest.h>

#include <set>

#include "config/feature_config_managers.h"
#include "daily/cards/cards.h"
#include "progress/special_level_model.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"

namespace {

constexpr int32_t kPack = 10001, kGoldPack = 10002;

struct Cards : testing::Test {
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 30; }}};
  StorageCollectCard& album = GetStorage<StorageGlobal>().collectCard;
  CollectCardModel& model = *CollectCardModel::Instance();
};

TEST_F(Cards, AGoldOneComesNeitherSoonNorLate) {
  const auto& global = CollectCardConfigManager::Instance()->GlobalConfig();
  int32_t since = 0;
  for (int pack = 0; pack < 200; ++pack) {
    const bool gold = CardType(model.DropNormalCard(1)[0]->CardType) == CardType::Gold;
    EXPECT_TRUE(!gold || since >= global.MinContinueNormalCard) << since;
    EXPECT_TRUE(gold || since < global.MaxContinueNormalCard) << since;
    since = gold ? 0 : since + 1;
  }
}

TEST_F(Cards, APackHoldsEachOnceAndWhatIsKnownBecomesPoints) {
  std::set<int32_t> seen;
  for (auto& [card, had] : model.OpenPack({kGoldPack, 3}, {})) {
    EXPECT_FALSE(had);
    EXPECT_EQ(CardType(card->CardType), CardType::Gold);
    seen.insert(card->Id);
  }
  EXPECT_EQ(seen.size(), 3u);
  EXPECT_EQ(album.cards.Count(), 3u);
  int32_t points = 0;
  for (int pack = 0; pack < 40; ++pack)
    for (auto& [card, had] : model.OpenPack({kPack, 3}, {})) {
      EXPECT_EQ(had, !seen.insert(card->Id).second);
      if (had) points += card->CardPoint;
    }
  EXPECT_GT(points, 0);
  EXPECT_EQ(album.point, points);
  EXPECT_EQ(album.cards.Count(), seen.size());
}

TEST_F(Cards, OfWonChallengesAreDealtAtHome) {
  auto& won = GetStorage<StorageGlobal>().specialLevel.winCardCnt;
  won = 5;
  ASSERT_TRUE(TMatchSpecialLevelModel::Instance()->TryToShowGetRewardView());
  EXPECT_EQ(won, 0);
  EXPECT_EQ(album.cards.Count(), 5u) << "they are his before the first one is seen";
  EXPECT_FALSE(TMatchSpecialLevelModel::Instance()->TryToShowGetRewardView());
  player.Play(1.6);
  player.Picture("cards_dealing");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); }));
  player.Play(0.5);
  player.Picture("cards");
  player.Tap("ContinueButton");
  EXPECT_TRUE(player.Waits([&] { return !player.Sees("ContinueButton"); }));
}

}  // namespace
