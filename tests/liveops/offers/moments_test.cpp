// Packs that are offered at special moments of each player.
#include "core/game.h"
#include "core/services/island_packs_service.h"
#include "core/services/mini_games_service.h"
#include "liveops/framework/activity_model.h"
#include "liveops/offers/customised/customised.h"
#include "modes/match/difficulty/dynamic_model.h"
#include "net/api_manager.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/offers/buyer.h"
#include "tests/play/pops.h"

namespace {
struct CustomisedPacks : Buyer {
  CustomizedGiftPackController& packs = *CustomizedGiftPackController::Instance();
  using Kind = CustomizedGiftPackType;
};
struct PushedPacks : Buyer {
  StoragePushGiftPack& record = GetStorage<StorageGlobal>().pushGiftPack;
  static bool Pops() { return ::Pops("PushGift"); }
  void Close() {
    player.Play(1);
    player.Tap("Root/CloseButton");
    player.Play(1);
  }
};
struct IslandCoins : Buyer {
  IslandCoins() {
    ActivityModel::Instance().Take({FromCalendar("island_decoration"), FromCalendar("island_decoration_2")});
  }
};
struct NewLook : Buyer {
  StorageDecorationGiftPack& record = GetStorage<StorageGlobal>().decorationGiftPack;
};
struct Place : IFsmState {
  explicit Place(FsmStateType type) : type(type) {}
  FsmStateType Type() const override { return type; }
  engine::Task<bool> PreEnterAsync(std::shared_ptr<FsmParam>) override { co_return true; }
  FsmStateType type;
};
struct LobbyOffers : Buyer {
  struct : MiniGamesService {
    Service<MiniGamesService> service{this};
    CommonRes::AssetState AssetState() const override { return CommonRes::AssetState::Downloaded; }
    bool MayChoose() const override { return true; }
    bool Open(LobbyTurn, bool) override { return true; }
  } games;
};
}  // namespace

TEST_F(CustomisedPacks, AreOfferedOnceAtALevelMilestone) {
  GetStorage<StorageTMatch>().mainLevel = 43;
  PlayLevel();
  EXPECT_EQ(packs.OnOffer(), Kind::Max);
  PlayLevel();
  ASSERT_EQ(packs.OnOffer(), Kind::LevelReach) << "level 45 is next";
  EXPECT_TRUE(Pops("CustomizedGiftPack"));
  player.Play(1);
  player.Picture("customised");
  EXPECT_TRUE(player.Sees("You have reached level 45! This one is just for you."));
  const int64_t coins = Coins();
  player.Tap("FreeButton");
  EXPECT_EQ(Coins(), coins + 50);
  Collects();
  EXPECT_TRUE(packs.ClaimFree(Kind::LevelReach).empty());
  player.Tap("Paid/BuyButton");
  EXPECT_TRUE(player.Waits([&] { return packs.OnOffer() == Kind::Max; }));
  Collects();
  EXPECT_FALSE(player.Sees("Root/CloseButton"));
  EXPECT_FALSE(Pops("CustomizedGiftPack"));
  GetStorage<StorageTMatch>().mainLevel = 44;
  PlayLevel();
  EXPECT_EQ(packs.OnOffer(), Kind::Max) << "the offer pauses";

  UIViewSystem::Instance()->Open("CustomizedGiftPackPopup");  // however it was opened, it gives nothing
  player.Play(1);
  player.Tap("FreeButton");
  EXPECT_EQ(packs.OnOffer(), Kind::Max);
}

TEST_F(CustomisedPacks, ComeWithTheirGiftAfterAHardLevel) {
  DynamicModel::Instance()->IsReduceMoreDifficulty = true;
  PlayLevel();
  const auto show = FindLobbyFeature("CustomizedGiftPack").prize;
  engine::Platform::Get().reach = engine::Reach::None;
  EXPECT_FALSE(show({})) << "nobody could pay, and it opens only once";
  engine::Platform::Get().reach = engine::Reach::Local;
  EXPECT_TRUE(show({})) << "the lobby makes no offers after such a level";
}

TEST_F(CustomisedPacks, OnePaymentEndsOneOffer) {
  GetStorage<StorageTMatch>().mainLevel = 44;
  DynamicModel::Instance()->IsReduceMoreDifficulty = true;
  PlayLevel();
  EXPECT_TRUE(packs.IsActive(Kind::LevelReach));
  EXPECT_TRUE(packs.IsActive(Kind::LevelPass));
  packs.Record(Kind::LevelPass)->shopId = 1704;  // sold when the offer began; today's tables have other rows
  const Pack other = packs.PackOf(Kind::LevelPass);
  Buys(other);
  EXPECT_TRUE(packs.Record(Kind::LevelPass)->purchased);
  EXPECT_FALSE(packs.Record(Kind::LevelReach)->purchased);
}

