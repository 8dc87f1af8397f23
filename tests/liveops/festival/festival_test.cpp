#include "liveops/festival/festival.h"
#include "config/game_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"
#include "liveops/framework/activity_model.h"
#include "lobby/guide/guide_sub_system.h"
#include "modes/match/screens/level_popups.h"
#include "net/api_manager.h"
#include "net/protocol/leaderboard_api.pb.h"
#include "progress/home_param.h"
#include "storage/event_races.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/modes/match/match_player.h"
#include "tests/scripted_platform.h"
#include "ui/fly/fly_targets.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct Festival : testing::Test {
  MatchPlayer player{40,
                     {.save =
                          [] {
                            GetStorage<StorageGlobal>().extension.Set("CanShowCG", "false");
                            GetStorage<StorageGlobal>().story.finishedStory.Add(101);
                          },
                      .answers = {Answers<wire::CListMultipleLeaderboards, wire::SListMultipleLeaderboards>(
                          [](auto& ask, auto& answer) { return List(ask, answer); })}}};
  HappyFoodController& festival = *HappyFoodController::Instance();
  ListedEvent run = FromCalendar("happy_food");
  void SetUp() override {
    ActivityModel::Instance().Take({run});
    ASSERT_TRUE(festival.IsOpen());
  }
  StorageActivityHappyFood& Record() { return *festival.Record(); }
  static int List(const wire::CListMultipleLeaderboards& ask, wire::SListMultipleLeaderboards& answer) {
    auto& list = (*answer.mutable_leaderboards())["happy_food"];
    const auto& own = ask.query_list(0).update_data();
    auto& row = *list.add_leaderboard_entries();
    row.set_rank(1);
    row.set_score(uint64_t(std::stoi(own.score())));
    row.set_extra(own.extra());
    *list.mutable_me() = row;
    return 0;
  }
  // Plays a level and wins it with this many vouchers.
  void Win(int32_t level, int32_t vouchers) {
    Record().ticket = 50;
    ASSERT_TRUE(festival.EnterGame(level));
    ASSERT_TRUE(player.Waits([&] { return Match::Current() && Match::Current()->Rules().Begun(); }));
    auto match = Match::Current();
    match->GetCombo()->AddCoins(vouchers - match->GetCombo()->CoinCollect());
    match->Win();
  }
  // Goes from the won level, past the film, to the road.
  void GoHome() {
    ASSERT_TRUE(player.Waits([] { return bool(UIViewSystem::Instance()->Get<UITMatchWinController>()); }));
    player.Play(1);
    player.Tap("Root/PlayButton");
    ASSERT_TRUE(player.Waits([&] { return bool(player.Find("UIHappyFoodMain(Clone)")); }));
  }
  // Marks all levels before this one as won.
  void Pass(int32_t level) {
    for (int32_t id = 1; id < level; ++id) Record().levelData.GetOrAdd(id)->record = 20;
    Record().collect = 20 * (level - 1);
    Record().currentLevelId = level;
  }
  Ref<Match> Enter() {
    EXPECT_TRUE(festival.EnterGame(1));
    EXPECT_TRUE(player.Waits([] { return Match::Current() && Match::Current()->Rules().Begun(); }));
    player.Play(1.5);
    return Match::Current();
  }
};

TEST_F(Festival, WonMainLevelsBringTickets) {
  EXPECT_EQ(festival.Tickets(), 5);
  auto match = player.Start();
  const int32_t gain = festival.GetAddNum();
  EXPECT_GT(gain, 0);
  match->Win();
  EXPECT_EQ(festival.Tickets(), 5 + gain);
}

// The list of events arrives while the player looks at the prize.
TEST_F(Festival, ItsRoadCanGrowWhileAPrizeIsShown) {
  const std::string all = run.tables;
  const size_t last = all.rfind(",{", all.find("]", all.find("\"level\":[")));
  run.tables.erase(last, all.find('}', last) + 1 - last);
  run.id += "-next";
  ActivityModel::Instance().Take({run});
  const size_t levels = festival.Levels().size();
  Win(1, 20);
  GoHome();
  run.tables = all;
  run.end += 3600'000;
  ActivityModel::Instance().Take({run});
  ASSERT_EQ(festival.Levels().size(), levels + 1);
  player.Play(3);
  EXPECT_TRUE(player.Sees("UIHappyFoodMain(Clone)"));
}

