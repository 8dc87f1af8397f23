#include <gtest/gtest.h>

#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/game.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "items/rewards.h"
#include "liveops/offers/crazy_box/crazy_box.h"
#include "net/api_manager.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/player.h"

using namespace engine;

namespace {

constexpr int32_t kHalfDay = 51;  // item
struct CrazyBoxTest : testing::Test {
  Player player{
      {.save = [] { GetStorage<StorageTMatch>().mainLevel = 20; },
       .tables = {{"Configs/CrazyBox/taskpool", R"([{"Id": 1, "TaskIds": [38], "TaskWeight": [1]}])"},
                  {"Configs/CrazyBox/round", R"([{"Id": 1, "TaskPool": 1, "RewardIds": [1], "Weight": [1]}])"}}}};
  CrazyBoxController& box = *CrazyBoxController::Instance();

  void Sort(int count) {
    for (int i = 0; i < std::abs(count); ++i) {
      TMatchTripleEvent toy;
      toy.id = 3;
      toy.deltaCnt = count > 0 ? -1 : 1;
      EventDispatcher::Instance().DispatchEventImmediately(toy);
    }
  }
};

}  // namespace

TEST_F(CrazyBoxTest, EachTaskPaysACapsuleWhileItsTimeLasts) {
  APIManager::Instance().SaveServerTime(ServerTime::Get().NowMs());
  EXPECT_FALSE(box.CanShow());
  CommonUtils::AddRewards(std::vector<ItemData>{{kHalfDay, 2}}, {});
  CommonUtils::AddRewards(std::vector<ItemData>{{kHalfDay, 1}}, {});
  EXPECT_EQ(box.LeftMs(), 3 * 12 * 3600'000);
  EntryHost lobby{"ButtonCrazyBox"};
  player.Play(1.1);
  Sort(9);
  Sort(-1);
  EXPECT_EQ(box.TaskType(), "MatchTimes");
  EXPECT_EQ(box.Task().Current(), 8) << "toys that are put back don't count";
  player.Tap("ButtonCrazyBox");
  player.Play(1);
  player.Picture("crazy_box");
  EXPECT_EQ(player.Text("Root/Countdown/Time"), "1d 11h");
  CommonUtils::AddRewards(std::vector<ItemData>{{kHalfDay, 1}}, {});
  player.Play(0.1);
  EXPECT_EQ(player.Text("Root/Countdown/Time"), "1d 23h") << "the open window counts the added time";
  player.Tap("Root/CloseButton");
  player.Play(1);

  Sort(7);
  ASSERT_TRUE(box.CanClaim());
  const int64_t coins = Currency::Get().Amount(201);
  player.Tap("ButtonCrazyBox");
  EXPECT_EQ(Currency::Get().Amount(201), coins + 30) << "the coins are granted before the capsule falls";
  player.Play(2);
  player.Picture("crazy_capsule");
  EXPECT_FALSE(box.CanClaim());
  EXPECT_EQ(box.Task().Current(), 0) << "the next task has begun";

  Sort(15);
  GetStorage<StorageGlobal>().crazyBox.endTime = 1;
  player.Play(1.1);
  EXPECT_TRUE(box.CanShow()) << "a full capsule can still be claimed";
  EXPECT_TRUE(box.TryGetReward());
  EXPECT_FALSE(box.TryGetReward());
  EXPECT_FALSE(box.CanShow());
}

TEST_F(CrazyBoxTest, ReplacesATaskThatTheTableNoLongerHas) {
  APIManager::Instance().SaveServerTime(ServerTime::Get().NowMs());
  CommonUtils::AddRewards(std::vector<ItemData>{{kHalfDay, 1}}, {});
  GetStorage<StorageGlobal>().crazyBox.currentTask.taskId = 99999;
  player.Play(1.1);
  Sort(15);
  EXPECT_TRUE(box.CanClaim());
}

TEST_F(CrazyBoxTest, KeepsItsTaskDuringLaunchBeforeTheTableArrives) {
  struct Launch : IFsmState {
    FsmStateType Type() const override { return FsmStateType::Launch; }
    Task<bool> PreEnterAsync(std::shared_ptr<FsmParam>) override { co_return true; }
  };
  CommonUtils::AddRewards(std::vector<ItemData>{{kHalfDay, 1}}, {});
  auto& task = GetStorage<StorageGlobal>().crazyBox.currentTask.taskId;
  Main::Game()->Fsm().RigsterState(FsmStateType::Launch, New<Launch>());
  Main::Game()->Fsm().ChangeState(FsmStateType::Launch);
  task = 99999;
  player.Play(2.1);
  EXPECT_EQ(*task, 99999);
}

// The device's clock runs ahead, and no server has told the time yet.
TEST_F(CrazyBoxTest, KeepsItsTaskWhenTheDeviceClockIsWrong) {
  auto& api = APIManager::Instance();
  const uint64_t now = ServerTime::Get().NowMs();
  CommonUtils::AddRewards(std::vector<ItemData>{{kHalfDay, 1}}, {});
  EXPECT_TRUE(box.HasTask()) << "bought time starts immediately";
  Sort(5);
  GetStorage<StorageGlobal>().crazyBox.endTime = int64_t(now) - 1;
  player.Play(1.1);
  Sort(4);
  EXPECT_EQ(box.Task().Current(), 9) << "the task counts even without a network";
  GetStorage<StorageGlobal>().crazyBox.endTime = int64_t(now) + 3600'000;
  api.SaveServerTime(now);
  player.Play(1.1);
  EXPECT_EQ(box.Task().Current(), 9);

  EntryHost lobby{"ButtonCrazyBox"};
  player.Play(1.1);
  player.Tap("ButtonCrazyBox");
  player.Play(0.1);
  EXPECT_NE(player.Text("Bar/Text"), "9/15") << "the bar grows to the new value";
  player.Play(1);
  EXPECT_EQ(player.Text("Bar/Text"), "9/15");
  player.Tap("Root/CloseButton");
  player.Play(1);
  player.Tap("ButtonCrazyBox");
  player.Play(0.1);
  EXPECT_EQ(player.Text("Bar/Text"), "9/15") << "the bar grows only once";
}
