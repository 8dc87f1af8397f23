#include <gtest/gtest.h>

#include "config/game_config_manager.h"
#include "core/device/sdk_events.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/services/currency_service.h"
#include "decoration/manager.h"
#include "economy/energy_model.h"
#include "engine/platform/platform.h"
#include "items/avatar_model.h"
#include "liveops/framework/activity_model.h"
#include "liveops/passes/season_pass/common_controller.h"
#include "liveops/passes/season_pass/pass_view.h"
#include "lobby/guide/guide_sub_system.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/liveops/offers/buyer.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "tests/scripted_platform.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct SeasonPassTest : testing::Test {
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 20; }}};
  GoldenPassActivityModel& pass = PassOf(kPassCopies[6]);

  void Start(int number) { ActivityModel::Instance().Take({FromCalendar("golden_pass_" + std::to_string(number))}); }
  void Win(int32_t difficulty, int times = 1) {
    for (int i = 0; i < times; ++i) {
      SeasonPass::Get().SetEnterDifficult(difficulty);
      PlayLevel();
    }
  }
  void Pay(int32_t shopId) {
    IAPSuccessEvent sale;
    sale.shop = GameConfigManager::Instance()->GetShopCfgById(shopId).get();
    sale.road = SaleRoad::Late;
    EventDispatcher::Instance().DispatchEventImmediately(std::move(sale));
  }
};

}  // namespace

TEST(PassLadderTest, ConvertsPointsIntoLevels) {
  std::vector<GoldenPassRewards> rows(3);
  PassLadder ladder{.step = 50};
  for (int32_t i = 0; i < 3; ++i) {
    rows[size_t(i)] = {.Level = i, .Point = 100 * i, .FreeRewardID = {1}, .FreeRewardCnt = {1}};
    ladder.rows.push_back(&rows[size_t(i)]);
  }
  ASSERT_TRUE(ladder.IsValid());
  struct {
    int32_t points, at, reported, next;
    float part;
  } cases[] = {{0, 0, 0, 1, 0},   {50, 0, 0, 1, 0.5f}, {100, 1, 0, 2, 0},   {150, 1, 1, 2, 0.5f},
               {200, 2, 2, 3, 0}, {250, 3, 2, 3, 0},   {320, 4, 3, 3, 0.4f}};
  for (auto& c : cases) {
    EXPECT_EQ(ladder.LevelAt(c.points), c.at) << c.points;
    EXPECT_EQ(ladder.Reported(c.points), c.reported) << c.points;
    EXPECT_EQ(ladder.Next(c.points), c.next) << c.points;
    EXPECT_FLOAT_EQ(ladder.Part(c.points), c.part) << c.points;
  }
  rows[2].Point = 100;
  EXPECT_FALSE(ladder.IsValid());
}

TEST_F(SeasonPassTest, IsOfferedBelowSpareLives) {
  Start(7);
  UIViewSystem::Instance()->Open("LivesBankPopup");
  player.Play(1.2);
  player.Picture("lives_bank_pass");
  auto list = player.Find("LivesScrollView"), offer = player.Find("GoldPassLivePack");
  ASSERT_TRUE(list && offer);
  Vec3 shelf[4], pack[4];
  RectOf(list).WorldCorners(shelf);
  RectOf(offer).WorldCorners(pack);
  EXPECT_GE(shelf[0].y, pack[1].y) << "the list of lives ends above the offer";
  EXPECT_TRUE(player.Tap("GoldPassLivePack/UIGuildGoldPassLive(Clone)/BuyButton"));
}

TEST_F(SeasonPassTest, AppearsInAShopThatIsAlreadyOpen) {
  EntryHost lobby{"ButtonGoldenPass7"};
  UIViewSystem::Instance()->Open("ShopWholePopup");
  player.Play(1.2);
  EXPECT_FALSE(player.Sees("UIShopGoldPass(Clone)"));
  Start(7);
  EXPECT_TRUE(player.Waits([&] { return player.Sees("UIShopGoldPass(Clone)"); }));
  player.Picture("shop_pass");
}

