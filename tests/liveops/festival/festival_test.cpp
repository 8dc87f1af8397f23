#include "liveops/festival/festival.h"
#include "core/event_dispatcher.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "liveops/framework/activity_model.h"
#include "modes/match/screens/level_popups.h"
#include "progress/match_param.h"
#include "tests/modes/match/match_player.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr char kTables[] = R"({
  "base": [{"Id": 1, "OpenLevel": 20, "DifficultToTicket": [1, 2, 4], "DefaultTicket": 5}],
  "level": [{"Id": 1, "NeedTicket": 3, "LayoutActivityId": 1, "CoinCnt": 10, "ComboId": 1}],
  "combo": [{"Id": 1, "Cnt": [2, 3], "Cd": [30, 30], "RewardId": [600, 600], "RewardCnt": [4, 6]}]
})";

struct Festival : testing::Test {
  MatchPlayer player{40};
  HappyFoodController& festival = *HappyFoodController::Instance();
  void SetUp() override {
    const uint64_t now = ServerTime::Get().NowMs();
    ActivityModel::Instance().Take({{.kind = EActivityType::OPS_EVENT_TYPE_HAPPY_FOOD,
                                     .id = "festival",
                                     .tables = kTables,
                                     .start = now - 3600000,
                                     .end = now + 86400000,
                                     .rewardEnd = now + 2 * 86400000}});
    ASSERT_TRUE(festival.IsOpen());
  }
  Ref<Match> Enter() {
    festival.EnterGame(1);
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

TEST_F(Festival, ItsLevelsGatherCoinsAndCostTicketsOnly) {
  const int32_t lives = EnergyModel::Instance()->EnergyNumber();
  auto match = Enter();
  EXPECT_EQ(match->GetGathered().Items().at(600), 10) << "some are there from the start";
  for (int i = 0; i < 2; ++i) {
    EXPECT_TRUE(player.TapToy([](auto&) { return true; }));
    player.Play(0.4);
  }
  EXPECT_TRUE(player.Waits([&] { return match->GetGathered().Items().at(600) == 14; }));
  player.Play(1.5);
  player.Picture("festival");
  player.Tap("Root/TOPGroup/Halt");
  player.Play(0.5);
  player.Tap("Root/QuitButton");
  player.Play(0.7);
  player.Picture("festival_quit");
  auto cells = player.Find("Root/Losses/Cells");
  ASSERT_EQ(cells->ChildCount(), 3u) << "a pattern, the coins and the tickets";
  EXPECT_EQ(cells->Child(1)->Find<Label>("NumberText")->Text(), "14");
  EXPECT_EQ(cells->Child(2)->Find<Label>("NumberText")->Text(), "3");
  player.Tap("Root/Buttons/StayButton");
  player.Play(0.5);

  // Only a full bar makes the next continue dearer.
  for (int i = 0; i < 2; ++i) {
    match->Rules().AddTime(0.5f - match->Data()->LastTimes);
    ASSERT_TRUE(player.Waits([&] { return player.Sees("Out of time!"); }));
    player.Play(0.5);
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
  auto& record = *HappyFoodRecords().At(0).second;
  EXPECT_EQ(record.winLevelId, 1);
  EXPECT_EQ(record.winLevelCollet, 14);
  ASSERT_TRUE(player.Waits([] { return bool(UIViewSystem::Instance()->Get<UITMatchWinController>()); }));
  player.Play(1);
  player.Picture("festival_won");
}

}  // namespace
