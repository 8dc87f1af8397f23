#include <unistd.h>

#include <algorithm>
#include <filesystem>

#include "core/debug_options.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/services/currency_service.h"
#include "core/services/next_level_service.h"
#include "core/services/server_time_service.h"
#include "economy/energy_model.h"
#include "engine/data/preferences.h"
#include "engine/platform/platform.h"
#include "liveops/collect/chests/chests.h"
#include "liveops/contests/screw_race/screw_race.h"
#include "liveops/framework/activity_model.h"
#include "lobby/chests/level_chest_model.h"
#include "lobby/lobby_task_system.h"
#include "lobby/show_later.h"
#include "net/api_manager.h"
#include "progress/home_param.h"
#include "progress/level_result.h"
#include "progress/special_level_model.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "tests/kill.h"
#include "tests/liveops/calendar.h"
#include "tests/modes/match/match_player.h"
#include "tests/play/both_games.h"
#include "ui/notices/notice.h"

using namespace engine;

namespace {

// Goes from the lobby into a level and home again, like a player.
struct Road : MatchPlayer {
  explicit Road(int32_t level, Scenario scenario = {}) : MatchPlayer(level, std::move(scenario)) {
    EnergyModel::Instance()->SetEnergyFull();
    GetStorage<StorageGlobal>().guide.worldIntroFinished.Set(1, true);
    GoHome(FsmStateType::Login);
    Arrives();
  }
  bool AtHome() { return Main::Game()->IsInDecoration() && Sees("LevelButton"); }
  void Arrives() {
    EXPECT_TRUE(Waits([&] { return AtHome(); }, 15));
    Play(6);  // what the lobby shows by itself
  }
  // Closes offers and lessons like a player, until the level can be started.
  void ToThePlayButton() {
    for (int i = 0; i < 8 && !Sees("Root/GoldenHatGroup"); ++i) {
      Picture("lobby" + std::to_string(i));
      if (Sees("Got it!"))
        Tap("Got it!");
      else if (Sees("Root/CloseButton"))
        Tap("Root/CloseButton");
      else
        Tap("LevelButton");
      Play(1);
    }
    ASSERT_TRUE(Sees("Root/GoldenHatGroup"));
  }
  Ref<Match> Enter() {
    ToThePlayButton();
    Picture("prepare");
    Tap("Root/PlayButton");
    TapAt(PixelsOf(*Root()));  // an impatient second tap
    EXPECT_TRUE(Waits([] { return Match::Current() && Match::Current()->Rules().Begun(); }, 15));
    Play(1.5);
    return Match::Current();
  }
  // Wins the level and goes home, where the stars still fly.
  void WinsAndGoesHome() {
    Match::Current()->Win();
    ASSERT_TRUE(Waits([&] { return Sees("Well done!"); }));
    Play(1.2);
    Tap("Continue");
    ASSERT_TRUE(Waits([&] { return AtHome(); }, 15));
    Play(1);
  }
};

TEST(LevelRoad, LeadsFromTheLobbyThroughALevelAndHome) {
  Road player(3);
  const int64_t lives = Currency::Get().Amount(301), stars = Currency::Get().Amount(501);
  auto match = player.Enter();
  ASSERT_TRUE(match);
  EXPECT_EQ(match->Data()->level, 3);
  EXPECT_EQ(std::ranges::count_if(Camera::All(), [](auto* camera) { return *camera->clears; }), 1)
      << "a second camera that clears the screen would erase the tray";
  EXPECT_EQ(Currency::Get().Amount(301), lives - 1);
  player.Win();
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Well done!"); }));
  player.Play(1.2);
  player.Picture("won");
  player.Tap("Continue");
  player.TapAt({270, 480});
  player.Arrives();
  player.Picture("home_again");
  EXPECT_EQ(Currency::Get().Amount(301), lives) << "a won level costs no life";
  EXPECT_GT(Currency::Get().Amount(501), stars);
  EXPECT_FALSE(LevelResult::Waiting()) << "all rewards are booked";
  EXPECT_FALSE(Match::Current());
  // The next one, given up at once.
  match = player.Enter();
  ASSERT_TRUE(match);
  EXPECT_EQ(match->Data()->level, 4);
  player.Tap("Root/TOPGroup/Halt");
  player.Play(0.5);
  player.Tap("Quit");
  player.Play(0.5);
  player.Tap("Leave");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Not this time"); }));
  player.Play(0.5);
  player.Tap("Root/CloseButton");
  player.TapAt({270, 480});
  player.Arrives();
  EXPECT_EQ(Currency::Get().Amount(301), lives - 1);
  EXPECT_EQ(GetStorage<StorageTMatch>().mainLevel, 4);
}

TEST(LevelRoad, WonChallengeShowsItsCardsInTheLobby) {
  Road player(30, {.save = [] {
                GetStorage<StorageGlobal>().specialLevel.currentStage = 1;
                GetStorage<StorageGlobal>().crazyBox.canClaim = true;
              }});
  APIManager::Instance().SaveServerTime(ServerTime::Get().NowMs());
  TMatchSpecialLevelModel::Instance()->EnterGame();
  ASSERT_TRUE(player.Waits([] { return Match::Current() && Match::Current()->Rules().Begun(); }, 15));
  Match::Current()->Win();
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Well done!"); }));
  player.Play(1);
  player.Picture("won_challenge");
  player.Tap("Continue");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("New cards!"); }, 15));
  EXPECT_EQ(GetStorage<StorageGlobal>().collectCard.cards.Count(), 2u);
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Collect"); }));
  player.Play(0.5);
  player.Tap("Collect");
  player.Play(1);
  EXPECT_TRUE(player.Sees("UICrazyBoxMain(Clone)")) << "a full capsule opens after the cards";
  EXPECT_TRUE(player.AtHome());
  EXPECT_EQ(GetStorage<StorageTMatch>().mainLevel, 30);
}