// Delivered without the event's window: the pack was paid on the web, or the game was installed again since then.
TEST_F(Festival, PaidTicketsAreReportedAndNeverExpire) {
  const auto pay = [&] {
    return IAPController::Instance()->ClaimReward(
        *GameConfigManager::Instance()->GetShopCfgById(festival.Pack()->ShopId));
  };
  const int32_t before = festival.Tickets(), sold = festival.Pack()->TicketCount;
  EXPECT_THAT(pay(), testing::Contains(testing::FieldsAre(601, sold)));
  EXPECT_EQ(festival.Tickets(), before + sold);
  run.end = ServerTime::Get().NowMs() - 1;
  ActivityModel::Instance().Take({run});
  pay();
  auto next = FromCalendar("happy_food");
  next.id = "another";
  ActivityModel::Instance().Take({next});
  player.Play(1.1);
  EXPECT_EQ(festival.Tickets(), 5 + sold);
}

TEST_F(Festival, ItsLevelsCostOnlyTicketsAndCollectVouchers) {
  const int32_t lives = EnergyModel::Instance()->EnergyNumber();
  auto match = Enter();
  EXPECT_TRUE(player.Waits([&] { return match->GetGathered().Items().at(600) == 5; }))
      << "a level begins with five vouchers";
  for (int i = 0; i < 3; ++i) {
    EXPECT_TRUE(player.TapToy([](auto&) { return true; }));
    player.Play(0.4);
  }
  EXPECT_TRUE(player.Waits([&] { return match->GetGathered().Items().at(600) == 8; }));
  player.Play(1.5);
  player.Picture("festival");
  player.Tap("Root/TOPGroup/Halt");
  player.Play(0.5);
  player.Tap("Root/QuitButton");
  player.Play(0.7);
  player.Picture("festival_quit");
  auto cells = player.Find("Root/Losses/Cells");
  ASSERT_EQ(cells->ChildCount(), 3u) << "the template, the vouchers and the tickets";
  EXPECT_EQ(cells->Child(1)->Find<Label>("NumberText")->Text(), "8");
  EXPECT_EQ(cells->Child(2)->Find<Label>("NumberText")->Text(), "3");
  EXPECT_FALSE(player.Sees("You could still win:")) << "a festival level brings no tickets";
  player.Tap("Root/Buttons/StayButton");
  player.Play(0.5);

  // The price of continuing rises only after a full bar.
  for (int i = 0; i < 2; ++i) {
    match->Rules().AddTime(0.5f - match->Data()->LastTimes);
    ASSERT_TRUE(player.Waits([&] { return player.Sees("Out of time!"); }));
    player.Play(1);
    player.Picture("festival_continue");
    Currency::Get().Add(201, 5000, {});
    player.Tap("Root/PlayButton");
    player.Play(0.5);
    EXPECT_GT(match->Data()->LastTimes, 10);
    EXPECT_EQ(match->continues, 0);
  }

  const int32_t level = GetStorage<StorageTMatch>().mainLevel;
  match->Win();
  EXPECT_EQ(GetStorage<StorageTMatch>().mainLevel, level);
  EXPECT_EQ(EnergyModel::Instance()->EnergyNumber(), lives);
  EXPECT_EQ(festival.Tickets(), 2) << "the tickets were paid when the level began";
  EXPECT_EQ(festival.Best(1), 8);
  EXPECT_EQ(festival.Next(), 2);
  ASSERT_TRUE(player.Waits([] { return bool(UIViewSystem::Instance()->Get<UITMatchWinController>()); }));
  player.Play(1);
  player.Picture("festival_won");
}

TEST_F(Festival, TheRoadLeadsToRankingsLevelsAndThePack) {
  EntryHost lobby{"ButtonHappyFood", "ButtonHappyFoodGiftPack"};
  GetStorage<StorageGlobal>().guide.guideFinished.Remove("GUIDE_3401");
  player.Play(1);
  player.Picture("fair_gates");
  player.Tap("ButtonHappyFood");
  player.Play(1.2);
  EXPECT_TRUE(GuideSubSystem::Instance()->IsFinished("GUIDE_3401")) << "the lobby needn't show the way any more";
  player.Picture("fair_road");
  player.Tap("RanksButton");
  player.Play(0.6);
  player.Picture("fair_no_ranks");
  player.Tap("Root/PlayButton");
  player.Play(1);
  player.Picture("fair_prepare");
  auto layout = TMatchActivityConfigManager::Instance()->GetLayout(festival.GetLevelConfig(1)->LayoutActivityId);
  size_t sought = 0;
  while (player.Sees(Format("Toys/Sky/Inside/Toy{0}", sought + 1))) ++sought;
  EXPECT_EQ(sought, layout->TargetItemId.size()) << "the window shows all targets of the level";
  Record().ticket = 2;
  player.Tap("UIHappyFoodPreparation(Clone)/Root/PlayButton");
  player.Play(1.2);
  player.Picture("fair_few_tickets");
  player.Tap("UIHappyFoodObtain(Clone)/Root/CloseButton");
  player.Play(1);
  player.Tap("UIHappyFoodMain(Clone)/Root/PackButton");
  player.Play(1);
  player.Picture("fair_pack");
}

