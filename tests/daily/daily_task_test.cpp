#include <gtest/gtest.h>

#include <set>

#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "daily/daily_task/daily_task.h"
#include "net/api_manager.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/player.h"

namespace {

constexpr int64_t kDay = 86'400'000;

struct DailyTasks : testing::Test {
  Player player{{.nowMs = 1767225600000 + 2 * kDay + kDay / 2,  // a Saturday, noon
                 .save = [] { GetStorage<StorageTMatch>().mainLevel = 19; }}};
  DailyTaskController& tasks = *DailyTaskController::Instance();
  StorageDailyTask& record = GetStorage<StorageGlobal>().dailyTask;

  static void LogIn() { EventDispatcher::Instance().DispatchEventImmediately("LOGIN_SUCCESS"); }
  void Finish(int32_t slot) {
    player.Play(1.1);
    tasks.TaskOf(slot).UpdateCurrent(tasks.TaskOf(slot).Target());
  }
  std::set<int32_t> Rows() const {
    std::set<int32_t> rows;
    for (auto detail : record.tasks) rows.insert(detail->dailyTaskType * 1000 + detail->idInType);
    return rows;
  }
  void Later(int64_t ms) {  // as if this much time had passed
    for (auto* time : {&record.openTime, &record.nextWeekTime, &record.lastOpenTime}) *time = *time - uint64_t(ms);
    for (auto detail : record.tasks) detail->endTime -= uint64_t(ms);
    record.day -= int32_t(ms / kDay);
    player.Play(1.1);
  }
};

TEST_F(DailyTasks, FinishingATaskUnlocksTheNextAndPaysOnce) {
  player.Play(2);
  EXPECT_FALSE(tasks.IsOpen()) << "tasks stay closed until the player has logged in";
  LogIn();
  ASSERT_TRUE(tasks.IsOpen());
  EXPECT_EQ(record.dayIndex, 0);
  EXPECT_EQ(tasks.Slots(), (std::vector<int32_t>{1, 2, 3, 4}));
  EXPECT_EQ(record.tasks[0]->idInType, 0) << "the first honour task is always the same";
  EXPECT_TRUE(tasks.IsUnlocked(2));
  EXPECT_FALSE(tasks.IsUnlocked(3));
  EXPECT_TRUE(tasks.Claim(2).items.empty());
  Finish(2);
  EXPECT_TRUE(tasks.IsUnlocked(3));
  EXPECT_FALSE(tasks.IsUnlocked(4));
  EXPECT_TRUE(tasks.HasClaim());
  const int64_t coins = Currency::Get().Amount(201);
  EXPECT_EQ(tasks.Claim(2).points, 20);
  EXPECT_GT(Currency::Get().Amount(201), coins);
  EXPECT_EQ(tasks.Claim(2).points, 0);
  EXPECT_EQ(record.point, 20);
  EXPECT_EQ(tasks.Slots(), (std::vector<int32_t>{1, 3, 4, 2}));
  EXPECT_TRUE(record.rewardedNewbieTasks.Contains(record.tasks[1]->idInType));
}

TEST_F(DailyTasks, NewDayDrawsNewTasksAfterAnyAbsence) {
  LogIn();
  const auto first = Rows();
  Finish(2);
  tasks.Claim(2);
  Finish(1);
  Later(kDay);
  EXPECT_EQ(record.dayIndex, 1);
  EXPECT_EQ(record.tasks.Count(), 4u);
  EXPECT_NE(Rows(), first);
  EXPECT_TRUE(tasks.TaskOf(1).CanGetReward()) << "the honour task has its own deadline";
  EXPECT_EQ(record.point, 20);
  Later(10 * kDay);
  EXPECT_EQ(record.dayIndex, 2) << "an absence of several days counts as one day";
  EXPECT_EQ(record.point, 0) << "a new week resets the points";
  EXPECT_EQ(record.weekIndex, 1);
  EXPECT_FALSE(tasks.TaskOf(1).IsFinished()) << "the honour task has expired";
  EXPECT_EQ((record.nextWeekTime / kDay + 3) % 7, 0u);
  const auto drawn = Rows();
  LogIn();
  LogIn();
  EXPECT_EQ(Rows(), drawn);
  EXPECT_EQ(record.dayIndex, 2);
}

TEST_F(DailyTasks, ExpiringHonourTaskKeepsOtherTasksProgress) {
  LogIn();
  constexpr int32_t kWinsInARow = 6;  // a row of NewbieList
  auto detail = record.tasks[1];
  tasks.Stop();
  detail->idInType = kWinsInARow;
  DailyTaskConfigManager tables;
  for (auto& row : tables.NewbieList())
    if (row.Id == kWinsInARow) detail->task.taskId = row.TaskId;
  player.Play(1.1);
  auto level = [&](bool later) {
    EventDispatcher::Instance().DispatchEventImmediately(EventName::TMATCH_GAME_START);
    if (later) {
      record.tasks[0]->endTime = 1;
      player.Play(1.1);
      EXPECT_GT(record.tasks[0]->endTime, 1u) << "a new honour task has been drawn";
    }
    EventDispatcher::Instance().DispatchEventImmediately(EventName::TMATCH_GAME_WIN);
  };
  level(false);
  EXPECT_EQ(tasks.TaskOf(2).Current(), 1);
  level(true);
  EXPECT_EQ(tasks.TaskOf(2).Current(), 2);
}

// The game was once started without a network, when the device's clock was five days ahead.
TEST_F(DailyTasks, RecoverFromADeviceClockThatRanAhead) {
  LogIn();
  record.day += 5;
  record.nextWeekTime += 7 * kDay;
  const uint64_t honor = record.tasks[0]->endTime;
  record.tasks[0]->endTime = honor + 5 * kDay;
  APIManager::Instance().SaveServerTime(ServerTime::Get().NowMs());
  player.Play(1.1);
  EXPECT_NEAR(double(*record.tasks[0]->endTime), double(honor), 5000);
  EXPECT_EQ(record.dayIndex, 0) << "today's tasks have already been drawn";
  Later(kDay);
  EXPECT_EQ(record.dayIndex, 1);
  Later(kDay);
  EXPECT_EQ(record.weekIndex, 1) << "a new week begins on Monday";
}

TEST_F(DailyTasks, TeamTaskIsDrawnOnlyOnceTeamsAreOpen) {
  constexpr int32_t kJoinTeam = 27;
  DailyTaskConfigManager tables;
  for (auto& row : tables.NewbieList())
    if (row.TaskId != kJoinTeam) record.rewardedNewbieTasks.Add(row.Id);
  LogIn();
  for (auto detail : record.tasks) EXPECT_NE(*detail->task.taskId, kJoinTeam) << "teams open at level 20";
  GetStorage<StorageTMatch>().mainLevel = 20;
  Later(kDay);
  EXPECT_EQ(*record.tasks[1]->task.taskId, kJoinTeam);
}

TEST_F(DailyTasks, WeeklyBoxesOpenAtTheirPoints) {
  LogIn();
  const auto boxes = tasks.Boxes();
  ASSERT_EQ(boxes.size(), 3u);
  record.point = boxes[1]->Point - 1;
  EXPECT_FALSE(tasks.Claim(*boxes[0]).empty());
  EXPECT_TRUE(tasks.Claim(*boxes[0]).empty());
  EXPECT_TRUE(tasks.Claim(*boxes[1]).empty());
  record.point = boxes[1]->Point;
  EXPECT_TRUE(tasks.HasClaim());
  EXPECT_FALSE(tasks.Claim(*boxes[1]).empty());
  for (auto [week, round] : {std::pair(3, 4), {4, 3}, {5, 4}, {9, 4}}) {
    record.weekIndex = week;
    EXPECT_EQ(tasks.Boxes()[0]->Round, round) << week;
  }
}

TEST_F(DailyTasks, ShowThemselvesWhenOneIsFinished) {
  LogIn();
  const auto prize = FindLobbyFeature("DailyTask").prize;
  EXPECT_FALSE(prize({}));
  Finish(2);
  tasks.Claim(2);
  record.point = 100;
  EXPECT_TRUE(tasks.HasClaim());
  EXPECT_FALSE(prize({})) << "the week's boxes can wait";
  tasks.OnShown(true);  // the day's first look
  Finish(1);            // the big one
  EXPECT_TRUE(prize({})) << "its gift is lost when the next one comes";
}

TEST_F(DailyTasks, PopUpOnceADayAndPayByTouch) {
  LogIn();
  EXPECT_TRUE(tasks.PopsUp());
  EntryHost lobby{"ButtonDailyTasks"};
  player.Play(1.1);
  player.Tap("ButtonDailyTasks");
  player.Play(1);
  EXPECT_FALSE(tasks.PopsUp());
  player.Picture("daily_tasks");
  Finish(2);
  EXPECT_TRUE(tasks.PopsUp()) << "a reward is waiting to be claimed";
  player.Play(1.1);
  record.point = 100;
  ASSERT_TRUE(player.Tap("ClaimButton"));
  player.Play(0.4);
  player.Picture("daily_tasks_claim");
  EXPECT_EQ(record.point, 120);
  player.Play(3);
  player.Picture("daily_tasks_claimed");
  player.Tap("Box1");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); }));
  player.Play(1);
  player.Tap("ContinueButton");
  player.Play(2);
  player.Tap("HelpButton");
  player.Play(1);
  player.Picture("daily_tasks_help");
  player.Play(1);
  player.TapAt({300, 300});
  player.Play(1);
  player.Tap("Root/CloseButton");
  player.Play(1);
  EXPECT_FALSE(player.Sees("Week"));
}

}  // namespace