// Otherwise the lobby's list would take it for a won level, and offer the next one or something to buy.
TEST(LevelRoad, NothingOpensAfterALostChallenge) {
  Road player(30, {.save = [] { GetStorage<StorageGlobal>().specialLevel.currentStage = 1; }});
  player.LeaveWindows();
  TMatchSpecialLevelModel::Instance()->EnterGame();
  ASSERT_TRUE(player.Waits([] { return Match::Current() && Match::Current()->Rules().Begun(); }, 15));
  Match::Current()->Lose(LevelStop::Left);
  player.Arrives();
  EXPECT_EQ(player.LeaveWindows(), std::vector<std::string>());
}

// Locked mini-games and events on both pages lead to a level of the triple match.
TEST(LevelRoad, ReturnsToTheLobbyPageOfItsOwnGame) {
  const BothGames both;
  Road player(12);
  player.LeaveWindows();
  ASSERT_TRUE(player.Tap("UINavigationBar/Root/ScrewGameMain"));
  player.Play(2);
  player.LeaveWindows();
  ASSERT_TRUE(NextLevel::Get().Open());
  player.Play(1);
  ASSERT_TRUE(player.Tap("Root/PlayButton"));
  ASSERT_TRUE(player.Waits([] { return Match::Current() && Match::Current()->Rules().Begun(); }, 15));
  Match::Current()->Win();
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Well done!"); }));
  player.Play(1.2);
  player.Tap("Continue");
  player.Arrives();
  EXPECT_TRUE(player.Sees("Level 13"));
}

TEST(LevelRoad, NextLevelOpensByItselfUnlessAButtonIsTapped) {
  constexpr std::pair<const char*, bool> kTaps[] = {{"WorldUI/Map", false},
                                                    {"UINavigationBar/Root/Main", false},
                                                    {"ButtonSet", true},
                                                    {"UINavigationBar/Root/Shop", true}};
  for (auto& [tap, opens] : kTaps) {
    Road player(18, {.save = [] { Currency::Get().Add(501, 50, {}); }});  // so that building is nothing new
    ASSERT_TRUE(player.Enter());
    player.WinsAndGoesHome();
    player.TapAt(player.PixelsOf(*player.Find(tap)));
    player.Play(5);
    player.Picture("stars_flew");
    EXPECT_EQ(player.Sees("Root/GoldenHatGroup"), !opens) << tap;
  }
}

