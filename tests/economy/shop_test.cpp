#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "config/game_config_manager.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/services/server_time_service.h"
#include "economy/purchase/iap_controller.h"
#include "economy/shop/price.h"
#include "economy/shop/shop_popups.h"
#include "engine/platform/platform.h"
#include "engine/scene/template.h"
#include "items/rewards.h"
#include "items/underway.h"
#include "sdk/sdk.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "tests/economy/game_of_purchases.h"
#include "tests/economy/late_store.h"
#include "ui/view_system.h"

using namespace engine;

namespace {
struct ShopTest : testing::Test {
  PaymentServer server;
  GameOfPurchases game{server};
  Player& player = game.player;
  void SetUp() override { SDK::GetInstance().words["store"] = "sell"; }
  void TearDown() override { SDK::GetInstance().words.clear(); }
};
}  // namespace

TEST_F(ShopTest, ReplacesABoughtOfferWithTheNextOne) {
  EXPECT_TRUE(UIViewSystem::Instance()->Open<ShopWholePopup>());
  player.Play(1);
  player.Picture("shop");
  EXPECT_TRUE(player.Sees("Starter Box"));
  EXPECT_TRUE(player.Sees("-60%"));
  EXPECT_FALSE(player.Sees("Toy Pouch"));  // only offered after that one
  EXPECT_TRUE(player.Tap("UIShopPropItem1(Clone)/BuyButton"));
  player.Play(0.7);
  player.Picture("shop_bought");
  player.Play(2);
  EXPECT_EQ(game.Amount(201), 2000);
  EXPECT_FALSE(player.Sees("Starter Box"));
  EXPECT_TRUE(player.Sees("Toy Pouch"));

  player.Drag("Viewport", {0, 500});
  player.Play(1);
  EXPECT_TRUE(player.Tap("Root2/BuyButton"));
  player.Play(1);
  EXPECT_TRUE(player.Sees("Thank you! No more videos between these levels, for good."));
  EXPECT_TRUE(GetStorage<StorageGlobal>().removeAd.removeAd);
  EXPECT_FALSE(player.Sees("No More Ads"));
  EXPECT_EQ(game.Amount(201), 5000);
  EXPECT_EQ(ShownAmount(ResourceId::Coin), 2000) << "the counter waits for the coins that will fly";
  EXPECT_TRUE(player.Tap("OKButton"));
  player.Play(0.1);
  EXPECT_EQ(ShownAmount(ResourceId::Coin), 2000);
  player.Play(2);
  EXPECT_EQ(ShownAmount(ResourceId::Coin), 5000);
  player.Drag("Viewport", {0, 600});
  player.Play(1);
  player.Picture("shop_coins");
}

TEST_F(ShopTest, ShowsTheItemsThatComeWithAdRemovals) {
  for (const char* shop : {"ShopWholePopup", "ScrewShopMainPopup"}) {
    EXPECT_TRUE(UIViewSystem::Instance()->Open(shop));
    player.Play(1);
    player.Picture(shop);
    const auto plain = player.Find("Root1/Items"), pack = player.Find("Root2/Items");
    EXPECT_FALSE(plain && plain->ActiveSelf());
    ASSERT_TRUE(pack && pack->ActiveSelf());
    EXPECT_EQ(pack->ChildCount(), 3u) << "the pack must show three items besides its coins";
    EXPECT_EQ(player.Find("Root1")->Rectangle()->Size().y, player.Find("Root2")->Rectangle()->Size().y);
    UIViewSystem::Instance()->CloseAll({});
    player.Play(1);
  }
}

TEST_F(ShopTest, RestoresTheAdRemovalOfBothGames) {
  for (int32_t row : {100, 1'000'100}) {
    IAPController::Instance()->Purchase({.shopId = row});
    player.Play(2);
    player.LeaveWindows();
  }
  auto& removed = GetStorage<StorageGlobal>().removeAd.removeAd;
  auto& removedInScrews = GetStorage<StorageScrew>().removeAd.removeAd;
  EXPECT_TRUE(removed && removedInScrews);
  removed = removedInScrews = false;  // as on a new phone
  UIViewSystem::Instance()->Open("UISettingPopup");
  player.Play(1);
  server.down = 2;
  player.Tap("RestoreBuyButton");
  player.Play(2);
  EXPECT_TRUE(player.Sees("The store cannot be reached. Please try again later."));
  player.Tap("Continue");
  player.Play(1);
  player.Tap("RestoreBuyButton");
  player.Play(2);
  EXPECT_TRUE(player.Sees("Your purchase is restored."));
  EXPECT_TRUE(removed && removedInScrews);
}