TEST_F(SeasonPassTest, WonLevelsBringGiftsByTouch) {
  Start(7);
  ASSERT_TRUE(pass.IsOpen());
  Win(1, 9);
  EXPECT_EQ(pass.Record()->collectPoint, 54);
  EntryHost lobby{"ButtonGoldenPass7"};
  player.Tap("ButtonGoldenPass7");
  ASSERT_TRUE(player.Waits([&] { return pass.Record()->lastShowPoint == 54; }));
  player.Play(1.5);
  player.Picture("pass_main");
  const int64_t coins = Currency::Get().Amount(201);
  const int32_t gift = pass.Ladder().rows[0]->FreeRewardCnt[0];
  player.Tap("Free");
  EXPECT_EQ(Currency::Get().Amount(201), coins + gift) << "the gift of level 0 is granted";
  player.Play(1);
  EXPECT_EQ(pass.StatusOf(*pass.Ladder().rows[0], false), GoldenPassRewardStatus::Received);
  player.Tap("Free");
  EXPECT_EQ(Currency::Get().Amount(201), coins + gift) << "the gift is granted only once";
  player.Tap("Root/Header/BuyButton");
  player.Play(1);
  player.Picture("pass_buy");
  UIViewSystem::Instance()->CloseAll({});
  Win(3, 4);
  OpenPassShop(pass.Copy(), 0);
  player.Play(1);
  player.Picture("pass_buy_reached");
  EXPECT_TRUE(player.Sees("Win levels to collect all these gifts. Yours right away: 2"));
}

struct PassBuyer : Buyer {};
TEST_F(PassBuyer, AnEarlyTapDoesNotBuyThePass) {
  Start("golden_pass_7");
  auto& pass = PassOf(kPassCopies[6]);
  OpenPassShop(pass.Copy(), 0);
  player.Play(0.7);
  player.Tap("Root/Buttons/BuyButton");  // the tap was meant for what was there a moment ago
  EXPECT_FALSE(IAPController::Instance()->IsPaying());
  player.Play(1);
  player.Tap("Root/Buttons/BuyButton");
  EXPECT_TRUE(player.Waits([&] { return pass.IsBought(); }));
}

TEST_F(SeasonPassTest, TellsWhatALockedGiftNeeds) {
  Start(7);
  for (bool reached : {false, true}) {
    if (reached) Win(3, 14);
    OpenPassMain(pass.Copy());
    player.Play(1);
    if (reached) {
      player.TapAt({20, 20});  // an impatient tap beside the window, which must not close it when the bar has stopped
      player.Play(6);
    }
    player.Tap("15m");
    player.Play(0.3);
    EXPECT_TRUE(player.Sees(reached ? "Unlock the gold track and it's yours!"
                                    : "Unlock the gold track and win levels to get this!"));
    player.Picture(reached ? "pass_locked_reached" : "pass_locked");
    UIViewSystem::Instance()->CloseAll({});
    player.Play(0.5);
  }
}

TEST_F(SeasonPassTest, ALockedGiftSaysThatTheEventIsOver) {
  auto season = FromCalendar("golden_pass_7");
  season.end = season.start + 1;
  ActivityModel::Instance().Take({season});
  ASSERT_TRUE(pass.InReward());
  OpenPassMain(pass.Copy());
  player.Play(1);
  player.Tap("15m");
  player.Play(0.3);
  EXPECT_TRUE(player.Sees("The event is over."));
  player.Picture("pass_over");
}

TEST_F(SeasonPassTest, ALessonLeadsToTheFirstGift) {
  auto before = FromCalendar("golden_pass_8");  // its button is still there
  before.end = before.start + 2;
  ActivityModel::Instance().Take({before, FromCalendar("golden_pass_7")});
  PassOf(kPassCopies[7]).Record()->firstGetActitityTime = std::to_string(before.start + 1);
  EntryHost lobby{"ButtonGoldenPass7", "ButtonGoldenPass8"};
  player.Play(0.1);
  ASSERT_TRUE(player.Sees("ButtonGoldenPass8"));
  ASSERT_TRUE(GuideSubSystem::Instance()->Trigger(GuideTrigger::GoldenPass, "1"));
  player.Play(1);
  player.Tap("ButtonGoldenPass7");
  auto at = [&](const char* step) {
    return player.Waits([&] { return GuideSubSystem::Instance()->GetCurGuideId() == step; });
  };
  ASSERT_TRUE(at("GUIDE_1502"));
  player.Play(1.5);
  player.Picture("pass_lesson_gift");
  player.Tap("Free");
  EXPECT_EQ(pass.StatusOf(*pass.Ladder().rows[0], false), GoldenPassRewardStatus::Received);
  EXPECT_TRUE(at(""));
}