TEST(LevelRoad, FullChestOpensAfterTheSettingsButBeforeTheNextLevel) {
  const std::pair<std::string, bool> ways[] = {
      {"", false}, {"LevelButton", false}, {"LevelButton", true}, {"ButtonSet", false}};
  for (auto& [tap, goesShopping] : ways) {
    Road player(18);
    ASSERT_TRUE(player.Enter());
    ActivityModel::Instance().Take({FromCalendar("collect_coin")});
    while (!CollectCoinController::Instance()->CanClaim()) PressDebugOption("ActivityCollectCoin_AddTenCoin");
    player.WinsAndGoesHome();
    if (!tap.empty()) player.TapAt(player.PixelsOf(*player.Find(tap)));
    player.Play(5);
    if (tap == "ButtonSet") {
      ASSERT_TRUE(player.Sees("UISetting(Clone)"));
      player.Tap("UISetting(Clone)/Root/CloseButton");
      player.Play(0.6);
      EXPECT_FALSE(player.Sees("Coin Chest")) << "the player has a moment to tap something else";
      player.Play(2);
    }
    player.Picture("chest_after_stars");
    EXPECT_TRUE(player.Sees("Coin Chest")) << tap;
    for (const char* button : {"ClaimButton", "ContinueButton"}) EXPECT_TRUE(player.TapSoon(button));
    player.Play(0.5);
    if (goesShopping) EXPECT_TRUE(player.Tap("UINavigationBar/Root/Shop"));  // while the chest's items fly
    const bool level = player.Waits([&] { return player.Sees("Root/GoldenHatGroup"); }, 5);
    EXPECT_EQ(level, tap == "LevelButton" && !goesShopping) << tap;  // otherwise the stars are for building
  }
}

TEST(LevelRoad, NewBoosterLeadsOnToTheLevelWhoseButtonWasTapped) {
  Road player(5);
  ASSERT_TRUE(player.Enter());
  player.WinsAndGoesHome();
  player.TapAt(player.PixelsOf(*player.Find("LevelButton")));
  EXPECT_TRUE(player.TapSoon("Root/GetButton"));
  EXPECT_TRUE(player.Waits([&] { return player.Sees("Root/GoldenHatGroup"); }));
}

TEST(LevelRoad, AnnouncedEventLeadsOnToTheLevelWhoseButtonWasTappedUnlessThePlayerJoinsIt) {
  for (const bool joins : {false, true}) {
    Road player(60, {.save = [] { GetStorage<StorageGlobal>().removeAd.removeAd = true; }});
    ASSERT_TRUE(player.Enter());
    ActivityModel::Instance().Take({FromCalendar(joins ? "dig_treasure" : "super_winstreak")});
    EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);  // after which events are announced
    player.WinsAndGoesHome();
    player.TapAt(player.PixelsOf(*player.Find("LevelButton")));
    EXPECT_TRUE(player.TapSoon("UIPortraitReward(Clone)/ContinueButton"));
    if (joins) {
      EXPECT_TRUE(player.TapSoon("UIDigTreasureEntrance(Clone)/Root/PlayButton"));
      EXPECT_TRUE(player.TapSoon("UIDigTreasureMain(Clone)/Root/CloseButton"));
    } else {
      EXPECT_TRUE(player.TapSoon("UISuperWinStreakEntrance(Clone)/Root/PlayButton"));  // which only closes it
    }
    EXPECT_EQ(player.Waits([&] { return player.Sees("Root/GoldenHatGroup"); }, 5), !joins);
  }
}

TEST(LevelRoad, DeclinedLevelDoesntOpenAgain) {
  Road player(18, {.save = [] { Currency::Get().Add(501, 50, {}); }});  // so that building is nothing new
  ASSERT_TRUE(player.Enter());
  ActivityModel::Instance().Take({FromCalendar("collect_coin")});
  while (!CollectCoinController::Instance()->CanClaim()) PressDebugOption("ActivityCollectCoin_AddTenCoin");
  Preferences::Get().SetInt("Lobby.LessonWaits", 0);  // as on the second return after a login
  player.WinsAndGoesHome();
  for (const char* button : {"ClaimButton", "ContinueButton", "LevelButton"}) EXPECT_TRUE(player.TapSoon(button));
  player.Play(3);  // the chest's items have landed
  EXPECT_TRUE(player.TapSoon("Root/CloseButton"));
  player.Play(3);
  EXPECT_FALSE(player.Sees("Root/GoldenHatGroup"));
}

