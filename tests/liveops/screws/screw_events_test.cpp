#include <gtest/gtest.h>

#include <set>

#include <algorithm>
#include <filesystem>

#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "core/utils.h"
#include "economy/energy_model.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"
#include "items/underway.h"
#include "liveops/contests/screw_duel/screw_duel.h"
#include "liveops/contests/screw_ladder/screw_ladder.h"
#include "liveops/contests/screw_race/screw_race.h"
#include "liveops/contests/weekly_challenge/weekly_challenge.h"
#include "liveops/contests/win_streak/win_streak.h"
#include "liveops/framework/activity_model.h"
#include "liveops/offers/screw_chances/ad_ladder.h"
#include "liveops/offers/screw_chances/ad_wheel.h"
#include "liveops/offers/screw_chances/level_chest.h"
#include "liveops/passes/screw_pass/screw_pass.h"
#include "modes/screw/play/screw_lists.h"
#include "net/api_manager.h"
#include "progress/home_param.h"
#include "sdk/ads/ad_logic_manager.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "storage/team.h"
#include "tests/kill.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/both_games.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "tests/play/pops.h"
#include "tests/scripted_platform.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/lists/table_view.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct ScrewEvents : testing::Test {
  Player player{{.nowMs = 1770000000000, .save = [] { GetStorage<StorageScrew>().mainLevel = 30; }}};
  static int64_t Coins() { return Currency::Get().Amount(201); }
  void Win() { PlayScrewLevel(); }
  void Lose() { PlayScrewLevel(false); }
  void Later(int64_t seconds) {
    static_cast<ScriptedPlatform&>(Platform::Get()).startMs += seconds * 1000;
    player.Play(1.1);
  }
  void KnowTheTime() {
    APIManager::Instance().SaveServerTime(uint64_t(Platform::Get().NowMs()));
    player.Play(1.1);
  }
};

}  // namespace

TEST_F(ScrewEvents, WeeklyScrewsCountOnceTheServersTimeIsKnown) {
  auto& week = *ScrewWeeklyChallengeController::Instance();
  Win();
  EXPECT_EQ(GetStorage<StorageScrew>().playerInfo.unclaimedLevelReward.unClaimedWeeklyCount, 24) << "time is unknown";
  KnowTheTime();
  ASSERT_EQ(week.Now(), WeeklyLadder::State::Runs);
  const int64_t coins = Coins();
  Win();
  EXPECT_EQ(GetStorage<StorageScrew>().playerInfo.unclaimedLevelReward.unClaimedWeeklyCount, 0);
  EXPECT_EQ(week.Step(), 2) << "30 of the 48 screws fill the first step";
  EXPECT_EQ(week.Gathered(), 18);
  EXPECT_EQ(Coins(), coins + 50);
  week.TakeGifts();
  EntryHost lobby{{"ButtonStars"}, kScrewPage};
  player.Play(1.1);
  player.Tap("ButtonStars");
  player.Play(1);
  player.Picture("screw_week");
  EXPECT_EQ(player.Text("Root/Bar/Text"), "18/40");
  EXPECT_TRUE(player.Sees("Root/Prize"));
  player.Tap("Root/CloseButton");
  player.Play(1.1);
  EXPECT_EQ(player.Text("ButtonStars/Time"), "18/40");
  EXPECT_TRUE(player.Sees("ButtonStars/Next")) << "the button shows the next gift";
  Later(week.LeftMs() / 1000 - 3600);
  KnowTheTime();
  EXPECT_EQ(player.Text("ButtonStars/Left/Text").substr(0, 2), "59");
}

TEST_F(ScrewEvents, WonScrewsFlyToTheGaugeAtHome) {
  KnowTheTime();
  Win();
  const BothGames both;
  GetStorage<StorageScrew>().curLobbyUIType = 2;
  CommonUtils::OpenLobbyView();
  EXPECT_TRUE(player.Waits([] { return FlySystem::Instance().Root()->ChildCount() >= 8; }, 2));
  player.Play(0.6);
  player.Picture("screw_week_flies");
}