TEST_F(SeasonPassTest, PopsUpOnlyAfterItsLessonOrFirstGift) {
  Start(7);
  EXPECT_FALSE(SeasonPass::Get().TryToOpenPopup({})) << "its lesson comes first";
  pass.Claim(*pass.Ladder().rows[0], false);
  EXPECT_TRUE(SeasonPass::Get().TryToOpenPopup({})) << "the player has already claimed the first gift";
}

TEST_F(SeasonPassTest, ALatePaymentUnlocksTheSeasonThatWasPaid) {
  Start(7);
  Win(3, 4);
  auto over = pass.Run();
  over.end = over.start + 1;
  over.rewardEnd = over.end + 48 * 3600'000;
  ActivityModel::Instance().Take({over, FromCalendar("golden_pass_8")});
  ASSERT_TRUE(pass.InReward());
  EXPECT_TRUE(SeasonPass::Get().IsShopShow()) << "the new season is on sale";
  EXPECT_EQ(SeasonPass::Get().GetBuyShopId(), 708);
  Pay(727);
  EXPECT_TRUE(pass.IsGolden());
  EXPECT_EQ(pass.Record()->collectPoint, 72 + 400);
  EXPECT_FALSE(PassOf(kPassCopies[7]).IsBought());
  EXPECT_EQ(EnergyModel::Instance()->MaxEnergy(), 8);
  EXPECT_EQ(EnergyModel::Instance()->EnergyNumber(), 8);
  player.Play(1);
  player.Picture("pass_bought");
}

TEST_F(SeasonPassTest, ALatePaymentKeepsTheNewSeasonsGoldenName) {
  auto over = FromCalendar("golden_pass_7");
  over.end = over.start + 1;
  over.rewardEnd -= 1000;
  ActivityModel::Instance().Take({over, FromCalendar("golden_pass_8")});
  Pay(728);
  const uint64_t ends = GetStorage<StorageGlobal>().avatarData.nameEffEndTime;
  Pay(727);
  EXPECT_TRUE(pass.IsGolden());
  EXPECT_EQ(GetStorage<StorageGlobal>().avatarData.nameEffEndTime, ends);
}

TEST_F(SeasonPassTest, OwnedLooksAreReplacedByCoins) {
  Start(5);
  auto& fifth = PassOf(kPassCopies[4]);
  auto has = [&](int32_t item) {
    const auto all = fifth.AllPaid();
    return std::ranges::find(all, item, &ItemData::id) != all.end();
  };
  EXPECT_TRUE(has(1225));
  const int32_t frame = fifth.Base().BuyRewardIds.at(0);
  EXPECT_FALSE(AvatarModel::Instance()->IsUnlocked(frame)) << "the player doesn't own the frame yet";
  for (int32_t look : {frame, 1225}) AvatarModel::Instance()->UnLock(look);
  EXPECT_FALSE(has(1225)) << "the player already owns this look";
  const int64_t coins = Currency::Get().Amount(201);
  fifth.BuySuccess(false);
  EXPECT_EQ(Currency::Get().Amount(201), coins + 500) << "the frame is owned, so it becomes coins";
  EXPECT_EQ(fifth.BoughtLooks().at(0).id, 1);

  Start(7);
  int32_t sum = 0;
  for (bool owned : {false, true}) {
    if (owned) DecoManager::Instance()->RewardAreaTheme(pass.Theme(), 1);
    OpenPassShop(pass.Copy(), 0);
    player.Play(1);
    EXPECT_EQ(player.Sees("A theme for your home"), !owned);
    const auto all = pass.AllPaid();
    sum = std::ranges::find(all, kCoinItem, &ItemData::id)->cnt - sum;
    UIViewSystem::Instance()->CloseAll({});
    player.Play(0.5);
  }
  EXPECT_EQ(sum, DecoManager::kThemeAsCoins.cnt);
}