TEST_F(Festival, ALevelThatIsNewerThanTheGameNeedsAnUpdate) {
  const std::string layout = "\"LayoutActivityId\":";
  run.tables.insert(run.tables.find(layout) + layout.size(), "99");
  run.id += "-next";
  ActivityModel::Instance().Take({run});
  EntryHost lobby{"ButtonHappyFood"};
  player.Play(1);
  player.Tap("ButtonHappyFood");
  player.Play(1.2);
  player.Tap("Root/PlayButton");
  player.Play(1);
  player.Tap("UIHappyFoodPreparation(Clone)/Root/PlayButton");
  player.Play(0.5);
  EXPECT_TRUE(player.Sees("This needs a newer version of the game."));
}

TEST_F(Festival, AWonLevelPaysOnceAndUnlocksTheNext) {
  const int64_t coins = Currency::Get().Amount(201);
  Win(1, 12);
  EXPECT_EQ(festival.Total(), 12);
  EXPECT_EQ(Currency::Get().Amount(201), coins + 30);
  EXPECT_FALSE(festival.CanPlay(1));
  EXPECT_TRUE(festival.CanPlay(2));
  GoHome();
  player.Play(1.1);
  player.Picture("fair_first_win");
  player.Play(2);
  player.Picture("fair_second_plate");
  APIManager::Instance().SaveServerTime(ServerTime::Get().NowMs());
  GetStorage<StorageGlobal>().crazyBox.canClaim = true;  // the level has filled a capsule
  player.Tap("UIHappyFoodMain(Clone)/Root/CloseButton");
  player.Play(1);
  EXPECT_TRUE(player.Sees("UICrazyBoxMain(Clone)"));
}

TEST_F(Festival, VouchersBecomeCoinsAfterTheLastLevel) {
  Pass(30);
  const int64_t coins = Currency::Get().Amount(201);
  Win(30, 40);
  ASSERT_TRUE(festival.IsPassAll());
  EXPECT_EQ(Currency::Get().Amount(201), coins + 500 + 29 * 20 + 40);
  EXPECT_FALSE(festival.PopsUp());
  GoHome();
  player.Play(3.5);
  player.Picture("fair_box");
  player.Tap("ClaimButton");
  player.Play(2.5);
  player.Tap("ContinueButton");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("UIHappyFoodFinish(Clone)"); }, 4));
  EXPECT_FALSE(ItemsFly()) << "the coins would fly over the title";
  player.Play(1);
  player.Picture("fair_finished");
  player.Tap("UIHappyFoodFinish(Clone)/Root/RanksButton");
  player.Play(1.5);
  player.Picture("fair_ranks");

  for (int32_t vouchers : {25, 15}) Win(3, vouchers);
  EXPECT_EQ(festival.Total(), 29 * 20 + 40 + 5);
}

TEST_F(Festival, ClosingTheRoadEarlyStillOpensTheFinalBox) {
  Pass(31);
  run.rewardEnd += 1;
  ActivityModel::Instance().Take({run});
  EntryHost lobby{"ButtonHappyFood"};
  player.Play(1.1);
  player.Tap("ButtonHappyFood");
  player.Play(1);
  player.Tap("UIHappyFoodMain(Clone)/Root/CloseButton");
  player.Play(2);
  player.Tap("ClaimButton");
  player.Play(2.5);
  player.Tap("ContinueButton");
  EXPECT_TRUE(player.Waits([&] { return player.Sees("UIHappyFoodFinish(Clone)"); }, 4));
}

// Saves of older versions may hold a won level that the road has yet to book.
TEST_F(Festival, BooksAWinThatAnOlderVersionLeftOpen) {
  Pass(30);
  Record().winLevelId = 30;
  Record().winLevelCollet = 40;
  const int64_t coins = Currency::Get().Amount(201);
  run.rewardEnd += 1;
  ActivityModel::Instance().Take({run});
  EXPECT_EQ(festival.Best(30), 40);
  EXPECT_EQ(Currency::Get().Amount(201), coins + 500 + 29 * 20 + 40);
  run.rewardEnd += 1;
  ActivityModel::Instance().Take({run});
  EXPECT_EQ(Currency::Get().Amount(201), coins + 500 + 29 * 20 + 40) << "the win is booked only once";
  festival.TakeWon();

  Record().claimedBox = false;  // the game ended between the level and the box
  run.rewardEnd += 1;
  ActivityModel::Instance().Take({run});
  EXPECT_EQ(Currency::Get().Amount(201), coins + 500 + 2 * (29 * 20 + 40));
  EntryHost lobby{"ButtonHappyFood"};
  player.Play(1.1);
  player.Tap("ButtonHappyFood");
  EXPECT_TRUE(player.Waits([&] { return player.Sees("ClaimButton"); })) << "the road shows the box";
}