TEST_F(ScrewEvents, WeeklyGiftCountedLateShowsOnTheNextReturn) {
  EntryHost lobby{{"ButtonStars"}, kScrewPage};
  const auto shows = FindLobbyFeature("ScrewWeeklyChallenge").result;
  for (int i = 0; i < 2; ++i) Win();
  EXPECT_FALSE(shows({})) << "the server's time isn't known yet";
  KnowTheTime();
  ASSERT_TRUE(FindLobbyFeature("ScrewWeekItems").result({}));
  bool over = false;
  EXPECT_TRUE(shows(LobbyTurn([&] { over = true; })));
  EXPECT_TRUE(over) << "neither taps nor windows wait for the gift";
  player.Play(1.1);
  player.Picture("screw_week_full");
  EXPECT_EQ(player.Text("ButtonStars/Next/Text"), "50") << "the gauge is full until its gift has flown";
  EXPECT_EQ(player.Text("ButtonStars/Time"), "30/30");
  player.Play(5);
  player.Picture("screw_week_next");
  EXPECT_NE(player.Text("ButtonStars/Next/Text"), "50");
  EXPECT_FALSE(shows({})) << "the gift is shown only once";
}

TEST_F(ScrewEvents, WeeklyGiftOfLivesIsNotCountedBeforeItIsShown) {
  EntryHost lobby{{"ButtonStars"}, kScrewPage};
  KnowTheTime();
  auto& lives = *EnergyModel::Instance();
  ScrewWeeklyChallengeController::Instance()->Add(30 + 40 + 50);  // the third gift is unlimited lives
  EXPECT_GT(lives.EnergyUnlimitedLeftTime(), 0);
  EXPECT_EQ(lives.EnergyUnlimitedLeftShowTime(), 0);
  ASSERT_TRUE(FindLobbyFeature("ScrewWeeklyChallenge").result({}));
  player.Play(1);
  EXPECT_EQ(lives.EnergyUnlimitedLeftShowTime(), 0);
  player.Play(4);
  EXPECT_GT(lives.EnergyUnlimitedLeftShowTime(), 0);
}

// If the player starts the next level before the gift flies, it mustn't fly over the board.
TEST_F(ScrewEvents, WeeklyGiftStaysAtHome) {
  EntryHost lobby{{"ButtonStars"}, kScrewPage};
  KnowTheTime();
  for (int i = 0; i < 2; ++i) Win();
  ASSERT_TRUE(FindLobbyFeature("ScrewWeeklyChallenge").result({}));
  player.Play(1);
  EXPECT_EQ(Underway::Of(ResourceId::Coin), 50);
  player.Find("ButtonStars")->Parent()->SetActive(false);
  player.Play(0.1);
  EXPECT_EQ(Underway::Of(ResourceId::Coin), 0) << "the counters must be right in the level";
  EXPECT_FALSE(player.Waits([] { return ItemsFly(); }, 3));
}