// The screw game's next level starts only if the player taps its button.
struct ScrewRoad : BothGames, Road {
  ScrewRoad()
      : Road(18, {.save = [] {
               GetStorage<StorageScrew>().mainLevel = 30;  // its events have begun
               GetStorage<StorageScrew>().removeAd.removeAd = true;
             }}) {
    LeaveWindows();
    EXPECT_TRUE(Tap("UINavigationBar/Root/ScrewGameMain"));
    Play(2);
    LeaveWindows();
    Main::Game()->Fsm().ChangeState(FsmStateType::ScrewGame, nullptr, true);
    Play(3);
  }
  void GoesHomeAndTapsTheNextLevel() {
    GetStorage<StorageScrew>().playerInfo.unclaimedLevelReward.unClaimedCoinCount = 40;
    GoHome(FsmStateType::ScrewGame);
    ASSERT_TRUE(Waits([&] { return AtHome(); }, 15));
    Play(0.7);
    TapAt(PixelsOf(*Find("LevelButton")));  // while the coins fly
    TapAt(PixelsOf(*Find("MainBg1")));      // impatiently, beside the buttons
  }
};

TEST(LevelRoad, ScrewLevelStartsAfterThePrizesThatCameInItsWay) {
  const ItemData coins{1, 50}, cards{10001, 2};
  for (auto& [prize, opensSettings] : {std::pair{coins, false}, {cards, false}, {coins, true}}) {
    ScrewRoad player;
    ShowLater(std::vector{prize});
    player.GoesHomeAndTapsTheNextLevel();
    ASSERT_TRUE(player.Waits([&] { return player.Sees("Collect"); }));
    OpenNotice({.text = "&key.UI_store_common_offlineerr_text"});
    player.Play(0.5);  // notices ignore taps that come too early
    ASSERT_TRUE(player.Tap("Notice(Clone)/Root/CloseButton"));
    player.Play(0.5);
    ASSERT_TRUE(player.TapSoon("Collect"));
    if (prize.id == cards.id) {
      ASSERT_TRUE(player.Waits([&] { return player.Sees("New cards!"); }));
      ASSERT_TRUE(player.TapSoon("Collect"));
    }
    player.Play(0.6);
    if (opensSettings) {
      ASSERT_TRUE(player.TapSoon("ButtonSet"));
      player.Play(0.5);
      ASSERT_TRUE(player.TapSoon("UISetting(Clone)/Root/CloseButton"));
    }
    player.Play(5);
    EXPECT_EQ(Main::Game()->IsInDecoration(), opensSettings) << "the player's latest wish counts";
  }
}

TEST(LevelRoad, ScrewLevelDoesntStartAfterTheEventThatThePlayerChoseInstead) {
  ScrewRoad player;
  ActivityModel::Instance().Take({FromCalendar("screw_seal_speed_race")});
  player.GoesHomeAndTapsTheNextLevel();
  for (const char* button :
       {"UISealSprintNotice(Clone)/Root/PlayButton", "ContinueButton", "UISealSprintMain(Clone)/Root/CloseButton"})
    ASSERT_TRUE(player.TapSoon(button)) << button;
  player.Play(5);
  EXPECT_TRUE(Main::Game()->IsInDecoration());
}

TEST(LevelRoad, ScrewLevelDoesntStartIfThePlayerWasAboutToLeave) {
  ScrewRoad player;
  player.GoesHomeAndTapsTheNextLevel();
  Platform::Get().BackPressed();
  player.Play(0.5);  // the notice ignores taps that come too early
  ASSERT_TRUE(player.Tap("Notice(Clone)/Root/CloseButton"));
  player.Play(5);
  EXPECT_TRUE(Main::Game()->IsInDecoration());
}

TEST(LevelRoad, LivesForTheNextScrewLevelAreOfferedOnce) {
  ScrewRoad player;
  ActivityModel::Instance().Take({FromCalendar("screw_seal_speed_race")});
  auto& race = *ActivityScrewSealSpeedRaceController::Instance();
  ASSERT_TRUE(race.BeginRace());
  ++race.Record()->myScore;
  EnergyModel::Instance()->SetEnergyUnlimitedTime(0);
  EnergyModel::Instance()->SetEnergy(0);
  player.GoesHomeAndTapsTheNextLevel();
  for (const char* button : {"UISealSprintMain(Clone)/Root/PlayButton", "UIOutLives(Clone)/Root/CloseButton",
                             "UISealSprintMain(Clone)/Root/CloseButton"}) {
    ASSERT_TRUE(player.TapSoon(button)) << button;
    player.Play(0.5);  // a second tap at the same place would count as a double tap
  }
  player.Play(4);
  EXPECT_FALSE(UIViewSystem::Instance()->HasPopup());
}

