#include <gtest/gtest.h>

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/game.h"
#include "items/rewards.h"
#include "lobby/guide/guide_sub_system.h"
#include "progress/home_param.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"
#include "ui/rewards/reward_views.h"

namespace {

TEST(DailyAtHome, TheAlbumIsShownAndCardsFlyThere) {
  Player player({.save = [] {
    GetStorage<StorageTMatch>().mainLevel = 24;
    auto& guide = GetStorage<StorageGlobal>().guide;
    for (auto& row : GameConfigManager::Instance()->GuideList())
      if (row.Id != 1601) guide.guideFinished.Set(row.GuideId, row.GuideId);
    for (int32_t world : {1, 2}) guide.worldIntroFinished.Set(world, true);
  }});
  AddStates(Main::Game()->Fsm());
  GoHome(FsmStateType::Login);
  player.Play(3);
  player.LeaveWindows();
  ASSERT_TRUE(player.Waits([] { return GuideSubSystem::Instance()->IsShowingGuide(); }));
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
  EXPECT_TRUE(player.Sees("New")) << "they are on their way to the button";
  EXPECT_TRUE(player.Waits([&] { return !player.Sees("New"); }, 2));
}

}  // namespace