TEST_F(ScrewEvents, WeeklyScrewsCountForAWeekThatBeginsDuringTheLevel) {
  KnowTheTime();
  auto& week = *ScrewWeeklyChallengeController::Instance();
  week.Add(10'000);
  week.TakeGifts();
  ASSERT_EQ(week.Now(), WeeklyLadder::State::Finished);
  const auto level = BeginScrewLevel();
  Later(week.LeftMs() / 1000 + 1);
  KnowTheTime();
  EndScrewLevel(level, true);
  EXPECT_EQ(week.Gathered(), 24);
}

TEST_F(ScrewEvents, EachFullChestBringsOneSpinOfTheWheel) {
  auto& chest = *ScrewLevelChestController::Instance();
  chest.ResetLevelChest();
  EXPECT_EQ(chest.AvailableRewardNum(), 3) << "30 levels fill the chests of 5, 10 and 15 levels";
  EXPECT_EQ(chest.NextRewardRequestLevel(), 45);
  EntryHost lobby{{"ButtonGradeBox"}, kScrewPage};
  player.Play(1.1);
  player.Tap("ButtonGradeBox");
  player.Play(1);
  player.Picture("screw_wheel");
  const auto gifts = chest.Gifts(*chest.CurrentLevelChest());
  player.Tap("PlayButton");
  EXPECT_EQ(chest.AvailableRewardNum(), 2) << "the spin is used at the tap, not after the animation";
  player.Play(1.5);
  player.Picture("screw_wheel_turns");
  const auto marked = [this] {
    int32_t cells = 0;
    for (int32_t i = 1; i <= 8; ++i) cells += player.Sees(Format("Slot{0}/Back", i));
    return cells;
  };
  const auto waits = [&gifts] {
    return std::ranges::any_of(gifts, [](auto& gift) { return Underway::OfItem(gift.id) > 0; });
  };
  player.Play(2);
  player.Picture("screw_wheel_rests");
  EXPECT_EQ(marked(), 1) << "the won prize stays marked for a moment";
  EXPECT_TRUE(waits()) << "the prize isn't counted before it flies";
  EXPECT_EQ(player.Text("Slot1/NumberText"), std::to_string(gifts[0].cnt)) << "the wheel isn't refilled yet";
  player.Play(4.5);
  EXPECT_EQ(marked(), 0);
  EXPECT_FALSE(waits());
  EXPECT_NE(player.Text("Slot1/NumberText"), std::to_string(gifts[0].cnt));
  EXPECT_TRUE(player.Tap("PlayButton"));
  EXPECT_EQ(chest.AvailableRewardNum(), 1);
  player.Play(0.5);
  EXPECT_TRUE(player.Tap("CloseButton")) << "the window can be closed while the wheel turns";
  player.Play(4);
  player.Tap("ButtonGradeBox");
  player.Play(1);
  player.Tap("PlayButton");
  player.Play(8);
  EXPECT_EQ(chest.AvailableRewardNum(), 0);
  EXPECT_TRUE(player.Tap("PlayButton"));
  player.Play(0.3);
  EXPECT_TRUE(player.Sees("Win more screw levels first!")) << "the notice says what brings spins";
}

TEST_F(ScrewEvents, WatchingAVideoSpinsAWheel) {
  player.Play(1);
  ASSERT_TRUE(FindLobbyFeature("ScrewAdWheel").invites({}));
  player.Play(1);
  player.Picture("screw_ad_wheel");
  EXPECT_FALSE(ScrewAdWheel::Instance().TryShowLuckySpinAdPopup({})) << "the wheel doesn't pop up again so soon";
  const auto first = ScrewAdWheel::Instance().Gifts();
  player.Tap("Root/PlayButton");
  player.Play(6.5);
  EXPECT_TRUE(player.Tap("Close"));
  player.Play(4);
  EXPECT_NE(ScrewAdWheel::Instance().Gifts(), first) << "later spins have other prizes";
  player.Picture("screw_ad_wheel_won");
}

TEST_F(ScrewEvents, PassCountsWinsAndLatePaymentsUnlockIt) {
  ActivityModel::Instance().Take({FromCalendar("screw_golden_pass")});
  auto& pass = *ActivityScrewGoldenPassController::Instance();
  ASSERT_TRUE(pass.IsOpen());
  for (int i = 0; i < 5; ++i) Win();
  Lose();
  EXPECT_EQ(pass.Record()->collectPoint, 5);
  EXPECT_EQ(pass.LevelAt(5), 2);
  EntryHost lobby{{"ButtonSeasonPass"}, kScrewPage};
  player.Play(1.1);
  player.Tap("ButtonSeasonPass");
  player.Play(2);
  player.Picture("screw_pass");
  ASSERT_TRUE(player.Tap("Header/Way/Bar"));
  player.Play(1);
  EXPECT_TRUE(player.Sees("UIPassHelp(Clone)"));
  player.LeaveWindows();
  player.Tap("ButtonSeasonPass");
  player.Play(2);
  player.Tap("Gold");
  player.Play(0.3);
  EXPECT_TRUE(player.Sees("Unlock the gold track and it's yours!"));
  const int64_t coins = Coins();
  EXPECT_FALSE(pass.Claim(*pass.Levels()[0], false).empty());
  EXPECT_TRUE(pass.Claim(*pass.Levels()[0], false).empty()) << "the gift is granted only once";
  EXPECT_TRUE(pass.Claim(*pass.Levels()[0], true).empty()) << "the gold track isn't paid yet";
  EXPECT_EQ(Coins(), coins + 15);
  IAPSuccessEvent sale;
  auto row = *GameConfigManager::Instance()->GetShopCfgById(pass.Base().ShopId1);
  ++row.Id;  // as another season sold it
  sale.shop = &row;
  EventDispatcher::Instance().DispatchEventImmediately(std::move(sale));  // paid late, when no window is open
  EXPECT_TRUE(pass.IsBought());
  player.Play(0.5);
  EXPECT_TRUE(player.Sees("It's yours!"));
  EXPECT_GT(player.Find("Header/Way")->Rectangle()->Size().x, 600) << "the bar takes up the buy button's room";
  EXPECT_EQ(pass.Claim(*pass.Levels()[0], true).size(), 1u);
}

TEST_F(ScrewEvents, PointsBeyondTheLastPassLevelBringRepeatedGifts) {
  ActivityModel::Instance().Take({FromCalendar("screw_golden_pass")});
  auto& pass = *ActivityScrewGoldenPassController::Instance();
  pass.Record()->collectPoint = pass.Levels().back()->Point + 19;  // each repeated gift costs 8 points
  EntryHost lobby{{"ButtonSeasonPass"}, kScrewPage};
  player.Play(1.1);
  player.Tap("ButtonSeasonPass");
  player.Play(3);
  EXPECT_TRUE(player.Sees("19/8")) << "the points count even before the track is unlocked";
  auto list = player.Find("Root/List")->Get<TableView>();
  const auto last = int32_t(pass.Levels().size());
  list->ReloadData(TableView::ReloadType::ScrollToCorrection, last);
  player.TapAt(player.PixelsOf(*list->GetCell(last)->node()->Find("Gold")));
  player.Play(0.3);
  EXPECT_TRUE(player.Sees("Unlock the gold track and it's yours!"));
  EXPECT_TRUE(pass.ClaimRepeating().empty());
  pass.Record()->isBuy = true;
  EXPECT_FALSE(pass.ClaimRepeating().empty());
  player.Play(0.2);
  EXPECT_TRUE(player.Sees("3/8"));
}

TEST_F(ScrewEvents, APassThatIsOverIsNotShownToNewcomers) {
  auto season = FromCalendar("screw_golden_pass");
  season.end = season.start + 1;
  ActivityModel::Instance().Take({season});
  auto& pass = *ActivityScrewGoldenPassController::Instance();
  for (int32_t level : {5, 30}) {  // the player reaches the pass's level in the time for rewards
    GetStorage<StorageScrew>().mainLevel = level;
    EXPECT_FALSE(pass.IsShown()) << level;
  }
}

TEST_F(ScrewEvents, ContentsOfAPassBoxAreNotCutOff) {
  ActivityModel::Instance().Take({FromCalendar("screw_golden_pass")});
  auto& pass = *ActivityScrewGoldenPassController::Instance();
  pass.Record()->collectPoint = pass.Record()->lastShowPoint = 13;  // a box comes next
  for (auto* level : pass.Levels()) pass.Claim(*level, false);      // and nothing else can be claimed
  EntryHost lobby{{"ButtonSeasonPass"}, kScrewPage};
  player.Play(1.1);
  player.Tap("ButtonSeasonPass");
  player.Play(3);
  ASSERT_TRUE(player.Tap("Gold/Box"));
  player.Play(0.3);
  player.Picture("screw_pass_box");
  EXPECT_TRUE(player.Sees("Root/Bubble")) << "inside the list, the bubble would be cut off";
  ASSERT_TRUE(player.Drag("Gold/Box", {0, 300}));
  EXPECT_FALSE(player.Sees("Root/Bubble")) << "scrolling closes the bubble";
}

TEST_F(ScrewEvents, ARaceGoesOnWhileTheGameIsClosedAndPaysOnce) {
  ActivityModel::Instance().Take({FromCalendar("screw_seal_speed_race")});
  auto& race = *ActivityScrewSealSpeedRaceController::Instance();
  {
    EntryHost lobby{{"ButtonSealSprint"}, kScrewPage};
    player.Play(1.1);
    player.Tap("ButtonSealSprint");
    player.Play(1);
    player.Picture("screw_races");
    EXPECT_TRUE(player.Sees("Free gift"));
    player.Tap("PlayButton");
    player.Play(1);
    player.Tap("ContinueButton");
    EXPECT_TRUE(player.Waits([&] { return player.Sees("Lanes"); }));
    player.Play(0.9);
    player.Picture("screw_race_joins");
    player.Play(1);
    EnergyModel::Instance()->SetEnergyUnlimitedTime(0);  // ends what the free gift brought
    EnergyModel::Instance()->SetEnergy(0);
    player.Tap("Root/PlayButton");
    player.Play(1);
    EXPECT_TRUE(player.Tap("Root/CloseButton"));
    player.Play(1);
    EXPECT_TRUE(player.Sees("Lanes")) << "closing the offer of lives leads back to the race";
    player.Tap("Root/CloseButton");
    player.Play(1);
  }
  EXPECT_TRUE(race.InRace());
  EXPECT_FALSE(race.BeginRace()) << "only one race runs at a time";
  EXPECT_EQ(race.Runners().size(), 5u);
  const int64_t coins = Coins();
  for (int i = 0; i < 3; ++i) Win();
  EXPECT_TRUE(race.Record()->isSuccess);
  EntryHost lobby{{"ButtonSealSprint"}, kScrewPage};
  player.Play(1.1);
  player.Tap("ButtonSealSprint");
  player.Play(0.8);
  player.Picture("screw_race_runs");
  player.Play(1);
  player.Picture("screw_race");
  EXPECT_EQ(Coins(), coins + 50);
  EXPECT_TRUE(race.Settle().empty()) << "the race pays only once";
  EXPECT_EQ(race.Number(), 2);
  ASSERT_TRUE(race.BeginRace());
  Later(24 * 3600);
  race.CatchUpRobots();
  EXPECT_TRUE(race.Record()->hasWinner) << "the robots go on while the game is closed";
  EXPECT_TRUE(race.Settle().empty());
  EXPECT_EQ(race.Number(), 2) << "a lost race is repeated";
}

TEST_F(ScrewEvents, UnseenRaceResultIsPaidWithTheNextRun) {
  auto run = FromCalendar("screw_seal_speed_race");
  ActivityModel::Instance().Take({run});
  auto& race = *ActivityScrewSealSpeedRaceController::Instance();
  ASSERT_TRUE(race.BeginRace());
  Win();
  EXPECT_FALSE(FindLobbyFeature("ScrewSealSpeedRace").prize({})) << "a race without a winner isn't a prize";
  for (int i = 0; i < 2; ++i) Win();
  const int64_t coins = Coins();
  run.rewardEnd += 1000;  // listed again, as after a start
  ActivityModel::Instance().Take({run});
  EXPECT_TRUE(race.InRace()) << "the result hasn't been shown yet";
  EXPECT_TRUE(race.CheckForNews());
  EXPECT_EQ(Coins(), coins);
  run.id += "_next";
  for (int i = 0; i < 2; ++i) {
    run.end += 1000;
    ActivityModel::Instance().Take({run});
  }
  EXPECT_EQ(Coins(), coins + 50) << "the race pays only once";
  EXPECT_FALSE(race.InRace());
}

TEST_F(ScrewEvents, AnUndecidedRaceEndsWithItsEvent) {
  auto run = FromCalendar("screw_seal_speed_race");
  run.end = uint64_t(Platform::Get().NowMs()) + 60'000;
  ActivityModel::Instance().Take({run});
  auto& race = *ActivityScrewSealSpeedRaceController::Instance();
  ASSERT_TRUE(race.BeginRace());
  Win();
  EXPECT_TRUE(race.CheckForNews());
  EXPECT_EQ(FindScrewPanels(LevelMoment::Standing).size(), 1u);
  Later(60);
  EXPECT_FALSE(race.CheckForNews());
  EXPECT_TRUE(FindScrewPanels(LevelMoment::Standing).empty());
}

TEST_F(ScrewEvents, ThreeRacersLeaveLanesFreeBetweenThem) {
  ActivityModel::Instance().Take({FromCalendar("screw_seal_speed_race")});
  auto& race = *ActivityScrewSealSpeedRaceController::Instance();
  race.Record()->raceLevel = 2;
  ASSERT_TRUE(race.BeginRace());
  UIViewSystem::Instance()->Open("UIScrewSealSpeedRaceMainPopUp");
  player.Play(2);
  std::set<float> places;
  auto lanes = player.Find("Lanes");
  for (size_t i = 0; i < lanes->ChildCount(); ++i) places.insert(lanes->Child(i)->Position().x);
  EXPECT_EQ(places, (std::set<float>{-320, 0, 320}));
}
// Their lanes draw together towards the flag.
TEST_F(ScrewEvents, NamesOfNeighboursInTheRaceDontCoverEachOther) {
  ActivityModel::Instance().Take({FromCalendar("screw_seal_speed_race")});
  auto& race = *ActivityScrewSealSpeedRaceController::Instance();
  ASSERT_TRUE(race.BeginRace());
  GetStorage<StorageTeam>().playerName = "Marigold Butterfly";
  auto record = race.Record();
  record->myScore = record->myAniScore = 2;
  for (size_t i = 0; i < record->robotList.Count(); ++i) {
    record->robotList[i]->name = "Bramble" + std::to_string(i);
    record->robotList[i]->score = record->robotList[i]->aniScore = 2;
  }
  UIViewSystem::Instance()->Open("UIScrewSealSpeedRaceMainPopUp");
  player.Play(2);
  auto lanes = player.Find("Lanes");
  struct Place {
    Vec2 at;
    float width;
  };
  std::vector<Place> names;
  for (size_t i = 0; i < lanes->ChildCount(); ++i) {
    if (!lanes->Child(i)->ActiveSelf()) continue;
    auto name = lanes->Child(i)->Find<Label>("Below/Name");
    names.push_back(
        {lanes->ToLocal(name->node()->WorldPosition()).xy(), name->Block().Size().x * lanes->Child(i)->Scale().x});
  }
  ASSERT_EQ(names.size(), 5u);
  std::ranges::sort(names, {}, [](auto& name) { return name.at.x; });
  for (size_t i = 1; i < names.size(); ++i) {
    const auto &left = names[i - 1], &right = names[i];
    EXPECT_TRUE(right.at.x - left.at.x > (left.width + right.width) / 2 || std::abs(right.at.y - left.at.y) > 20) << i;
  }
}

TEST_F(ScrewEvents, StreakCountsTheLevelInWhichItsEventOpens) {
  const auto level = BeginScrewLevel();
  ActivityModel::Instance().Take({FromCalendar("screw_win_streak_60")});
  EndScrewLevel(level, true);
  EXPECT_EQ(ActivityScrewWinStreak60Controller::Instance()->Wins(), 1);
  Lose();
  EXPECT_FALSE(FindLobbyFeature("ScrewWinStreak60").prize({})) << "a lost streak isn't a prize";
}
TEST_F(ScrewEvents, ALongStreakLadderScrollsToThePresentGift) {
  auto run = FromCalendar("screw_win_streak_60");
  std::string gifts;
  for (int i = 1; i <= 30; ++i)
    gifts += Format(R"({0}{{"RewardLevel": {1}, "RewardID": [1], "RandomRewardCnt": [5]}})", i > 1 ? "," : "", i);
  run.tables = R"({"base": [{"OpenLevel": 1}], "rewards": [)" + gifts + "]}";
  ActivityModel::Instance().Take({run});
  for (int i = 0; i < 24; ++i) Win();
  EntryHost lobby{{"ButtonWitchWinStreak"}, kScrewPage};
  player.Play(1.1);
  player.Tap("ButtonWitchWinStreak");
  player.Play(2.5);
  const Ref<Node> present = player.Find("24/25"), list = player.Find("Root/Nodes");
  ASSERT_TRUE(present && list);
  EXPECT_TRUE(list->Rectangle()->Area().Contains(list->ToLocal(present->WorldPosition()).xy()));
  player.LeaveWindows();
  for (int i = 0; i < 6; ++i) Win();
  player.Play(1.1);
  player.Tap("ButtonWitchWinStreak");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ClaimButton"); }));
  player.Play(1);
  player.Tap("ClaimButton");
  player.Play(3);
  player.Tap("ContinueButton");
  player.Play(2);
  player.Picture("screw_ladder_done");
  EXPECT_TRUE(player.Sees("All done!"));
  player.Tap("UIWitchWinStreakMain(Clone)/Root/PlayButton");
  player.Play(1);
  EXPECT_FALSE(player.Sees("UIWitchWinStreakMain(Clone)"));
}
TEST_F(ScrewEvents, LostLevelEndsTheStreakButKeepsReachedGifts) {
  ActivityModel::Instance().Take({FromCalendar("screw_win_streak_60")});
  auto& ladder = *ActivityScrewWinStreak60Controller::Instance();
  for (int i = 0; i < 6; ++i) Win();
  EXPECT_EQ(ladder.Wins(), 6);
  EntryHost lobby{{"ButtonWitchWinStreak"}, kScrewPage};
  player.Play(1.1);
  player.Tap("ButtonWitchWinStreak");
  player.Play(0.65);
  player.Picture("screw_ladder_climbs");
  const int64_t before = Coins();
  player.Play(2.5);
  player.Picture("screw_ladder_opens");
  EXPECT_EQ(Coins(), before + 30) << "the gift that was just reached opens by itself";
  player.LeaveWindows();
  for (int i = 0; i < 4; ++i) Win();
  const auto level = BeginScrewLevel();
  EXPECT_EQ(ladder.Wins(), 10) << "the level still shows the streak";
  EXPECT_EQ(GetStorage<StorageScrewActivity>().screwWinStreak60.At(0).second->winLevel, 0) << "lost if the game ends";
  EndScrewLevel(level, false);
  EXPECT_EQ(ladder.Wins(), 0);
  EXPECT_EQ(ladder.Shown(), 10) << "the window shows the fall from ten wins";
  player.Play(1.1);
  player.Tap("ButtonWitchWinStreak");
  player.Play(1);
  player.Picture("screw_ladder_falls");
  player.Play(3);
  player.Picture("screw_ladder");
  const int64_t coins = Coins();
  EXPECT_EQ(ladder.Claim().size(), 2u) << "reached gifts can still be claimed";
  EXPECT_EQ(Coins(), coins + 40);
  EXPECT_TRUE(ladder.Claim().empty());
}

TEST_F(ScrewEvents, ADuelCountsTriesAndPaysItsWinnerOnce) {
  ActivityModel::Instance().Take({FromCalendar("screw_wave_duel")});
  auto& duel = *ActivityScrewWaveDuelController::Instance();
  EntryHost lobby{{"ButtonWaveDuel"}, kScrewPage};
  player.Play(1.1);
  player.Tap("ButtonWaveDuel");
  player.Play(1);
  player.Tap("Root/PlayButton");
  player.Play(1.5);
  player.Picture("screw_duel_search");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Root/PlayButton"); }, 5));
  player.Tap("Root/CloseButton");
  player.Play(1.1);
  EXPECT_TRUE(player.Sees("0:0"));
  EXPECT_TRUE(player.Sees("2h 59m")) << "the button shows the score and the time that is left";
  Win();
  Lose();
  Win();
  EXPECT_EQ(duel.Record()->currentPlayBox, 3 + 2);
  UIViewSystem::Instance()->Open("UIScrewWaveDuelCollectPopup");
  player.Play(1.5);
  player.Picture("screw_duel_collect");
  EXPECT_EQ(duel.LastBoxes(), 0) << "each win is reported only once";
  player.Tap("Root/ContinueButton");
  player.Play(1);
  player.Tap("ButtonWaveDuel");
  player.Play(1);
  player.Picture("screw_duel");
  duel.Record()->currentPlayBox = 1000;
  Later(3 * 3600);
  EXPECT_EQ(duel.Now(), ActivityScrewWaveDuelController::State::Result);
  const int64_t coins = Coins();
  EXPECT_FALSE(duel.Settle().empty());
  EXPECT_EQ(Coins(), coins + 150);
  EXPECT_TRUE(duel.Settle().empty());
}

// The rival takes 900 or 1080 s for the next boxes. If this were drawn again at each look, the longer wait would never
// happen. The rival must not get faster because of the player's lead either. Otherwise players who win six levels would
// mostly win the duel if they close the game afterwards, but lose it if they stay.
TEST_F(ScrewEvents, NeitherALeadNorOpeningADuelOftenHurriesTheRival) {
  ActivityModel::Instance().Take({FromCalendar("screw_wave_duel")});
  auto& duel = *ActivityScrewWaveDuelController::Instance();
  ASSERT_TRUE(duel.Begin());
  auto record = duel.Record();
  std::set<int64_t> waits;
  for (int round = 0; round < 10; ++round) {
    record->currentRobotBox = 0;
    record->currentPlayBox = 18;
    const int64_t since = std::stoll(*record->lastAddRobotBoxTime);
    while (std::to_string(since) == *record->lastAddRobotBoxTime) {
      static_cast<ScriptedPlatform&>(Platform::Get()).startMs += 5000;
      duel.CatchUpRobot();
    }
    waits.insert(std::stoll(*record->lastAddRobotBoxTime) - since);
  }
  EXPECT_EQ(waits, (std::set<int64_t>{900'000, 1080'000}));
}

// The same event as the triple match's win streak, but with screw levels.
TEST_F(ScrewEvents, SevenWinsInARowPayAPrize) {
  ActivityModel::Instance().Take({FromCalendar("screw_win_streak")});
  auto& climb = *ActivityScrewWinStreakController::Instance();
  EntryHost lobby{{"ButtonWinStreak"}, kScrewPage};
  player.Play(1.1);
  player.Tap("ButtonWinStreak");
  player.Play(1);
  player.Picture("screw_climb");
  player.Tap("Root/PlayButton");
  player.Play(1);
  ASSERT_TRUE(climb.IsInChallenge());
  const int64_t coins = Coins();
  for (int i = 0; i < 7; ++i) Win();
  EXPECT_EQ(Coins(), coins + climb.MyPrize());
  EXPECT_FALSE(climb.StartChallenge());
  Later(86400);
  ASSERT_TRUE(climb.StartChallenge()) << "one climb a day is possible";
  Win();
  Lose();
  EXPECT_FALSE(climb.IsInChallenge());
  EXPECT_EQ(climb.Record()->level, 1);
}

// The first and the eighth video of a day each bring a gift.
namespace {
struct VideosOfADay : Player {
  VideosOfADay(const std::string& save, int32_t watched)
      : Player({.nowMs = 1770000000000,
                .save =
                    [=] {
                      GetStorage<StorageScrew>().mainLevel = 30;
                      auto& today = GetStorage<StorageGlobal>().ad;
                      today.resetStateTime = Utils::GetTomorrowTimestamp();
                      today.rewardWatchCount.Set(int32_t(eAdReward::ScrewBonusAd), watched);
                    },
                .preferences = save}) {}
  void Begin() {
    ASSERT_TRUE(Waits([] { return AdLogicManager::Instance().ShouldShowRV(eAdReward::ScrewBonusAd, false); }, 70));
    ScrewAdLadder::Instance().Watch().Detach();
    Play(1);
  }
  void ComesHome() { FindLobbyFeature("ScrewAdLadder").onReturnHome(FsmParamDecoration(FsmStateType::Login)); }
  static int64_t Has(int32_t resource) { return Currency::Get().Amount(resource); }
};
std::string NewSave(const char* name = "screw_videos") {
  const std::string path = testing::TempDir() + name;
  for (const char* file : {"", "-wal", "-shm"}) std::filesystem::remove(path + file);
  return path;
}
}  // namespace

TEST(ScrewVideos, LastGiftArrivesAfterAKillDuringItsVideo) {
  const std::string save = NewSave(), killed = NewSave("screw_videos_killed");
  {
    VideosOfADay player(save, 7);
    player.Begin();
    player.ComesHome();
    EXPECT_EQ(player.Has(2002), 0) << "the video is still playing";
    CopyAsKilled(save, killed);
    player.Tap("Close");
    player.Play(1);
  }
  VideosOfADay player(killed, 8);
  EXPECT_FALSE(ScrewAdLadder::Instance().IsOpen());
  player.ComesHome();
  player.ComesHome();
  EXPECT_EQ(player.Has(2002), 1);
  EXPECT_TRUE(Pops("EarlierRuns")) << "the player is told about the gift";
}
TEST(ScrewVideos, SkippedVideosGiftComesWithTheNextOne) {
  const std::string save = NewSave();
  int64_t coins = 0;
  {
    VideosOfADay player(save, 0);
    coins = player.Has(201);
    player.Begin();
    player.Tap("Close");
    player.Play(1);
    EXPECT_EQ(player.Has(201), coins);
    EXPECT_EQ(ScrewAdLadder::Instance().ToNext(), std::pair(0, 1));
  }
  VideosOfADay player(save, 1);
  player.ComesHome();
  EXPECT_EQ(player.Has(201), coins) << "a skipped video brings no gift by itself";
  player.Begin();
  player.Play(5.5);
  player.Tap("Close");
  player.Play(1);
  EXPECT_EQ(player.Has(201), coins + 30);
}
