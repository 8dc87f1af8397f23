#include <gtest/gtest.h>

#include "core/debug_values.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "liveops/contests/star_challenge/star_challenge.h"
#include "liveops/contests/star_prizes.h"
#include "liveops/framework/activity_model.h"
#include "storage/event_races.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr int64_t kHour = 3600'000;

struct StarContest : testing::Test {
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 20; }}};
  StarChallengeController& stars = *StarChallengeController::Instance();
  StorageActivityStarChallenge& record = StarChallengeRecord();
  ListedEvent run = FromCalendar("star_challenge");
  StarContest() { ActivityModel::Instance().Take({run}); }
  int64_t Coins() { return Currency::Get().Amount(201); }
  int64_t Now() { return int64_t(ServerTime::Get().NowMs()); }
  void EndIn(int64_t ms) { record.showEndTime = std::to_string(int64_t(Now()) + ms); }
  int32_t OfAll() {
    int32_t sum = 0;
    for (auto& row : stars.Ranks().rows) sum += row.score;
    return sum - stars.Stars();
  }
};

}  // namespace

TEST_F(StarContest, StaysClosedWhileAnotherContestHasItsTurn) {
  EXPECT_TRUE(stars.PopsUp());
  GetStorage<StorageTMatch>().mainLevel = 50;
  ActivityModel::Instance().Take({FromCalendar("super_star")});
  ActivityModel::Instance().Take({FromCalendar("super_star"), run});
  EXPECT_FALSE(stars.IsOpen() || stars.PopsUp());
  PlayLevel();
  EXPECT_EQ(stars.Stars(), 0);
}

TEST_F(StarContest, GrantsThePrizeWhenTheWindowIsClosedWithoutCollecting) {
  for (int i = 0; i < 4; ++i) PlayLevel();
  EndIn(-1000);
  ASSERT_TRUE(stars.InReward());
  const int64_t coins = Coins();
  UIViewSystem::Instance()->Open("StarChallengeMainPopup");
  player.Play(1);
  player.Tap("Root/CloseButton");
  const int64_t won = Coins() - coins;
  EXPECT_GT(won, 0);
  player.LeaveWindows();
  EXPECT_EQ(Coins() - coins, won);
}

TEST_F(StarContest, IsPlayedFromInvitationToPrizeByTouch) {
  EntryHost lobby{"ButtonStarChallenge"};
  player.Tap("ButtonStarChallenge");
  player.Play(1);
  player.Picture("star_invitation");
  player.Tap("UIStarChallengeLock(Clone)/Root/CloseButton");
  player.Play(1);
  for (int i = 0; i < 4; ++i) PlayLevel();
  PlayLevel({}, false);
  EXPECT_EQ(stars.Stars(), 12) << "a won level brings stars immediately, a lost one none";
  EXPECT_EQ(record.robotInfo.Count(), StarChallengeController::kRobots);
  player.Play(1.5);
  player.Picture("star_lobby");
  EndIn(3000);
  player.Tap("ButtonStarChallenge");
  player.Play(1);
  player.Picture("star_ranks");
  EXPECT_FALSE(player.Sees("Root/ContinueButton"));
  EXPECT_TRUE(stars.Claim().items.empty()) << "the contest still runs";

  ASSERT_TRUE(player.Waits([&] { return player.Sees("Root/ContinueButton"); }, 3)) << "the contest ends meanwhile";
  const int64_t coins = Coins();
  player.Picture("star_end");
  player.Tap("Root/ContinueButton");
  const int64_t won = Coins() - coins;
  EXPECT_GT(won, 0) << "the prize is granted before a window shows it";
  EXPECT_TRUE(stars.Claim().items.empty());
  player.Play(3);
  player.Picture("star_prize");
  EXPECT_EQ(Coins() - coins, won);
  EXPECT_FALSE(stars.IsOpen());
}

TEST_F(StarContest, TheLastItemOfAPoolNeedsNoPercentage) {
  std::vector<StarChallengeRewards> rows{{.Ranking = {1},
                                          .RandomRewardID1 = {1, 2},
                                          .RandomRewardCnt1 = {5, 6},
                                          .RandomRewardPro1 = {0},
                                          .RandomRewardID2 = {3},
                                          .RandomRewardCnt2 = {7}}};
  EXPECT_EQ(DrawStarPrize(rows, 1, "").items, (std::vector<ItemData>{{2, 6}}));
  rows[0].RandomRewardPro1.clear();
  EXPECT_EQ(DrawStarPrize(rows, 1, "").items, (std::vector<ItemData>{{1, 5}}));
}

TEST_F(StarContest, RobotsGainStarsOverTimeUntilTheEnd) {
  run.start -= 12 * uint64_t(kHour);
  ActivityModel::Instance().Take({run});
  PlayLevel();
  const int32_t before = OfAll();
  EXPECT_EQ(OfAll(), before) << "the robots' next step isn't due yet";
  // The game was closed for ten hours.
  record.lastAddStarsTime = std::to_string(Now() - 10 * kHour - 1000);
  const int32_t later = OfAll();
  EXPECT_GT(later, before + 10 * 5);
  EXPECT_EQ(*record.lastAddStarsTime, std::to_string(Now() - 1000)) << "the rest of an unfinished step is kept";
  EndIn(-2 * kHour);
  record.lastAddStarsTime = std::to_string(Now() - 2 * kHour - 1000);
  EXPECT_EQ(OfAll(), later);
  const auto ranks = stars.Ranks();
  EXPECT_EQ(ranks.rows.size(), 50u);
  EXPECT_EQ(ranks.Own().rank, stars.Rank());
}

TEST_F(StarContest, TheNextRunWaitsUntilTheOldPrizeExpires) {
  PlayLevel();
  ListedEvent next = run;
  next.id = "star-2", next.start = run.end, next.end = run.end + 38 * uint64_t(kHour),
  next.rewardEnd = next.end + uint64_t(kHour);
  ActivityModel::Instance().Take({next});
  EXPECT_EQ(*record.showId, run.id);
  EXPECT_EQ(stars.Stars(), 3);
  EndIn(0);
  EXPECT_TRUE(stars.InReward());
  EXPECT_FALSE(stars.PopsUp());
  record.showRewardEndTime = std::to_string(Now());
  stars.Begin();
  EXPECT_EQ(*record.showId, next.id);
  EXPECT_EQ(stars.Stars(), 0);
}

TEST_F(StarContest, TheLevelThatUnlocksItDoesNotCount) {
  GetStorage<StorageTMatch>().mainLevel = 17;
  EXPECT_FALSE(stars.IsOpen());
  PlayLevel();
  EXPECT_EQ(stars.Stars(), 0);
  EXPECT_TRUE(stars.PopsUp());
  PlayLevel();
  EXPECT_EQ(stars.Stars(), 3);
}
