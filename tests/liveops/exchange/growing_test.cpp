#include <gtest/gtest.h>

#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "economy/shop/shop_popups.h"
#include "engine/ui/label.h"
#include "items/rewards.h"
#include "liveops/exchange/growing/growing.h"
#include "liveops/framework/activity_model.h"
#include "net/protocol/leaderboard_api.pb.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "tests/play/pops.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct Exchanges : testing::Test {
  std::string board;  // on which the player stands
  Player player{
      {.save = [] { GetStorage<StorageTMatch>().mainLevel = 80; },
       .answers = {
           Answers<wire::CUpdateMultipleLeaderboards, wire::SUpdateMultipleLeaderboards>([this](auto& ask, auto&) {
             board = ask.data_list(0).leaderboard_type();
             return 0;
           }),
           Answers<wire::CListMultipleLeaderboards, wire::SListMultipleLeaderboards>([](auto& ask, auto& answer) {
             auto& list = (*answer.mutable_leaderboards())[ask.query_list(0).leaderboard_type()];
             list.mutable_me()->set_rank(4);
             return 0;
           })}}};
  void Start(const char* name) { ActivityModel::Instance().Take({FromCalendar(name)}); }
  void End(const char* name) {  // it has ended a second ago
    auto run = FromCalendar(name);
    for (uint64_t* time : {&run.start, &run.end}) *time -= run.end - ServerTime::Get().NowMs() + 1000;
    ActivityModel::Instance().Take({run});
  }
  void Win(int32_t piece, int32_t count) { PlayLevel({{piece, count}}); }
};
struct Twin {
  const char *file, *button, *picture;
  int32_t item, piece;
  int place;
};
struct EachExchange : Exchanges, testing::WithParamInterface<Twin> {};

}  // namespace

TEST_P(EachExchange, ItemsFromLevelsPayForEachStage) {
  const Twin twin = GetParam();
  ExchangeEvent& event = EventOf(kExchanges[size_t(twin.place)]);
  Start(twin.file);
  ASSERT_TRUE(event.IsOpen());
  Win(twin.piece, 9);
  CommonUtils::AddRewards(std::vector<ItemData>{{twin.item, 4}}, {});
  EXPECT_EQ(event.Held(), 13);
  EntryHost lobby{twin.button, std::string(twin.button) + "Gift"};
  player.Play(1.1);
  player.Tap(twin.button);
  player.Play(1.5);
  player.Picture(std::string(twin.picture) + "_first");
  const int64_t coins = Currency::Get().Amount(201);
  player.Tap("MainButton");
  player.Tap("MainButton");
  EXPECT_EQ(Currency::Get().Amount(201), coins + 50) << "a double tap pays once, and immediately";
  EXPECT_EQ(event.Held(), 1);
  EXPECT_EQ(event.Stage(), 2);
  player.Play(6);
  player.Picture(std::string(twin.picture) + "_gift");
  player.Tap("ClaimButton");
  player.Play(3);
  player.Tap("ContinueButton");
  player.Play(2);
  player.Tap("MainButton");
  player.Play(1);
  player.Picture(std::string(twin.picture) + "_more");
  player.Tap("Root/CloseButton");
  player.Play(1);

  CommonUtils::AddRewards(std::vector<ItemData>{{twin.item, 700}}, {});
  while (event.Stage() < 6) ASSERT_FALSE(event.Exchange().empty());
  player.Tap("Root/CloseButton");
  player.Play(1);
  player.Tap(twin.button);
  player.Play(1);
  player.Tap("MainButton");
  EXPECT_TRUE(event.LadderDone());
  EXPECT_EQ(event.Spent(), 450);
  EXPECT_EQ(event.Price(), 60);
  EXPECT_TRUE(player.Waits([&] { return player.Sees("Firework/Top"); }, 8));
  player.Play(0.2);
  player.Picture(std::string(twin.picture) + "_firework");
  player.Play(4);
  player.Tap("ClaimButton");
  player.Play(3);
  player.Tap("ContinueButton");
  player.Play(2);
  EXPECT_FALSE(event.Exchange().empty()) << "exchanges go on after the last stage";
  EXPECT_EQ(event.Stage(), 7);
  player.Picture(std::string(twin.picture) + "_last");
}
INSTANTIATE_TEST_SUITE_P(All, EachExchange,
                         testing::Values(Twin{"happy_christmas_eve", "ButtonHappyChristmasEve", "bells", 57, 714, 0},
                                         Twin{"cattery", "ButtonCattery", "cattery", 55, 715, 1},
                                         Twin{"casd", "ButtonCASD", "casd", 56, 716, 2}),
                         [](auto& info) { return std::string(info.param.picture); });