// If the player plays on at once, the chest stays full. But it mustn't hold back everything else on each return.
TEST(LevelRoad, FullChestIsAnnouncedOnceEvenIfThePlayerPlaysOn) {
  Road player(18);
  ASSERT_TRUE(player.Enter());
  kLevelChest.write({LevelChestModel::Instance()->Full(kLevelChest), 0});
  player.WinsAndGoesHome();
  EXPECT_TRUE(LobbyTaskSystem::Instance()->BringsAChest());
  player.TapAt(player.PixelsOf(*player.Find("LevelButton")));
  player.Play(4);
  ASSERT_TRUE(player.Sees("Root/GoldenHatGroup"));
  EXPECT_FALSE(LobbyTaskSystem::Instance()->BringsAChest());
}

TEST(LevelRoad, HatPromisesMoreOnlyIfTheNextWinRaisesItsBonus) {
  for (int32_t wins : {3, 4, 5}) {  // the fourth brings as much as the third
    Road player(60, {.save = [wins] { GetStorage<StorageGlobal>().glodenHatter.winningStreakCnt = wins; }});
    player.ToThePlayButton();
    player.Play(1);
    player.Picture("hat_help_after_" + std::to_string(wins));
    EXPECT_TRUE(player.Sees(wins < 5 ? "x3" : "x5"));
    player.Tap("Root/CloseButton");
    player.Play(1);
    player.Picture("hat_after_" + std::to_string(wins));
    EXPECT_EQ(player.Sees("Win again for more!"), wins == 4);
  }
}

// The game may end at any moment after the last toy.
TEST(LevelRoad, WinIsPaidOnceEvenIfTheGameIsKilled) {
  const std::string kept = testing::TempDir() + "killed_after_a_win" + std::to_string(getpid());
  std::filesystem::remove(kept);
  {
    Road player(3, {.preferences = kept});
    ASSERT_TRUE(player.Enter());
    Match::Current()->Win();
  }
  int64_t stars = 0;
  for (int again = 0; again < 2; ++again) {
    Road player(4, {.preferences = kept});
    if (!again) stars = Currency::Get().Amount(501);
    EXPECT_GT(stars, 0);
    EXPECT_EQ(Currency::Get().Amount(501), stars) << "the stars are granted only once";
  }
  std::filesystem::remove(kept);
}

// After a restart, the list of events arrives only when the level has already been settled.
TEST(LevelRoad, LiveEventsCountAWinWheneverTheGameIsKilled) {
  namespace fs = std::filesystem;
  const fs::path folder = fs::temp_directory_path() / ("wins" + std::to_string(getpid()));
  fs::create_directories(folder);
  const std::string own = folder / "own";
  constexpr int32_t kBags = 710, kCount = 6, kMoments = 10;
  auto moment = [&](int i) { return (folder / std::to_string(i)).string(); };
  int64_t stars = 0;
  {
    Road player(20, {.preferences = own});
    ActivityModel::Instance().Take({FromCalendar("collect_coin")});
    auto match = player.Enter();
    ASSERT_TRUE(match);
    match->Data()->tripleItems[kBags] = kCount;
    match->Win();
    stars = Currency::Get().Amount(501) + match->Data()->stars;
    for (int i = 0; i < kMoments; ++i) {
      CopyAsKilled(own, moment(i));
      if (player.Sees("Well done!") && player.Sees("Continue")) player.Tap("Continue");
      player.Play(i < 5 ? 0.6 : 1.5);
    }
    EXPECT_TRUE(player.AtHome());
  }
  for (int i = 0; i < kMoments; ++i) {
    Road player(21, {.eventsKnown = false, .preferences = moment(i)});
    EXPECT_EQ(Currency::Get().Amount(501), stars) << i;
    ActivityModel::Instance().Take({FromCalendar("collect_coin")});
    EXPECT_EQ(CollectCoinController::Instance()->Gathered(), kCount) << i;
  }
  std::error_code gone;  // the last save's thread may be taking its files away, too
  fs::remove_all(folder, gone);
}

TEST(LevelRoad, RepeatedFailuresSuggestTheClockBoost) {
  Road player(30, {.save = [] {
                GetStorage<StorageTMatch>().mainLevelFailCnt = 4;
                GetStorage<StorageGlobal>().superLight.winCnt = 0;
              }});
  player.ToThePlayButton();
  player.Picture("prepare_stuck");
  EXPECT_TRUE(player.Sees("More time?"));
}

}  // namespace
