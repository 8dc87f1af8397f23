#include <gtest/gtest.h>

#include "core/services/currency_service.h"
#include "liveops/contests/super_winstreak/super_winstreak.h"
#include "liveops/framework/activity_model.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"

using namespace engine;

namespace {

struct LuckyTrail : testing::Test {
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 28; }}};
  SuperWinstreakController& trail = *SuperWinstreakController::Instance();
  LuckyTrail() { ActivityModel::Instance().Take({FromCalendar("super_winstreak")}); }
  void Win(int32_t levels) {
    for (int32_t i = 0; i < levels; ++i) PlayLevel();
  }
  int64_t Coins() { return Currency::Get().Amount(201); }
};

}  // namespace

TEST_F(LuckyTrail, LeadsFromBoxToBoxByTouch) {
  Win(2);
  EXPECT_EQ(trail.Wins(), 0) << "he has yet to hear of it";
  EntryHost lobby{"ButtonSuperWinStreak"};
  player.Tap("ButtonSuperWinStreak");
  player.Play(1);
  player.Tap("UISuperWinStreakEntrance(Clone)/Root/PlayButton");
  EXPECT_FALSE(trail.PopsUp()) << "he has invited himself";
  player.Play(1.1);
  player.Tap("ButtonSuperWinStreak");
  player.Play(0.6);
  player.Picture("trail_end");
  player.Play(2);
  player.Picture("trail_start");
  player.Tap("UISuperWinStreakMain(Clone)/Root/CloseButton");
  player.Play(1);
  const int64_t coins = Coins();
  Win(4);
  EXPECT_EQ(Coins(), coins + 50) << "the box is his with the win that reaches it";
  player.Play(1.1);
  player.Tap("ButtonSuperWinStreak");
  player.Play(1);
  player.Picture("trail_walk");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ClaimButton"); }));
  player.Play(1);
  player.Picture("trail_prize");
  player.Tap("ClaimButton");
  player.Play(3);
  player.Tap("ContinueButton");
  player.Play(2);

  PlayLevel({}, false);
  EXPECT_EQ(trail.Wins(), 3) << "back to the last box";
  EXPECT_TRUE(trail.HasFallen());
  player.Play(1.1);
  player.Tap("ButtonSuperWinStreak");
  player.Play(2.5);
  player.Picture("trail_fallen");
  EXPECT_FALSE(trail.HasFallen()) << "shown once";
  EXPECT_EQ(Coins(), coins + 50);
}

TEST_F(LuckyTrail, ANewStageBeginsWithoutAFallAndTheLastOneEndsIt) {
  trail.PopsUp();
  Win(10);
  EXPECT_EQ(trail.Record()->currentStage, 2);
  EXPECT_EQ(trail.Wins(), 0);
  EXPECT_FALSE(trail.HasFallen());
  PlayLevel({}, false);
  EXPECT_FALSE(trail.HasFallen()) << "there was nothing to lose";
  Win(12 + 14 + 16);
  EXPECT_FALSE(trail.IsOpen());
  int32_t boxes = 0;
  for (; trail.HasPrize(); ++boxes) EXPECT_FALSE(trail.TakeWalk().prize.empty());
  EXPECT_EQ(boxes, 12);
}