TEST_F(ShopTest, SellsOnlyItemsThatCanBeGranted) {
  auto game = GameConfigManager::Instance();
  std::set<int32_t> lost;
  for (auto& row : game->ShopList())
    for (int32_t id : row.ItemId)
      if (auto item = game->GetItem(id); !item || !IsReceived(*item)) lost.insert(id);
  EXPECT_THAT(lost, testing::IsEmpty());
}

TEST_F(ShopTest, GrantsCoinsForAVideo) {
  game.level = 8;
  player.Play(1);
  UIViewSystem::Instance()->Open<ShopWholePopup>();
  player.Play(1);
  player.Drag("Viewport", {0, 700});
  player.Play(1);
  player.Picture("shop_video");
  EXPECT_TRUE(player.Tap("Free"));
  player.Play(6);
  EXPECT_TRUE(player.Tap("Close"));
  player.Play(1);
  EXPECT_EQ(game.Amount(201), 50);
  EXPECT_EQ(game.Bought(), 0);
  EXPECT_EQ(player.Text("Left"), "7");
  GetStorage<StorageGlobal>().ad.rewardWatchLastTimeStamp.Clear();  // the next video may follow at once
  EXPECT_TRUE(player.Tap("Free"));
  player.Play(1);
  EXPECT_TRUE(player.Tap("Close"));
  player.Play(1);
  EXPECT_EQ(game.Amount(201), 50);
  EXPECT_EQ(player.Text("Left"), "6") << "a video that was closed early counts, too";
}

TEST_F(ShopTest, OffersLessAfterRepeatedVisitsWithoutAPurchase) {
  auto& record = GetStorage<StorageGlobal>().shop;
  auto shows = [&](int32_t coins) {
    IAPController::Instance()->OpenPartPopup(coins, ShopPartSource::buyitem);
    player.Play(1);
    player.Picture("shop_small" + std::to_string(coins));
    bool basket = player.Sees("Toy Basket");
    EXPECT_TRUE(player.Tap("CloseButton"));
    player.Play(1);
    return basket;
  };
  EXPECT_FALSE(shows(100));
  EXPECT_EQ(record.partNotBuyTimes, 0);
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(shows(101));
  EXPECT_EQ(record.partNotBuyTimes, 3);
  EXPECT_FALSE(shows(101));
}

TEST_F(ShopTest, OffersMoreExpensivePacksAfterAPurchase) {
  auto& model = *IAPController::Instance()->model;
  auto ids = [&](int32_t coins) {
    std::vector<int32_t> shown;
    for (auto& row : model.GetShowShopCfgs(coins)) shown.push_back(row->Id);
    return shown;
  };
  auto before = ids(101);
  EXPECT_EQ(before.size(), 6u);
  EXPECT_EQ(before[1], IAPModel::ICEBREAK_SHOPID);
  EXPECT_EQ(ids(100)[2], 1);
  auto& record = GetStorage<StorageGlobal>().shopIapRecord;
  uint64_t now = ServerTime::Get().NowMs();
  record.Set(now - 7 * 86400000 + 1000, 5);
  auto after = ids(101);
  EXPECT_EQ(after[3], 5);  // what the player buys most
  EXPECT_EQ(after[4], 6);  // one step above the most expensive purchase
  EXPECT_EQ(after[5], 6);  // there is none beyond it
  player.Play(1);          // now the purchase is a week old, and forgotten
  EXPECT_EQ(ids(101), before);
}

// The store opens while the player looks at the prices.
TEST_F(ShopTest, UpdatesPricesOnceTheStoreIsOpen) {
  const auto store = LateStore::Take();
  auto screen = player.Open("Prefabs/UI/Common/Button");
  const auto text = screen->Find<Label>("Text");
  ShowPrice(text, 1);
  EXPECT_EQ(text->Text(), "$1.99");
  ShowPrice(text, 1101);  // costs the same in dollars
  EXPECT_EQ(text->Text(), "$1.99");
  auto sold = Copy(screen)->Find<Label>("Text");
  ShowPrice(sold, 1);
  sold->SetText("Sold out");
  store->opens.Set(false);
  Platform::Get().reach = Reach::None;
  player.Play(0.1);
  store->opens = {};
  store->opens.Set(true);
  player.Play(6);
  EXPECT_EQ(text->Text(), "$1.99") << "without a network, the store isn't tried again";
  Platform::Get().reach = Reach::Local;
  player.Play(0.1);
  EXPECT_EQ(text->Text(), IAPController::Instance()->GetPrice(1101));
  EXPECT_THAT(text->Text(), testing::EndsWith("EUR"));
  EXPECT_THAT(IAPController::Instance()->GetLocalizedPriceString(2), testing::EndsWith(" EUR"))
      << "sums must use the store's currency, too";
  EXPECT_EQ(sold->Text(), "Sold out");
}
