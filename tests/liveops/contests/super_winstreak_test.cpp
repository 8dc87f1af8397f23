#include <gtest/gtest.h>

#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "economy/energy_model.h"
#include "engine/ui/graphic.h"
#include "items/underway.h"
#include "liveops/contests/super_winstreak/super_winstreak.h"
#include "liveops/framework/activity_model.h"
#include "progress/home_param.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/modes/match/match_player.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"

using namespace engine;

namespace {

struct LuckyTrail : testing::Test {
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 61; }}};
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
  EXPECT_EQ(trail.Wins(), 0) << "wins count only after the invitation";
  EntryHost lobby{"ButtonSuperWinStreak"};
  player.Tap("ButtonSuperWinStreak");
  player.Play(1);
  player.Tap("UISuperWinStreakEntrance(Clone)/Root/PlayButton");
  EXPECT_FALSE(trail.PopsUp()) << "the player has already opened the event";
  player.Play(0.8);
  player.Picture("trail_end");
  player.Play(2);
  player.Picture("trail_start");
  player.Tap("UISuperWinStreakMain(Clone)/Root/CloseButton");
  player.Play(1);
  const int64_t coins = Coins();
  Win(4);
  EXPECT_EQ(Coins(), coins + 25) << "the win that reaches the box grants its contents";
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

  const auto level = BeginLevel();
  player.Play(1.1);
  EXPECT_EQ(player.Text("ButtonSuperWinStreak/Stock/Text"), "4") << "the button doesn't show the level as lost";
  EndLevel(level, {}, false);
  EXPECT_EQ(trail.Wins(), 3) << "a lost level leads back to the last box";
  EXPECT_TRUE(trail.HasFallen());
  player.Play(1.1);
  player.Tap("ButtonSuperWinStreak");
  player.Play(2.5);
  player.Picture("trail_fallen");
  EXPECT_FALSE(trail.HasFallen()) << "the fall is shown only once";
  EXPECT_EQ(Coins(), coins + 25);
}

TEST_F(LuckyTrail, OpensEachBoxWhenThePlayerGetsThere) {
  trail.OnPopped();
  Win(6);
  const auto home = [&] { return FindLobbyFeature("SuperWinstreak").prize(LobbyTurn([] {})); };
  const auto boxes = [&] {
    std::string seen;
    for (auto& stone : player.Find("Root/Scroll/Content")->Children())
      if (auto box = stone->Find("Box"); box && box->Active())
        seen += (*box->Get<Image>()->sprite)->name.starts_with("box-open") ? 'o' : '-';
    return seen;
  };
  EXPECT_TRUE(home());
  player.Play(1);
  player.Picture("trail_first_of_two");
  EXPECT_EQ(boxes(), "---");
  player.LeaveWindows();
  EXPECT_TRUE(home());
  player.Play(1);
  player.Picture("trail_second_of_two");
  EXPECT_EQ(boxes(), "o--");
}

TEST_F(LuckyTrail, CompletingAStageStartsTheNextWithoutAFall) {
  trail.OnPopped();
  Win(10);
  EXPECT_TRUE(EnergyModel::Instance()->IsEnergyUnlimited());
  EXPECT_EQ(EnergyModel::Instance()->EnergyUnlimitedLeftShowTime(), 0) << "the last box hasn't been opened yet";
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

TEST(LuckyTrailOfAKilledGame, ShowsItsBoxesOnceAfterTheRestart) {
  std::string save;
  // Continues the last game, looks at the unclaimed boxes, wins some levels and is killed.
  const auto play = [&](int32_t levels) {
    Player player{{.save = [&] {
      GetStorage<StorageTMatch>().mainLevel = 61;
      if (!save.empty()) EXPECT_TRUE(StorageManager::Instance().FromJson(save));
    }}};
    ActivityModel::Instance().Take({FromCalendar("super_winstreak")});
    auto& trail = *SuperWinstreakController::Instance();
    trail.OnPopped();
    std::vector<int32_t> boxes;
    const int64_t coins = Currency::Get().Amount(201);
    while (trail.HasPrize()) boxes.push_back(trail.TakeWalk().to);
    EXPECT_EQ(Currency::Get().Amount(201), coins) << "the boxes were paid when they were reached";
    for (; levels > 0; --levels) PlayLevel();
    save = StorageManager::Instance().ToJson();
    return boxes;
  };
  using Boxes = std::vector<int32_t>;
  EXPECT_EQ(play(3), Boxes());
  EXPECT_EQ(play(0), Boxes{3});
  EXPECT_EQ(play(7), Boxes());
  EXPECT_EQ(play(3), (Boxes{6, 10})) << "the last box ended its stage";
  EXPECT_EQ(play(9 + 14 + 16), Boxes{3});
  EXPECT_EQ(play(0), (Boxes{5, 10, 16})) << "the last box ended the trail";
  EXPECT_EQ(play(0), Boxes());
}

// Returns the save of a game that was killed before the path could show the first box.
static std::string KilledAtABox() {
  Player killed{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 60; }}};
  ActivityModel::Instance().Take({FromCalendar("super_winstreak")});
  SuperWinstreakController::Instance()->OnPopped();
  for (int win = 0; win < 3; ++win) PlayLevel();
  return StorageManager::Instance().ToJson();
}

TEST(LuckyTrailOfAKilledGame, ShowsItsBoxEvenWithoutItsEvent) {
  const std::string save = KilledAtABox();
  Player player{{.save = [&] { ASSERT_TRUE(StorageManager::Instance().FromJson(save)); }}};
  const auto home = FindLobbyFeature("SuperWinstreak").prize;
  EXPECT_TRUE(home({}));
  player.Play(1);
  EXPECT_EQ(player.LeaveWindows(), std::vector<std::string>{"UIGetGradeRewardView"});
  EXPECT_FALSE(home({})) << "the box is shown only once";
  EXPECT_EQ(Currency::Get().Amount(201), ShownAmount(ResourceId::Coin));
}

TEST(LuckyTrailOfAKilledGame, ShowsItsBoxByItselfAtTheNextStart) {
  const std::string save = KilledAtABox();
  MatchPlayer player(60, {.save = [&] {
                       ASSERT_TRUE(StorageManager::Instance().FromJson(save));
                       GetStorage<StorageGlobal>().extension.Set("CanShowCG", "false");
                       GetStorage<StorageGlobal>().story.finishedStory.Add(101);
                     }});
  const auto held = [] { return Currency::Get().Amount(201) - ShownAmount(ResourceId::Coin); };
  EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
  EXPECT_EQ(held(), 25) << "the box's coins aren't counted yet, even before events are known";
  ActivityModel::Instance().Take({FromCalendar("super_winstreak")});
  GoHome(FsmStateType::Launch);
  ASSERT_TRUE(player.Waits([&] { return player.Sees("UISuperWinStreakMain(Clone)"); }));
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ClaimButton"); }));
  EXPECT_EQ(held(), 25);
  player.Picture("trail_next_start");
}