TEST_F(Exchanges, AFailedExchangeOrPurchaseCostsNothing) {
  Start("cattery");
  auto& event = *CatteryActivityController::Instance();
  CommonUtils::AddRewards(std::vector<ItemData>{{55, 11}}, {});
  EXPECT_TRUE(event.Exchange().empty());
  EXPECT_EQ(event.Held(), 11);
  const int64_t coins = Currency::Get().Amount(201);
  EXPECT_FALSE(event.Buy());
  EXPECT_EQ(event.Held(), 11);
  Currency::Get().Add(201, 300, {});
  EXPECT_TRUE(event.Buy());
  EXPECT_EQ(event.Held(), 23);
  EXPECT_EQ(Currency::Get().Amount(201), coins);
  EXPECT_EQ(event.ExtraOf(1002).cnt, 40);
  EXPECT_EQ(event.ExtraOf(1).cnt, 10);
  EXPECT_EQ(event.ExtraOf(77).cnt, 0);
}

// The player comes back after the end, when the lobby has been created anew.
TEST_F(Exchanges, StayOpenAfterTheEndForRemainingItems) {
  Start("cattery");
  CommonUtils::AddRewards(std::vector<ItemData>{{55, 12}}, {});
  End("cattery");
  EntryHost lobby{"ButtonCattery"};
  player.Play(1.1);
  player.Tap("ButtonCattery");
  player.Play(1.5);
  player.Tap("MainButton");
  EXPECT_EQ(CatteryActivityController::Instance()->Held(), 0);
  player.Play(6);
  player.LeaveWindows();
}

// After the end, the last exchange still brings its gift. Then there is nothing left to do in the event.
TEST_F(Exchanges, CloseAfterTheEndWithNothingLeftToExchange) {
  Start("cattery");
  ExchangeEvent& event = EventOf(kExchanges[1]);
  CommonUtils::AddRewards(std::vector<ItemData>{{55, event.Price()}}, {});
  End("cattery");
  ASSERT_TRUE(event.InReward());
  event.ClaimRank(1);
  ASSERT_TRUE(Pops("Cattery"));
  player.Play(1.5);
  player.Tap("MainButton");
  player.Play(6);
  EXPECT_TRUE(player.Sees("ClaimButton")) << "the box can be claimed";
  EXPECT_TRUE(player.Sees("MainButton")) << "the event's window stays open behind the box";
  player.Tap("ClaimButton");
  player.Play(3);
  player.Tap("ContinueButton");
  player.Play(1.5);
  player.Picture("exchange_over");
  EXPECT_TRUE(player.Sees("The event is over."));
  player.Play(1);
  EXPECT_FALSE(player.Sees("MainButton"));
}

// Otherwise other news could take the turn, and the prize can be claimed for only a day.
TEST_F(Exchanges, ClosingTheWindowLeadsToTheRankingPrize) {
  Start("cattery");
  ExchangeEvent& event = EventOf(kExchanges[1]);
  CommonUtils::AddRewards(std::vector<ItemData>{{55, event.Price()}}, {});
  End("cattery");
  ASSERT_TRUE(Pops("Cattery", LobbyTurn([] {})));
  player.Play(1.5);
  player.Tap("Root/CloseButton");
  player.Play(1.5);
  const auto open = UIViewSystem::Instance()->OpenViews();
  ASSERT_EQ(open.size(), 1u);
  EXPECT_EQ(open[0]->Kind().name, "CatteryRankView");
}

// The total depends only on the time, and grows in steps of ten.
TEST_F(Exchanges, TheSharedGiftFillsOverTime) {
  auto run = FromCalendar("happy_christmas_eve");
  const uint64_t now = ServerTime::Get().NowMs();
  run.start = now - 3 * 3600'000;
  ActivityModel::Instance().Take({run});
  auto& event = *HCEActivityController::Instance();
  EXPECT_EQ(event.Total(), 7000) << "half of what the first six hours bring";
  EXPECT_FALSE(event.HasGift());
  EXPECT_TRUE(event.ClaimGift().empty());
  run.start = now - 24 * 3600'000;
  ActivityModel::Instance().Take({run});
  EXPECT_EQ(event.Total(), 170000);
  EXPECT_FALSE(event.ClaimGift().empty());
  EXPECT_FALSE(event.ClaimGift().empty());
  EXPECT_TRUE(event.ClaimGift().empty()) << "the third gift needs a higher total";

  run.start = now - 96 * 3600'000;
  run.end = now + 5000;
  ActivityModel::Instance().Take({run});
  UIViewSystem::Instance()->Open("HCEGiftView");
  player.Play(0.5);
  player.Tap("Root/RewardBox");
  ASSERT_TRUE(event.HasGift());
  player.Play(4);
  EXPECT_TRUE(event.IsOpen());
  EXPECT_FALSE(event.HasGift()) << "gifts that are ready are granted just before the end";
}