TEST_F(Festival, TheRankingPaysAfterTheEnd) {
  Pass(4);
  run.end = run.start + 1;
  ActivityModel::Instance().Take({run});
  ASSERT_TRUE(festival.HasRankReward());
  EntryHost lobby{"ButtonHappyFood"};
  player.Tap("ButtonHappyFood");
  player.Play(1.5);
  player.Picture("fair_end");
  const int64_t coins = Currency::Get().Amount(201);
  player.Tap("Root/ContinueButton");
  EXPECT_EQ(Currency::Get().Amount(201), coins + 1250);
  EXPECT_FALSE(festival.HasRankReward());
  EXPECT_TRUE(festival.ClaimRank(1).empty());
}

TEST_F(Festival, TapOutsideTheFinalRankingPaysThePrizeToo) {
  Pass(4);
  run.end = run.start + 1;
  ActivityModel::Instance().Take({run});
  EntryHost lobby{"ButtonHappyFood"};
  player.Tap("ButtonHappyFood");
  player.Play(1.5);
  const int64_t coins = Currency::Get().Amount(201);
  player.TapAt({5, 5});
  EXPECT_EQ(Currency::Get().Amount(201), coins + 1250);
}

TEST_F(Festival, OpensWithoutItsLeaderboard) {
  HistoryData().happyFoodActivityId = "an earlier run";  // the server still has its board
  EXPECT_FALSE(festival.ranks.IsReady());
  EXPECT_TRUE(festival.IsOpen());
}

TEST_F(Festival, OpenRankingPaysWhenItsTimeRunsOut) {
  Pass(4);
  run.end = run.start + 1;
  run.rewardEnd = ServerTime::Get().NowMs() + 8000;
  ActivityModel::Instance().Take({run});
  EntryHost lobby{"ButtonHappyFood"};
  player.Tap("ButtonHappyFood");
  player.Play(4);
  ASSERT_TRUE(player.Sees("UIHappyFoodRank(Clone)"));
  const int64_t coins = Currency::Get().Amount(201);
  player.Play(5);
  EXPECT_FALSE(player.Sees("UIHappyFoodRank(Clone)"));
  EXPECT_EQ(Currency::Get().Amount(201), coins + 1250);
  EXPECT_TRUE(festival.ClaimRank(1).empty());
}

TEST_F(Festival, OpenRankingPaysWhenTheDeviceGoesToSleep) {
  Pass(4);
  run.end = run.start + 1;
  run.rewardEnd = ServerTime::Get().NowMs() + 600'000;
  ActivityModel::Instance().Take({run});
  EntryHost lobby{"ButtonHappyFood"};
  player.Tap("ButtonHappyFood");
  player.Play(4);
  const int64_t coins = Currency::Get().Amount(201);
  NotifyPause(true);
  EXPECT_EQ(Currency::Get().Amount(201), coins + 1250) << "the prize is paid before the game may be killed";
  static_cast<ScriptedPlatform&>(Platform::Get()).startMs += 3'600'000;
  NotifyPause(false);
  player.Play(3);
  EXPECT_EQ(player.LeaveWindows().size(), 1u) << "the reward window shows what was granted";
  EXPECT_EQ(Currency::Get().Amount(201), coins + 1250);
}

TEST_F(Festival, ItsRankingPrizeIsShownFirstAtHome) {
  Pass(4);
  run.end = run.start + 1;
  ActivityModel::Instance().Take({run});
  ::GoHome(FsmStateType::Launch);
  ASSERT_TRUE(player.Waits([&] { return UIViewSystem::Instance()->HasPopup(); }));
  player.Play(1);
  EXPECT_TRUE(player.Sees("UIHappyFoodRank(Clone)"));
  player.Tap("Root/ContinueButton");
  EXPECT_FALSE(festival.HasRankReward());
}

TEST_F(Festival, ItsPackBringsTickets) {
  auto pack = festival.Pack();
  ASSERT_TRUE(pack);
  IAPSuccessEvent sale;
  sale.shop = GameConfigManager::Instance()->GetShopCfgById(pack->ShopId).get();
  sale.run = run.id;
  EventDispatcher::Instance().DispatchEventImmediately(sale);
  EXPECT_EQ(festival.Tickets(), 5 + 20);
  sale.run = "another";
  EventDispatcher::Instance().DispatchEventImmediately(sale);
  EXPECT_EQ(festival.Tickets(), 5 + 20);
}

}  // namespace
