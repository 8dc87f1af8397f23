#include <gtest/gtest.h>

#include "engine/platform/platform.h"
#include "tests/play/player.h"
#include "ui/leave_game.h"
#include "ui/notices/notice.h"
#include "ui/view_system.h"

TEST(LeavingTheGame, AsksForConfirmation) {
  Player player;
  int stays = 0;
  CookingDataUtils::Instance().OpenQuitGame({&CookingDataUtils::Instance(), [&] { ++stays; }});
  player.Play(0.6);
  player.Picture("quit");
  player.Tap("NoButton");
  player.Play(0.6);
  EXPECT_EQ(stays, 1);
  EXPECT_FALSE(engine::Platform::Get().QuitAsked());
  CookingDataUtils::Instance().OpenQuitGame();
  player.Play(0.6);
  player.Tap("YesButton");
  player.Play(0.1);
  EXPECT_TRUE(engine::Platform::Get().QuitAsked());
}

TEST(LeavingTheGame, ReturningToTheLoginKeepsNoticesOpen) {
  Player player;
  auto views = UIViewSystem::Instance();
  views->Open<NoticeController>(NoticeController::Sample());
  views->Open<TopNoticeController>(NoticeController::Sample());
  views->Open<UnfulfilledPaymentsNoticeController>(NoticeController::Sample());
  CookingDataUtils::Instance().BackToLogin();
  player.Play(0.6);
  EXPECT_EQ(views->OpenViews().size(), 2u);
  EXPECT_FALSE(views->Get<UnfulfilledPaymentsNoticeController>());
}
