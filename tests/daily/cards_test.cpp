#include <gtest/gtest.h>

#include <set>

#include "config/feature_config_managers.h"
#include "core/services/currency_service.h"
#include "daily/cards/cards.h"
#include "items/rewards.h"
#include "progress/special_level_model.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/player.h"
#include "ui/rewards/reward_views.h"

namespace {

constexpr int32_t kPack = 10001, kGoldPack = 10002;

struct Cards : testing::Test {
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 30; }}};
  StorageCollectCard& album = GetStorage<StorageGlobal>().collectCard;
  CollectCardModel& model = *CollectCardModel::Instance();
};

TEST_F(Cards, GoldCardsAppearWithinTheConfiguredInterval) {
  const auto& global = CollectCardConfigManager::Instance()->GlobalConfig();
  int32_t since = 0;
  for (int pack = 0; pack < 200; ++pack) {
    const bool gold = CardType(model.DropNormalCard(1)[0]->CardType) == CardType::Gold;
    EXPECT_TRUE(!gold || since >= global.MinContinueNormalCard) << since;
    EXPECT_TRUE(gold || since < global.MaxContinueNormalCard) << since;
    since = gold ? 0 : since + 1;
  }
}

TEST_F(Cards, PackHoldsNoDuplicatesAndOwnedCardsBecomePoints) {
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

TEST_F(Cards, WonChallengesGrantCardsOnReturningHome) {
  auto& won = GetStorage<StorageGlobal>().specialLevel.winCardCnt;
  won = 5;
  ASSERT_TRUE(TMatchSpecialLevelModel::Instance()->TryToShowGetRewardView());
  EXPECT_EQ(won, 0);
  EXPECT_EQ(album.cards.Count(), 5u) << "all cards are granted before the first one is shown";
  EXPECT_FALSE(TMatchSpecialLevelModel::Instance()->TryToShowGetRewardView());
  player.Play(1.6);
  player.Picture("cards_dealing");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); }));
  player.Play(0.5);
  player.Picture("cards");
  player.Tap("ContinueButton");
  EXPECT_TRUE(player.Waits([&] { return !player.Sees("ContinueButton"); }));

  model.Grant({kPack, 5}, {});  // its window was never shown
  const auto owned = [&] { return std::pair(album.cards.Count(), *album.point); };
  const auto before = owned();
  won = 5;
  ASSERT_TRUE(TMatchSpecialLevelModel::Instance()->TryToShowGetRewardView());
  EXPECT_NE(owned(), before) << "a pack that was never shown must not replace the challenge's cards";
}

TEST_F(Cards, GrantedPacksFillTheAlbumBeforeTheyAreShown) {
  const std::vector<ItemData> packs{{kPack, 3}, {kPack, 2}};
  CommonUtils::AddRewards(packs, {});
  const size_t cards = album.cards.Count();
  EXPECT_GE(cards, 3u);
  ShowGranted(packs, {});
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); }));
  player.Play(1);
  player.Tap("ContinueButton");
  for (int window = 0; window < 2; ++window) {
    ASSERT_TRUE(player.Waits([&] { return player.Sees("Pack") && !player.Sees("ContinueButton"); })) << window;
    ASSERT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); })) << window;
    player.Play(0.5);
    player.Tap("ContinueButton");
    player.Play(1);
  }
  EXPECT_FALSE(player.Sees("Pack"));
  EXPECT_EQ(album.cards.Count(), cards) << "the windows only show the cards";
}

TEST_F(Cards, TheLatestOfTwoEqualPacksIsShown) {
  model.Grant({kPack, 3}, {});  // its window was never shown
  std::set<int32_t> before;
  for (auto [id, card] : album.cards) before.insert(id);
  model.Grant({kPack, 3}, {});
  for (auto& dealt : model.TakeDealt({kPack, 3})) EXPECT_EQ(dealt.had, before.contains(dealt.card->Id));
}

TEST_F(Cards, AFullGroupPaysOnce) {
  auto& group = CollectCardConfigManager::Instance()->GroupList()[0];
  auto cards = CollectCardConfigManager::Instance()->GetAllCardByGroup(group.Id);
  for (size_t i = 0; i + 1 < cards.size(); ++i) album.cards.Set(cards[i]->Id, int32_t(CardStatus::Get));
  EXPECT_TRUE(model.Claim(group).empty());
  EXPECT_FALSE(model.HasClaim());
  album.cards.Set(cards.back()->Id, int32_t(CardStatus::Get));
  EXPECT_TRUE(model.HasClaim());
  EXPECT_EQ(model.News(), 9);
  const int64_t coins = Currency::Get().Amount(201);
  EXPECT_FALSE(model.Claim(group).empty());
  EXPECT_EQ(Currency::Get().Amount(201), coins + 500);
  EXPECT_TRUE(model.Claim(group).empty());
}

TEST_F(Cards, FullGroupsRewardIsCollectedInTheAlbum) {
  auto& group = CollectCardConfigManager::Instance()->GroupList()[0];
  for (auto& card : CollectCardConfigManager::Instance()->GetAllCardByGroup(group.Id))
    album.cards.Set(card->Id, int32_t(CardStatus::Get));
  EntryHost lobby{"ButtonCollectCrad"};
  player.Play(1.1);
  player.Picture("album_entry");
  player.Tap("ButtonCollectCrad");
  player.Play(1);
  player.Picture("album_full");
  player.Tap("Garden");
  player.Play(1);
  player.Picture("album_full_group");
  player.Tap("ClaimButton");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); }));
  player.Play(1);
  player.Tap("ContinueButton");
  player.Play(1);
  player.Picture("album_full_claimed");
  EXPECT_TRUE(model.StateOf(group).claimed);
  EXPECT_EQ(model.News(), 0) << "the album has shown all new cards";
}

TEST_F(Cards, PointsBuyGoldCardsInTheAlbum) {
  album.point = CollectCardModel::GoldPrice() * 5 / 2;
  album.showedPoint = CollectCardModel::GoldPrice() * 3 / 2;  // from a time when the bar was longer
  EntryHost lobby{"ButtonCollectCrad"};
  player.Play(1.1);
  player.Tap("ButtonCollectCrad");
  for (size_t bought = 1; bought <= 2; ++bought) {
    ASSERT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); })) << bought;
    EXPECT_EQ(album.cards.Count(), bought);
    player.Play(0.5);
    player.Tap("ContinueButton");
    player.Play(1);
  }
  player.Play(1);
  EXPECT_EQ(album.point, CollectCardModel::GoldPrice() / 2);
  EXPECT_EQ(album.showedPoint, album.point);
  player.Picture("album");
  player.Tap("GoldButton");
  player.Play(0.5);
  player.Picture("album_gold");
  player.Tap("Garden");
  player.Play(1);
  player.Picture("album_group");
}

TEST_F(Cards, GroupsHaveNineCardsAndWeightsSumTo100) {
  auto& tables = *CollectCardConfigManager::Instance();
  int32_t id = 0, weights = 0;
  for (auto& group : tables.GroupList()) {
    EXPECT_EQ(group.Id, ++id);
    EXPECT_EQ(tables.GetAllCardByGroup(group.Id).size(), 9u) << group.Id;
    EXPECT_FALSE(group.RewardId.empty()) << group.Id;
  }
  for (auto& row : tables.DropList()) weights += row.Weight;
  EXPECT_EQ(weights, 100);
  EXPECT_EQ(CardType(tables.DropList()[0].CardType), CardType::Gold);
}

}  // namespace
