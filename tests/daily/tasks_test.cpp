#include <gtest/gtest.h>

#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/events/tasks.h"
#include "daily/tasks/game_task.h"
#include "economy/currency_model.h"
#include "engine/data/preferences.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

namespace {

struct Tasks : testing::Test {
  static constexpr const char* kRows = R"([
    {"Id": 1, "Type": 104, "Category": 1, "Param": [9]}, {"Id": 2, "Type": 106, "Category": 1, "Param": [50]},
    {"Id": 3, "Type": 602, "Category": 6, "Param": [9]}, {"Id": 4, "Type": 603, "Category": 6, "Param": [900]},
    {"Id": 5, "Type": 703, "Category": 7, "Param": [900]}, {"Id": 6, "Type": 1001, "Category": 10, "Param": [20]},
    {"Id": 7, "Type": 302, "Category": 3, "Param": [3, 11]}, {"Id": 8, "Type": 801, "Category": 8}])";
  Player player{
      {.save = [] { GetStorage<StorageTMatch>().mainLevel = 12; }, .tables = {{"Configs/GameTask/task", kRows}}}};
  StorageGameTask record;
  BaseGameTask task{[this]() -> StorageGameTask& { return record; }};

  void Begin(int32_t id) {
    record.taskId = id;
    GameTaskSystem::Instance()->AddTask(&task);
  }
  static void Raise(const char* name) { EventDispatcher::Instance().DispatchEventImmediately(name); }
  ~Tasks() override { GameTaskSystem::Instance()->RemoveTask(&task); }
};

TEST_F(Tasks, ChestTasksOpenTheLevelChestInBothLobbies) {
  GetStorage<StorageTMatch>().mainLevel = 30;
  GetStorage<StorageScrew>().mainLevel = 30;
  record.taskId = 8;
  for (bool both : {false, true}) {
    UIViewSystem::isMixGamePlayer = both ? [] { return true; } : (bool (*)()) nullptr;
    CommonUtils::OpenLobbyView();
    player.Play(1);
    EXPECT_TRUE(task.Jump());
    player.Play(1);
    EXPECT_TRUE(player.Sees("UILevelBox(Clone)")) << both;
    UIViewSystem::Instance()->CloseAll({});
    player.Play(1);
  }
  UIViewSystem::isMixGamePlayer = nullptr;
}

TEST_F(Tasks, WinStreakEndsUnlessTheLevelIsWon) {
  Begin(1);
  record.current = 4;
  Raise(EventName::TMATCH_GAME_START);
  EXPECT_EQ(task.Current(), 0) << "the streak is lost if the game ends during the level";
  Raise(EventName::TMATCH_GAME_WIN);
  EXPECT_EQ(task.Current(), 5);
  Raise(EventName::TMATCH_GAME_START);
  Raise(EventName::TMATCH_GAME_START);
  Raise(EventName::TMATCH_GAME_WIN);
  EXPECT_EQ(task.Current(), 1);
}

TEST_F(Tasks, CountUsedBoostersSpentCoinsAndEarnedCoins) {
  auto& money = *CurrencyModel::Instance();
  money.AddRes(ResourceId::Coin, 2000, {});
  money.AddRes(ResourceId::Magnet, 5, {});
  player.Play(0.1);
  struct {
    int32_t id, spent, got;
  } cases[] = {{3, 2, 0}, {4, 500, 0}, {5, 0, 70}};
  for (auto& [id, spent, got] : cases) {
    Clear(record);
    Begin(id);
    money.CostRes(ResourceId::Coin, 500, {});
    money.CostRes(ResourceId::Magnet, 2, {});
    player.Play(0.1);
    EXPECT_EQ(task.Current(), spent) << id;
    money.AddRes(ResourceId::Coin, 70, {});
    player.Play(0.1);
    EXPECT_EQ(task.Current(), spent + got) << id;
    GameTaskSystem::Instance()->RemoveTask(&task);
  }
}

TEST_F(Tasks, PlayTimeIsSavedAtHomeOrWhenComplete) {
  Begin(6);
  Raise("LOGIN_SUCCESS");
  player.Play(7.5);
  EXPECT_EQ(task.Current(), 7);
  EXPECT_EQ(record.current, 0) << "passing time alone doesn't write to the save";
  EXPECT_EQ(task.Progress(), "0m 7s");
  Raise("DecorationEnterFinish");
  EXPECT_EQ(record.current, 7);
  EXPECT_EQ(task.Current(), 7);
  player.Play(30);
  EXPECT_EQ(record.current, 20);
  EXPECT_TRUE(task.CanGetReward());
  record.rewardStatus = 1;
  EXPECT_FALSE(task.CanGetReward());
}

TEST_F(Tasks, KeepTheirNumberAndDescribeTheirGoal) {
  Begin(2);
  EXPECT_EQ(task.Current(), 11) << "levels won before the task began count";
  EXPECT_EQ(record.uId, 1u);
  GameTaskSystem::Instance()->RemoveTask(&task);
  Begin(2);
  EXPECT_EQ(record.uId, 1u);
  record.taskId = 7;
  EXPECT_EQ(task.Desc().find('%'), std::string::npos) << task.Desc();
  EXPECT_NE(task.Desc().find('3'), std::string::npos) << task.Desc();
  record.taskId = 8;
  EXPECT_EQ(task.Target(), 1);
}

}  // namespace
