#include <gtest/gtest.h>

#include <map>

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/game.h"
#include "core/services/server_time_service.h"
#include "items/rewards.h"
#include "lobby/guide/guide_sub_system.h"
#include "net/api_manager.h"
#include "progress/home_param.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "ui/rewards/reward_views.h"

namespace {

struct AtHome : Player {  // a player who has had all lessons but the one with the id `untaught`
  AtHome(int32_t level, int32_t untaught)
      : Player({.nowMs = 1767614400000,  // a Monday, noon
                .save = [=] {
                  GetStorage<StorageTMatch>().mainLevel = level;
                  auto& guide = GetStorage<StorageGlobal>().guide;
                  for (auto& row : GameConfigManager::Instance()->GuideList())
                    if (row.Id != untaught) guide.guideFinished.Set(row.GuideId, row.GuideId);
                  for (int32_t world : {1, 2}) guide.worldIntroFinished.Set(world, true);
                }}) {
    AddStates(Main::Game()->Fsm());
  }
};

// Players who close every window and play on mustn't see the same ones again and again.
TEST(DailyAtHome, ClosedWindowsDoNotReopenAfterEachLevel) {
  AtHome player(4, 0);
  APIManager::Instance().SaveServerTime(ServerTime::Get().NowMs());
  std::map<std::string, int> shown;
  for (int level = 4; level < 30; ++level) {
    GoHome(level == 4 ? FsmStateType::Login : FsmStateType::TripleMatch);
    player.Play(3);
    for (auto& name : player.LeaveWindows()) ++shown[name];
    PlayLevel();
  }
  EXPECT_EQ(shown["UICollectCardEntrancePopup"], 1);
  EXPECT_EQ(shown["NewbeTaskBeginPopup"], 1);
  EXPECT_EQ(shown["UISignInController"], 1) << "the daily gift; its sales page takes turns with other offers";
}

// Finished daily tasks and other windows make the next returns quiet, but mustn't put off a lesson for long.
TEST(DailyAtHome, ALessonComesSoonAfterItsFeatureOpens) {
  AtHome player(18, 3201);
  APIManager::Instance().SaveServerTime(ServerTime::Get().NowMs());
  EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
  int level = 18;
  for (; level < 40 && !GuideSubSystem::Instance()->IsShowingGuide(); ++level) {
    GoHome(level == 18 ? FsmStateType::Login : FsmStateType::TripleMatch);
    player.Play(3);
    player.LeaveWindows();
    PlayLevel();
  }
  EXPECT_LE(level, 26) << "the weekly challenge opens at level 21";
}

TEST(DailyAtHome, LessonOpensTheAlbumAndCardsFlyToIt) {
  AtHome player(24, 1601);
  for (int returns = 0; returns < 10 && !GuideSubSystem::Instance()->IsShowingGuide(); ++returns) {
    GoHome(FsmStateType::Login);
    player.Play(3);
    player.LeaveWindows();
  }
  ASSERT_TRUE(GuideSubSystem::Instance()->IsShowingGuide());
  player.Picture("home_lesson");
  player.Tap("ButtonCollectCrad");
  player.Play(3);
  player.Picture("home_album");
  player.TapAt({270, 800});
  player.Play(1);
  player.LeaveWindows();
  CommonUtils::AddRewards(std::vector<ItemData>{{10001, 5}}, {});
  ShowGranted(std::vector<ItemData>{{10001, 5}}, {});
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); }));
  player.Play(1);
  player.Tap("ContinueButton");
  player.Play(1);
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); }));
  player.Play(0.5);
  player.Tap("ContinueButton");
  player.Play(0.4);
  player.Picture("home_cards_fly");
  EXPECT_TRUE(player.Sees("New")) << "the new cards fly to the album's button";
  EXPECT_TRUE(player.Waits([&] { return !player.Sees("New"); }, 2));
}

}  // namespace