// The last row of the ranks is for taking part, so everybody who has found a key must be on the board when the event
// ends.
TEST_F(Exchanges, PutEveryPlayerWithAnItemOnTheRanking) {
  Start("casd");
  player.Play(2);
  EXPECT_EQ(board, "");
  Win(716, 3);
  EXPECT_TRUE(player.Waits([&] { return board == "casd"; }));
}

// Items that events add to a purchase are shown on a tag in its row. It mustn't cover anything, even if two events run.
TEST_F(Exchanges, TheirTagsDoNotCoverTheShopsAmounts) {
  ActivityModel::Instance().Take({FromCalendar("cattery"), FromCalendar("casd")});
  auto shop = UIViewSystem::Instance()->Open<ShopWholePopup>();
  ASSERT_TRUE(shop);
  player.Play(1);
  player.Picture("shop_tags_packs");
  int tags = 0;
  auto look = [&](auto& self, Ref<Node> node) -> void {
    for (Ref<Node> child : node->Children()) self(self, child);
    if (node->Name() != "Tags" || !node->Active()) return;
    const std::string price = node->Parent()->Find<Label>("BuyButton/Text")->Text();
    if (price.size() > 5) EXPECT_EQ(node->ChildCount(), 2u) << "a tag is missing for " << price;
    for (Ref<Node> tag : node->Children()) {
      ++tags;
      std::vector<Ref<Node>> amounts{node->Parent()->Find("TipsText"), node->Parent()->Find("CoinGroup/NumberText")};
      if (auto items = node->Parent()->Find("Items"))
        for (Ref<Node> item : items->Children()) amounts.push_back(item);
      for (auto& amount : amounts) {
        if (!amount || !amount->Active()) continue;
        Vec3 a[4], b[4];
        tag->Rectangle()->WorldCorners(a);
        amount->Rectangle()->WorldCorners(b);
        EXPECT_FALSE(a[0].x < b[2].x && b[0].x < a[2].x && a[0].y < b[2].y && b[0].y < a[2].y) << amount->Name();
      }
    }
  };
  look(look, shop->SceneObject());
  EXPECT_GT(tags, 3);
  player.Drag("Viewport", {0, 600});
  player.Play(1);
  player.Picture("shop_tags_coins");
}

TEST_F(Exchanges, ShowAllPrizesOfARank) {
  auto run = FromCalendar("casd");
  const std::string few = R"("RewardId":[1,10,14,11],"RewardCnt":[1500,2,3,3])";
  run.tables.replace(run.tables.find(few), few.size(),
                     R"("RewardId":[1,10,14,11,12,13,15,17],"RewardCnt":[1500,2,3,3,3,3,3,3])");
  ActivityModel::Instance().Take({run});
  UIViewSystem::Instance()->Open("CASDRankRewardInfoView");
  player.Play(1);
  player.Picture("castle_prizes");
  for (auto& line : player.Find("ChartsRewardPopup(Clone)/Root/Rows/Viewport/Content")->Children())
    for (auto& thing : line->Find("Items")->Children())
      if (thing->Active())
        EXPECT_LT(std::abs(thing->WorldPosition().x - line->WorldPosition().x), line->Rectangle()->Size().x / 2);
}

TEST_F(Exchanges, SellMoreItemsWhileTheLastOnesStillFly) {
  Start("cattery");
  auto& event = *CatteryActivityController::Instance();
  Currency::Get().Add(201, 600, {});
  ASSERT_TRUE(UIViewSystem::Instance()->Open("CatteryBuyCollectView"));
  player.Play(2.1);
  for (int32_t held : {12, 24}) {
    player.Tap("BuyButton/Price");
    player.Play(0.2);
    player.Tap("BuyButton/Price");  // a double tap buys once, and doesn't lead to the shop if that took the last coins
    EXPECT_EQ(event.Held(), held);
    player.Play(0.4);
  }
  player.Picture("cattery_buys");
  EXPECT_TRUE(player.Waits([&] { return player.Text("Held/Text") == "24"; }, 4));
}
