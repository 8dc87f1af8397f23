#include "liveops/offers/avatar_gift.h"

#include <gtest/gtest.h>

#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/services/server_time_service.h"
#include "engine/platform/platform.h"
#include "items/avatar_model.h"
#include "items/rewards.h"
#include "net/api_manager.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"
#include "tests/play/pops.h"

using namespace engine;

namespace {

constexpr uint64_t kSecond = 1000;
void SetMainLevel(int32_t level) { GetStorage<StorageTMatch>().mainLevel = level; }

struct Buyer {
  Player player{{.save = [] {
    SetMainLevel(28);
    GetStorage<StorageGlobal>().shop.purchasedTimes.Set(1, 1);
  }}};
  AvatarGiftModel& gift = *AvatarGiftModel::Instance();
  StorageAvatarGift& record = GetStorage<StorageGlobal>().avatarGift;
  Buyer() {
    APIManager::Instance().SaveServerTime(uint64_t(Platform::Get().NowMs()));
    AvatarModel::Instance()->CheckState();
  }
  void Sell(SaleRoad road, std::vector<ItemData> goods) {
    IAPSuccessEvent sale;
    sale.shop = GameConfigManager::Instance()->GetShopCfgById(gift.GetCurRewardData()->ShopId).get();
    sale.goods = std::move(goods);
    CommonUtils::AddRewards(sale.goods, {});
    sale.road = road;
    EventDispatcher::Instance().DispatchEventImmediately(std::move(sale));
  }
};

TEST(AvatarGift, IsOfferedInRoundsToPayingPlayers) {
  Buyer buyer;
  auto& [player, gift, record] = buyer;
  SetMainLevel(27);
  EXPECT_FALSE(gift.CanShow());
  SetMainLevel(28);
  record.curRoundId = 0;
  ASSERT_TRUE(Pops("AvatarGift"));
  player.Play(1);
  player.Picture("AvatarGift");
  EXPECT_TRUE(player.Sees("Portrait Pack"));
  EXPECT_FALSE(player.Find("BuyButton/Tag")) << "the pack has no discount";
  player.Tap("CloseButton");
  player.Play(1);
  EXPECT_FALSE(Pops("AvatarGift")) << "each pack pops up only once";
  const int32_t first = gift.GetCurRewardData()->Id;
  record.curRewardEndTime = 0;
  EXPECT_NE(gift.GetCurRewardData()->Id, first) << "the time of the first pack is over";
  EXPECT_TRUE(Pops("AvatarGift"));

  player.Play(1.1);
  EXPECT_TRUE(player.Sees("Portrait Pack"));
  record.curRoundEndTime = ServerTime::Get().NowMs();
  player.Play(2);
  EXPECT_FALSE(player.Sees("Portrait Pack")) << "the window closes when the round ends";
  EXPECT_FALSE(gift.CanShow()) << "the offer pauses after a round";
  record.curRoundEndTime = ServerTime::Get().NowMs() - 259'200 * kSecond;
  EXPECT_TRUE(gift.CanShow());
  EXPECT_EQ(record.curRoundId, 2);
}

TEST(AvatarGift, DeliversThePackThatWasPaid) {
  Buyer buyer;
  auto& [player, gift, record] = buyer;
  ASSERT_TRUE(gift.CanShow());
  auto first = gift.GetCurRewardData();
  gift.SaveTempDatas(*first);
  const auto goods = AvatarGiftModel::GetItemDatas(*first);
  record.curRewardEndTime = 0;
  ASSERT_NE(gift.GetCurRewardData()->Id, first->Id);
  buyer.Sell(SaleRoad::Late, goods);
  EXPECT_TRUE(AvatarModel::Instance()->IsUnlocked(first->AvatarIds[0]));
  EXPECT_TRUE(record.purchased) << "the payment belongs to the same round";
  EXPECT_FALSE(gift.CanShow());

  // If the goods of a payment were lost, it brings the first pack that is still missing, also in a later round.
  record.curRoundEndTime = 0;
  ASSERT_TRUE(gift.CanShow());
  auto next = gift.GetCurRewardData();
  buyer.Sell(SaleRoad::Late, {});
  EXPECT_TRUE(AvatarModel::Instance()->IsUnlocked(next->AvatarIds[0]));
  EXPECT_TRUE(gift.CanShow());
  while (gift.GetCurRewardData()) buyer.Sell(SaleRoad::Late, {});
  EXPECT_FALSE(gift.CanShow()) << "the player owns all portraits";
}

TEST(AvatarGift, OffersEachPortraitThatThePlayerLacks) {
  Buyer buyer;
  auto& gift = buyer.gift;
  const auto offered = [&] { return gift.GetCurRewardData()->AvatarIds; };
  const auto first = offered();
  ASSERT_EQ(first.size(), 2u);
  AvatarModel::Instance()->UnLock(first[1]);
  EXPECT_EQ(offered(), first) << "owning the frame alone doesn't change the offer";
  AvatarModel::Instance()->UnLock(first[0]);
  EXPECT_NE(offered(), first);
}

}  // namespace