TEST_F(SeasonPassTest, RestoresAFrameThatExpiredByAWrongClock) {
  constexpr int32_t kFrame = 1107;
  const auto season = FromCalendar("golden_pass_3");
  ActivityModel::Instance().Take({season});
  Pay(703);
  auto looks = AvatarModel::Instance();
  EXPECT_TRUE(looks->IsUnlocked(kFrame));
  auto& clock = static_cast<ScriptedPlatform&>(Platform::Get());
  const int64_t year = 365 * 86'400'000LL;
  clock.startMs += year;
  looks->CheckAllLimit();
  EXPECT_FALSE(looks->IsUnlocked(kFrame));
  clock.startMs -= year;
  EventManager::Instance().Trigger(SDKEvents::ProfileReplacedEvent{});  // as at a start
  ActivityModel::Instance().Take({season});
  EXPECT_TRUE(looks->IsUnlocked(kFrame));
}

TEST_F(SeasonPassTest, LevelsAreSoldOnceAndOnlyForCoins) {
  Start(7);
  GetStorage<StorageTMatch>();
  EXPECT_FALSE(pass.BuyLevel(1)) << "the player has no coins";
  Currency::Get().Add(201, 1000, {});
  EXPECT_FALSE(pass.BuyLevel(2));
  EXPECT_TRUE(pass.BuyLevel(1));
  EXPECT_FALSE(pass.BuyLevel(1));
  EXPECT_EQ(pass.Record()->collectPoint, pass.Ladder().rows[1]->Point);
}

TEST_F(SeasonPassTest, ProgressBarGrowsWhenTheBuyButtonIsGone) {
  Start(7);
  OpenPassMain(pass.Copy());
  player.Play(0.5);
  const auto* way = player.Find("Root/Header/Way")->Rectangle();
  const float before = way->Size().x;
  Pay(707);
  player.Play(1);
  EXPECT_GT(way->Size().x, before + 200);
  player.Tap("ContinueButton");
  player.Play(1);
  player.Picture("pass_main_bought");
}

TEST_F(SeasonPassTest, SellsNoLevelsAfterItsEnd) {
  auto season = FromCalendar("golden_pass_7");
  season.end = uint64_t(Platform::Get().NowMs()) + 3000;
  ActivityModel::Instance().Take({season});
  ASSERT_TRUE(OpenPassMain(kPassCopies[6]));
  player.Play(1);
  EXPECT_TRUE(player.Sees("BuyLevel"));
  player.Play(4);
  EXPECT_TRUE(player.Sees("Root/List")) << "won gifts can still be collected";
  EXPECT_FALSE(player.Sees("BuyLevel"));
}

TEST_F(SeasonPassTest, PointsAfterTheLastLevelBringRepeatedGifts) {
  Start(7);
  Pay(707);
  pass.Record()->collectPoint = pass.Ladder().Last().Point + 250;
  UIViewSystem::Instance()->CloseAll({});
  OpenPassMain(pass.Copy());
  EXPECT_TRUE(player.Waits([&] { return player.Sees("250/120"); })) << "two gifts can be claimed";
  int gifts = 0;
  while (pass.ClaimRepeating().first.cnt > 0) ++gifts;
  EXPECT_EQ(gifts, 2);
  EXPECT_TRUE(pass.IsHaveRewardClaim()) << "the gifts of the levels can be claimed, too";
}

TEST_F(SeasonPassTest, EverySeasonOpensItsWindows) {
  for (auto& copy : kPassCopies) {
    Start(copy.number);
    EXPECT_TRUE(PassOf(copy).IsOpen()) << copy.number;
    EXPECT_EQ(SeasonPass::Get().GetBuyShopId(), 700 + copy.number);
    EXPECT_TRUE(OpenPassMain(copy));
    player.Play(0.6);
    player.Picture("pass_main_" + std::to_string(copy.number));
    UIViewSystem::Instance()->CloseAll({});
    EXPECT_TRUE(OpenPassShop(copy, 0));
    player.Play(0.6);
    EXPECT_EQ(player.Sees("with a golden name"), copy.higherTier) << copy.number;
    player.Picture("pass_buy_" + std::to_string(copy.number));
    UIViewSystem::Instance()->CloseAll({});
    player.Play(0.5);
  }
}