TEST_F(PushedPacks, CostALittleMoreThanTheLastPurchase) {
  EXPECT_FALSE(Pops()) << "the player has never paid";
  Buys({2});  // 4.99
  EXPECT_TRUE(Pops());
  EXPECT_EQ(record.shopId, 2104) << "the pack costs a little more than the last purchase";
  player.Play(1);
  player.Picture("pushed");
  Close();
  EXPECT_FALSE(Pops());
  record.endTime = 1;
  record.lastPopTime = 1;
  EXPECT_FALSE(Pops()) << "the next pack comes only after lost levels";
  record.levelFailTimes = 3;
  EXPECT_TRUE(Pops());
  EXPECT_EQ(record.shopId, 2104) << "the same pack comes again, as it wasn't bought";
  Close();
  Buys({2104});
  EXPECT_TRUE(record.isPurchased);
}

TEST_F(IslandCoins, AreSoldOnlyAFewTimesADay) {
  auto& packs = IslandPacks::Get();
  EXPECT_TRUE(packs.Open(1));
  player.Play(1);
  player.Picture("island_pack");
  player.Tap("BuyButton");
  Collects();
  player.Tap("BuyButton");  // one is left
  Collects();
  EXPECT_FALSE(player.Sees("BuyButton"));
  EXPECT_TRUE(packs.IsSoldOut(1));
  EXPECT_TRUE(packs.IsSoldOut(2)) << "both islands share the daily limit";
  EXPECT_FALSE(packs.Open(2));
}

TEST_F(IslandCoins, AreAlsoSoldBetweenTheEvents) {
  ActivityModel::Instance().Take({});
  EXPECT_TRUE(IslandPacks::Get().Open(1)) << "the island can still be built";
  player.Play(1.5);
  EXPECT_TRUE(player.Sees("BuyButton"));
}

TEST_F(IslandCoins, LatePaymentRemovesThePackFromTheOpenWindow) {
  EXPECT_TRUE(IslandPacks::Get().Open(1));
  player.Play(1);
  Buys({4801});
  EXPECT_FALSE(player.Sees("BuyButton"));
}

TEST_F(NewLook, IsBoughtWithItsPack) {
  APIManager::Instance().SaveServerTime(ServerTime::Get().NowMs());
  EntryHost lobby{"ButtonDecorationGiftPack"};
  player.Play(1.1);
  EXPECT_EQ(record.decorationId, 1);
  player.Tap("ButtonDecorationGiftPack");
  player.Play(1);
  player.Picture("decoration_pack");
  const int64_t coins = Coins();
  player.Tap("Root/BuyButton");
  EXPECT_TRUE(player.Waits([&] { return player.Sees("Look"); })) << "the look is among the gifts";
  player.Play(1);
  player.Picture("decoration_bought");
  Collects();
  EXPECT_EQ(Coins(), coins + 2500) << "the coins are granted once";
  player.Play(1.1);
  EXPECT_FALSE(player.Sees("ButtonDecorationGiftPack")) << "the offer pauses";
  record.nextTurnStartTime = 0;
  player.Play(1.1);
  EXPECT_TRUE(player.Sees("ButtonDecorationGiftPack"));
  EXPECT_EQ(record.decorationId, 2) << "the first look is already owned";

  record.endTime = ServerTime::Get().NowMs() - 1000;  // the run ends during the payment
  Buys({.shopId = 1601, .run = "2"});
  EXPECT_NEAR(double(record.nextTurnStartTime), double(ServerTime::Get().NowMs() + 5 * kDay), 60'000)
      << "the usual gap";
}

// These offers had noted their times before a server told the real one.
TEST_F(LobbyOffers, RecoverFromAClockThatRanAhead) {
  const uint64_t today = ServerTime::Get().NowMs();
  GetStorage<StorageCommon>().installedAt = today - 3 * kDay;
  GetStorage<StorageGlobal>().guide.guideFinished.Set("GUIDE_1501", "GUIDE_1501");
  GetStorage<StorageScrew>().mainLevel = 12;
  std::vector<ListedEvent> events;
  for (auto* name : {"endless_gift_pack", "golden_pass_1", "recharge_rebate"}) {
    events.push_back(FromCalendar(name));
    events.back().end = events.back().rewardEnd = today + 10 * kDay;
  }
  ActivityModel::Instance().Take(events);
  Buys({603});
  PlayLevel();
  for (auto place : {FsmStateType::TripleMatch, FsmStateType::Decoration}) {
    Main::Game()->Fsm().RigsterState(place, engine::New<Place>(place));
    Main::Game()->Fsm().ChangeState(place);
    player.Play(1);
  }
  for (uint64_t day : {4, 1}) {
    APIManager::Instance().SaveServerTime(today + day * kDay);
    for (auto* offer : {"EndlessGiftPack", "GoldenPass", "RechargeRebate", "RemoveAds", "MiniGames", "LikeUs",
                        "ScrewFirstPurchase", "Invite"}) {
      EXPECT_TRUE(Pops(offer)) << offer << " on day " << day;
      UIViewSystem::Instance()->CloseAll({UIViewLayer::Lobby});
      player.Play(0.5);
    }
  }
}
