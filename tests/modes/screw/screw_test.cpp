#include <gtest/gtest.h>

#include "config/feature_config_managers.h"
#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/composition.h"
#include "core/debug_options.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/screw.h"
#include "core/game.h"
#include "core/services/currency_service.h"
#include "economy/energy_model.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"
#include "engine/ui/touch.h"
#include "liveops/contests/screw_race/screw_race.h"
#include "liveops/contests/win_streak/win_streak.h"
#include "liveops/framework/activity_model.h"
#include "lobby/guide/guide_sub_system.h"
#include "modes/screw/play/screw_level.h"
#include "net/api_manager.h"
#include "net/protocol/brimwell_bi.pb.h"
#include "progress/home_param.h"
#include "sdk/ads/ad_logic_manager.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/built_content.h"
#include "tests/liveops/calendar.h"
#include "tests/modes/screw/screw_player.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

TEST(ScrewLevels, HaveReadableFilesAndEnoughTime) {
  Player player;
  auto tables = ScrewGameConfigManager::Instance();
  auto check = [](auto& row) {
    constexpr size_t kUnhurried = 2;  // seconds for a screw
    SCOPED_TRACE(row.Id);
    auto file = LoadAsset<TextAsset>(Format("ScrewGame/Config/ss_{0}", row.LevelId));
    ASSERT_TRUE(file);
    ScrewPlan plan, half;
    EXPECT_EQ(ReadScrewPlan(file->Text(), plan), "");
    EXPECT_NE(ReadScrewPlan(file->Text().substr(0, file->Text().size() / 2), half), "");
    if (row.IsTimeLevel) EXPECT_GE(size_t(row.TimeLimit), kUnhurried * plan.screws.size());
  };
  for (auto& row : tables->ScrewLevelsList()) check(row);
  for (auto& row : tables->ScrewLoopLevelsList()) check(row);
}

TEST(ScrewLevels, AreWonByTouchAndUnlockTheNextOne) {
  for (int32_t index : {1, 2, 3, 12}) {
    ScrewPlayer player(index);
    const auto screws = player.Start()->Plan().screws.size();
    player.Picture(Format("screws_{0}", index));
    player.Win();
    player.Picture("screws_won");
    EXPECT_EQ(GetStorage<StorageScrew>().records.At(0).second->actions.Count(), screws)
        << "every tap is recorded, including the last one";
    EXPECT_TRUE(player.Sees("Root/GetButton"));
    EXPECT_EQ(ScrewMainLevel(), index + 1);
    EXPECT_TRUE(player.Tap("Root/GetButton"));
    EXPECT_TRUE(player.Waits([] { return Main::Game()->IsInDecoration(); }));
  }
}

// A window may be maximised at home or during a level.
TEST(ScrewLevels, FitTheScreenAfterItsSizeChanges) {
  const auto first = [](float larger) {
    ScrewPlayer player(12);
    SetScreenSize(ScreenSize() * larger);
    return player.Start()->GetBoard().OnScreen(0) / larger;
  };
  EXPECT_LT((first(2) - first(1)).Length(), 1);

  const auto beside = [](Vec2 before, Vec2 now) {  // the board: a button that belongs to it
    ScrewPlayer player(12);
    SetScreenSize(before);
    player.Start();
    SetScreenSize(now);
    player.Play(0.1);
    return player.PixelsOf(*player.Root()->FindDeep("AddSlot"));
  };
  EXPECT_LT((beside({520, 1200}, {1104, 1200}) - beside({1104, 1200}, {1104, 1200})).Length(), 1);

  ScrewPlayer player(12);
  auto& board = player.Start()->GetBoard();
  SetScreenSize({1920, 1080});
  player.Play(0.1);
  const float seen = 2 * board.GetCamera()->half_height * 1920 / 1080;
  EXPECT_GE(board.node()->Find<SpriteRenderer>("Back")->Size().x, seen - 0.01f)
      << "the wooden background must fill the window";

  SetScreenSize({400, 1150});
  player.Play(0.1);
  const float half = 5.7f;  // of the tray
  for (float x : {-half, half}) {
    const float at = board.GetCamera()->WorldToScreen({x, 0, 0}).x;
    EXPECT_TRUE(at > 0 && at < 400) << at;
  }
}

// Screws are smaller than thumbs, which touch 3 mm beside them on a phone that is 65 mm wide.
TEST(ScrewLevels, TapBesideAScrewTakesTheNearestOne) {
  ScrewPlayer player(2);
  auto level = player.Start();
  int32_t screw = 0;
  while (!level->Rules().MayTake(screw)) ++screw;
  player.TapAt(level->GetBoard().OnScreen(screw) - Vec2{ScreenSize().x * 3 / 65, 0});
  EXPECT_TRUE(level->Rules().Taken(screw));
}

TEST(ScrewLevels, WinIsSavedWithTheLastTap) {
  ScrewPlayer player(2);
  EnergyModel::Instance()->SetEnergyUnlimitedTime(3600'000);  // no life comes back, which would save at once
  player.Start();
  auto& store = StorageManager::Instance();
  store.SaveToLocal();
  const float interval = store.LocalInterval();
  store.SetLocalInterval(1e6f);
  player.Win();
  store.ReadFromLocal();  // as after a game that was killed
  store.SetLocalInterval(interval);
  EXPECT_EQ(ScrewMainLevel(), 3);
}

// A full area loses at once; coins bring two slots, and the level goes on from where it stood.
TEST(ScrewLevels, LostLevelContinuesForCoins) {
  ScrewPlayer player(12);
  auto& purse = Currency::Get();
  purse.Add(201, 5000, {});
  auto level = player.Start();
  player.FillArea();
  player.Picture("screws_lost");
  const int32_t price = level->ContinuePrice();
  const int64_t before = purse.Amount(201);
  EXPECT_TRUE(player.Tap("Root/KeepingButton"));
  player.Play(1);
  EXPECT_EQ(purse.Amount(201), before - price);
  EXPECT_EQ(level->Rules().State(), ScrewGameState::InProgress);
  EXPECT_EQ(level->Rules().Slots(), 7);
  EXPECT_GT(level->Rules().FreeInArea(), 0);
}

// The counters at home to which items fly are hidden during a level.
TEST(ScrewLevels, BeginWithoutWhatStillFliesAtHome) {
  ScrewPlayer player(16);
  GoHome(FsmStateType::ScrewGame);
  ASSERT_TRUE(player.Waits([] { return Main::Game()->IsInDecoration(); }));
  FlySystem::Instance().FlyItem(kCoinItem, 50, Ref<Node>());
  EXPECT_TRUE(ItemsFly());
  Main::Game()->Fsm().ChangeState(FsmStateType::ScrewGame, nullptr, true);
  ASSERT_TRUE(player.Waits([] { return bool(ScrewLevel::Current()); }, 2));
  EXPECT_FALSE(ItemsFly());
}

// Page after page, the player sees what giving up costs. Then a life is lost, and the player may try again.
TEST(ScrewLevels, GivingUpFirstShowsWhatWillBeLost) {
  ScrewPlayer player(20);
  APIManager::Instance().SaveServerTime(1'770'000'000'000);  // so the week begins, too
  player.Play(1.1);
  ActivityModel::Instance().Take({FromCalendar("screw_win_streak")});
  ASSERT_TRUE(ActivityScrewWinStreakController::Instance()->StartChallenge());
  const int64_t lives = Currency::Get().Amount(301);
  auto level = player.Start();
  player.FillArea();
  player.Picture("screws_offers");
  EXPECT_TRUE(player.Tap("Root/CloseButton"));
  player.Play(0.5);
  player.Picture("screws_stake_week");
  EXPECT_TRUE(player.Sees(Format("Screws that wouldn't count for Screw Week: {0}", level->Rules().TakenCount())));
  EXPECT_TRUE(player.Tap("Root/CloseButton"));
  player.Play(0.5);
  player.Picture("screws_stake");
  EXPECT_FALSE(player.Sees("Root/ExitButton")) << "the loss of the streak must be shown first";
  EXPECT_TRUE(player.Tap("Root/CloseButton"));
  EXPECT_TRUE(player.Waits([&] { return player.Sees("Root/ContinueButton"); }));
  player.Play(2.5);
  player.Picture("screws_fall");
  EXPECT_TRUE(player.Tap("Root/ContinueButton"));
  EXPECT_TRUE(player.Waits([&] { return player.Sees("Root/ExitButton"); }));
  player.Play(0.5);
  player.Picture("screws_again");
  EXPECT_TRUE(player.Tap("Root/ExitButton"));
  EXPECT_TRUE(player.Waits([&] { return ScrewLevel::Current() && ScrewLevel::Current() != level; }));
  EXPECT_EQ(Currency::Get().Amount(301), lives - 2);
  level = player.Begin();
  player.TapOne(true) || player.TapOne(false);
  EXPECT_EQ(level->Rules().TakenCount(), 1) << "the new level's screws can be tapped";
}
// Each window that may end a level shows how far everybody has come in the race.
TEST(ScrewLevels, ShowTheRaceWhenLeavingAndWinning) {
  ScrewPlayer player(21);
  ActivityModel::Instance().Take({FromCalendar("screw_seal_speed_race")});
  auto& race = *ActivityScrewSealSpeedRaceController::Instance();
  ASSERT_TRUE(race.BeginRace());
  race.Record()->robotList[1]->score = 2;
  player.Start();
  UIViewSystem::Instance()->Open("UIConfirmLeaveLevelPopup_ScrewGame");
  player.Play(1);
  player.Picture("screws_race_leave");
  for (auto robot : race.Record()->robotList) EXPECT_TRUE(player.Sees(*robot->name));
  EXPECT_TRUE(player.Sees("2/3"));
  player.Tap("Root/Buttons/StayButton");
  player.Play(1);
  player.Win();
  player.Picture("screws_race_won");
  EXPECT_TRUE(player.Sees("1/3"));
}
TEST(ScrewLevels, RevivePackPaysForContinuing) {
  ScrewPlayer player(20);
  auto level = player.Start();
  player.FillArea();
  player.Picture("screws_offers");
  EXPECT_TRUE(player.Sees("UIReviveGift(Clone)/BuyButton"));
  Currency::Get().Add(2001, 8, {});
  auto& bus = EventDispatcher::Instance();
  bus.DispatchEventImmediately(IAPSuccessEvent{.shop = GameConfigManager::Instance()->GetShopCfgById(1000501).get()});
  bus.DispatchEventImmediately(EventName::ScrewBuyReviveGiftPackSuccess);
  const int64_t coins = Currency::Get().Amount(201);
  player.Tap("Root/KeepingButton");
  player.Play(1);
  EXPECT_EQ(FlySystem::Instance().Root()->ChildCount(), 0u) << "only the pack lets its boosters fly to the bar";
  EXPECT_EQ(level->Rules().State(), ScrewGameState::InProgress);
  EXPECT_EQ(Currency::Get().Amount(201), coins);
}
// The screws are booked with the last tap, in addition to those that wait until the server has told the time.
TEST(ScrewLevels, WinAddsScrewsToTheWeeklyChallenge) {
  ScrewPlayer player(17);
  auto& waiting = GetStorage<StorageScrew>().playerInfo.unclaimedLevelReward;
  waiting.unClaimedWeeklyCount = 7;
  auto level = player.Start();
  PressDebugOption("WinScrewLevel");
  player.Play(2.5);
  player.Picture("screws_won_events");
  EXPECT_EQ(waiting.unClaimedWeeklyCount, 7 + level->Played().screws);
}

// The clock runs on during the question whether to leave, and stops during a pause.
TEST(ScrewLevels, LeavingEndsTheStreakAndOnlyAPauseStopsTheClock) {
  ScrewPlayer player(28);
  auto level = player.Start();
  EXPECT_TRUE(player.Tap("Root/Halt"));
  player.Play(0.5);
  player.Picture("screws_pause");
  float left = level->SecondsLeft();
  player.Play(2);
  EXPECT_EQ(level->SecondsLeft(), left);
  EXPECT_TRUE(player.Tap("Root/QuitButton"));
  player.Play(2);
  player.Picture("screws_leave");
  EXPECT_LT(level->SecondsLeft(), left - 1);
  EXPECT_TRUE(player.Tap("Root/Buttons/StayButton"));
  player.Play(0.5);
  EXPECT_TRUE(player.Tap("Root/Halt"));
  player.Play(0.5);
  player.Tap("Root/QuitButton");
  player.Play(0.5);
  GetStorage<StorageScrew>().playerInfo.currentWinStreak = 4;
  EXPECT_TRUE(player.Tap("Root/Buttons/ExitButton"));
  EXPECT_TRUE(player.Waits([] { return Main::Game()->IsInDecoration(); }));
  EXPECT_EQ(GetStorage<StorageScrew>().playerInfo.currentWinStreak, 0);
}

// A level with a time limit pauses in the background. Its pause window doesn't open over another window.
TEST(ScrewLevels, TimedLevelPausesWhenTheGameGoesToTheBackground) {
  for (int32_t index : {12, 28}) {
    ScrewPlayer player(index);
    auto level = player.Start();
    const float left = level->SecondsLeft();
    auto putAway = [&] {
      for (bool away : {true, false}) Platform::Get().Paused(away);
      player.Play(1);
    };
    putAway();
    EXPECT_EQ(player.Sees("Root/QuitButton"), index == 28);
    if (index != 28) continue;
    EXPECT_NEAR(level->SecondsLeft(), left, 0.1f);
    player.Tap("Root/QuitButton");
    player.Play(0.5);
    putAway();
    EXPECT_TRUE(player.Sees("Root/Buttons/StayButton"));
    EXPECT_FALSE(player.Sees("Root/QuitButton")) << "the pause window must not open over another one";
  }
}
// Changes in the settings, which open from the pause window, also show in that window.
TEST(ScrewLevels, PauseWindowShowsChangedSettings) {
  ScrewPlayer player(7);
  player.Start();
  player.Tap("Root/Halt");
  player.Play(0.5);
  EXPECT_FALSE(player.Sees("Root/Switches/Music/Off"));
  player.Tap("Root/Settings");
  player.Play(0.7);
  player.Tap("Music");
  player.Tap("Language");
  player.Play(0.7);
  player.Tap("Deutsch");
  player.Play(0.5);
  auto follow = [&](const char* window) {
    player.Play(0.7);
    EXPECT_TRUE(player.Text("UserText").starts_with("Spieler-ID:")) << window;
  };
  player.Tap("CloseButton");
  follow("settings");
  player.Tap("CloseButton");
  follow("pause");
  EXPECT_TRUE(player.Sees("Root/Switches/Music/Off"));
  LocalizationManager::Instance().SetCurrentLocale("en");
}
// The last screw fills the area while the player is leaving and an event shows its window.
TEST(ScrewLevels, LeavingPreventsTheOfferToContinue) {
  ScrewPlayer player(20);
  APIManager::Instance().SaveServerTime(1'770'000'000'000);
  player.Play(1.1);
  ActivityModel::Instance().Take({FromCalendar("screw_win_streak")});
  ASSERT_TRUE(ActivityScrewWinStreakController::Instance()->StartChallenge());
  auto level = player.Start();
  while (level->Rules().FreeInArea() > 1) {
    player.TapOne(false);
    player.Play(1);
  }
  player.TapOne(false);
  level->Leave();
  EXPECT_FALSE(player.Waits([&] { return player.Sees("Root/KeepingButton"); }, 3));
  EXPECT_EQ(level->TimesLost(), 1) << "leaving and losing at once count as one";
  EXPECT_TRUE(player.Tap("Root/ContinueButton"));
  EXPECT_TRUE(player.Waits([] { return Main::Game()->IsInDecoration(); }));
}
// Shows what the lost level has cost, not what a life costs now.
TEST(ScrewLevels, RetryWindowShowsWhetherTheLevelCostALife) {
  for (bool endless : {false, true}) {
    ScrewPlayer player(12);
    if (endless) EnergyModel::Instance()->SetEnergyUnlimitedTime(3'000);
    player.Start();
    if (!endless) EnergyModel::Instance()->SetEnergyUnlimitedTime(3600'000);
    player.Play(2);
    UIViewSystem::Instance()->Open("UITryAgainPopup_ScrewGame");
    player.Play(0.5);
    EXPECT_EQ(player.Sees("Root/Life/LoseLifeGroup"), !endless);
  }
}

// The player gets two of it even before reading the text, and is then shown where to tap.
TEST(ScrewLevels, NewBoosterComesWithALesson) {
  ScrewPlayer player(5, false);
  const int64_t had = Currency::Get().Amount(2001);
  Main::Game()->Fsm().ChangeState(FsmStateType::ScrewGame, nullptr, true);
  ASSERT_TRUE(player.Waits([&] { return player.Sees("Root/TipText"); }));
  EXPECT_EQ(Currency::Get().Amount(2001), had + 2);
  player.Play(0.5);
  player.Picture("screws_new_booster");
  player.Tap("Root/PlayButton");
  ASSERT_TRUE(player.Waits([] { return GuideSubSystem::Instance()->IsShowingGuide(); }));
  player.Play(2);
  player.Picture("screws_lesson");
  player.Tap("Root/Boosters/ExtraSlotButton");
  player.Play(0.5);
  EXPECT_EQ(ScrewLevel::Current()->Rules().Slots(), 6);
  EXPECT_FALSE(GuideSubSystem::Instance()->IsShowingGuide());
  EXPECT_TRUE(GuideSubSystem::Instance()->IsFinished("GUIDE_301"));
}
TEST(ScrewLevels, HammerLessonBreaksTheTopPanel) {
  ScrewPlayer player(10, false);
  auto level = player.Start();
  ASSERT_TRUE(player.Waits([] { return GuideSubSystem::Instance()->GetCurGuideId() == "GUIDE_302"; }));
  player.Play(1);
  player.Tap("Root/Boosters/BreakBodyButton");
  ASSERT_TRUE(player.Waits([] { return GuideSubSystem::Instance()->GetCurGuideId() == "GUIDE_303"; }));
  player.Play(0.7);
  player.Picture("screws_strike");
  auto panel = GuideSubSystem::Instance()->GetTarget(GuideTargetType::ScrewLevel10Tar);
  ASSERT_TRUE(panel);
  player.TapAt(level->GetBoard().GetCamera()->WorldToScreen(panel->WorldPosition()).xy());
  player.Play(2);
  EXPECT_FALSE(panel);
  EXPECT_FALSE(GuideSubSystem::Instance()->IsShowingGuide());
  EXPECT_EQ(level->Rules().State(), ScrewGameState::InProgress);
}

// If the question whether to leave has covered a lesson twice, the lesson ends.
TEST(ScrewLevels, HammerLessonEndsAfterGoingBackTwice) {
  ScrewPlayer player(10, false);
  auto level = player.Start();
  auto& guides = *GuideSubSystem::Instance();
  ASSERT_TRUE(player.Waits([&] { return guides.GetCurGuideId() == "GUIDE_302"; }));
  player.Play(1);
  for (int press = 0; press < 4; ++press) Platform::Get().BackPressed(), player.Play(1);  // asks, closes, twice
  for (int steps = 0; steps < 10 && guides.IsShowingGuide(); ++steps) player.FollowsLesson(), player.Play(1);
  EXPECT_FALSE(guides.IsShowingGuide()) << "this lesson is still shown: " << guides.GetCurGuideId();
  player.Win();
  EXPECT_TRUE(level->Won());
}

// Records what is reported to statistics about a try.
struct Listener : AnalyticsService {
  std::vector<brimwell_bi::BiEventBrimwell_ScrewLevelInfo> records;
  void SendEvent(const google::protobuf::Message& payload) override {
    if (auto* record = dynamic_cast<const brimwell_bi::BiEventBrimwell_ScrewLevelInfo*>(&payload))
      records.push_back(*record);
  }
};
TEST(ScrewLevels, StatisticsRecordTheStartAndEndOfATry) {
  ScrewPlayer player(12);
  Listener listener;
  Service<AnalyticsService> listens(&listener);
  Currency::Get().Add(201, 5000, {});
  auto level = player.Start();
  ASSERT_EQ(listener.records.size(), 1u);
  EXPECT_EQ(listener.records[0].level_result(), "enter");
  EXPECT_EQ(listener.records[0].initial_nail_count(), level->Plan().screws.size());
  EXPECT_EQ(listener.records[0].enter_time(), 1u);
  player.FillArea();
  player.Tap("Root/KeepingButton");
  player.Play(1);
  player.FillArea();
  const auto taken = uint32_t(level->Rules().TakenCount());
  player.Tap("Root/CloseButton");
  player.Play(1);
  ASSERT_EQ(listener.records.size(), 2u);
  auto& end = listener.records[1];
  EXPECT_EQ(end.level_result(), "fail");
  EXPECT_EQ(end.fail_reason(), 1u);
  EXPECT_EQ(end.no_grid_respawn_count(), 1u);
  EXPECT_EQ(end.bonusslot(), 2u);
  EXPECT_EQ(end.collection_count(), taken);
  EXPECT_EQ(end.excess_nail_count(), end.initial_nail_count() - taken);
  auto& days = GetStorage<StorageScrew>().playerTrack.playerTrackInfos;
  ASSERT_EQ(days.Count(), 1u);
  EXPECT_EQ(days[0]->enterScrewCount, 1);
}

TEST(ScrewLevels, MissingLevelCostsNoLife) {
  ScrewPlayer player(12);
  const int64_t lives = Currency::Get().Amount(301);
  auto wish = std::make_shared<FsmParamScrewGame>();
  wish->LevelId = 9999;
  Main::Game()->Fsm().ChangeState(FsmStateType::ScrewGame, wish, true);
  EXPECT_TRUE(player.Waits([] { return Main::Game()->IsInDecoration(); }));
  EXPECT_TRUE(player.Sees("No Exits LevelId:9999, please restart game!!!!!!"));
  EXPECT_EQ(Currency::Get().Amount(301), lives);
  EXPECT_EQ(player.TakeFaults(), 1);
}

TEST(ScrewLevels, VideoForASlotIsOfferedAfterTwoLosses) {
  AdLogicManager::Instance().SkipRewardAd = true;
  for (int32_t lost : {1, 2}) {
    ScrewPlayer player(16);
    auto& counts = GetStorage<StorageScrew>().playerInfo.records.GetOrAdd(16)->failedInfo;
    counts.Set("PlayCount", 9);
    counts.Set("CollectableArea", 1);
    if (lost > 1) counts.Set("Timer", 1);
    auto level = player.Start();
    player.Picture("screws_video_slot");
    EXPECT_EQ(player.Sees("Root/AddSlot"), lost > 1);
    if (lost > 1) player.Tap("Root/AddSlot");
    player.Play(0.5);
    EXPECT_EQ(level->Rules().Slots(), lost > 1 ? 6 : 5);
    EXPECT_FALSE(player.Sees("Root/AddSlot"));
    level->Leave();
    EXPECT_EQ(level->TimesLost(), lost + 1) << "giving up counts, too";
  }
  AdLogicManager::Instance().SkipRewardAd = false;
}

// Players who have run out of a booster can get one for a video.
TEST(ScrewLevels, VideoGrantsABooster) {
  ScrewPlayer player(16);
  auto& purse = Currency::Get();
  purse.Cost(2003, int32_t(purse.Amount(2003)), {});
  GetStorage<StorageTMatch>().mainLevel = 20;  // videos are only offered to players who have come this far
  player.Start();
  EXPECT_TRUE(player.Tap("Root/Boosters/TwoTaskButton"));
  player.Play(0.6);
  AdLogicManager::Instance().SkipRewardAd = true;
  EXPECT_TRUE(player.Tap("Root/Offers/AdsButton"));
  player.Play(0.6);
  AdLogicManager::Instance().SkipRewardAd = false;
  EXPECT_EQ(purse.Amount(2003), 1);
}

TEST(ScrewLevels, SlotCanBeAddedWhileTheNextBoxComes) {
  ScrewPlayer player(16);
  Currency::Get().Add(2001, 1, {});
  auto level = player.Start();
  while (!level->Rules().RowMoves() && player.TapOne(true))
    player.Waits([&] { return level->Rules().Quiet() || level->Rules().RowMoves(); }, 2);
  ASSERT_TRUE(level->Rules().RowMoves());
  EXPECT_TRUE(player.Tap("Root/Boosters/ExtraSlotButton"));
  EXPECT_EQ(level->Rules().Slots(), 6);
  EXPECT_TRUE(player.Waits([&] { return level->Rules().Quiet(); }, 2));
  EXPECT_EQ(level->Rules().Box(), 1);
}
TEST(ScrewLevels, TapOnAGreyBoosterSaysWhy) {
  ScrewPlayer player(16);
  Currency::Get().Add(2001, 5, {});
  auto level = player.Start();
  for (int taps = 0; taps < 3; ++taps) {
    EXPECT_FALSE(player.Sees("You can't use more of these in this level."));
    player.Tap("Root/Boosters/ExtraSlotButton");
    player.Play(1);
  }
  player.Picture("screws_all_slots");
  EXPECT_TRUE(player.Sees("You can't use more of these in this level."));
  EXPECT_EQ(level->Rules().Slots(), 7);
  player.Play(2);
  Currency::Get().Add(2003, 2, {});
  for (int taps = 0; taps < 2; ++taps) {
    EXPECT_FALSE(player.Sees("Two boxes are open already."));
    player.Tap("Root/Boosters/TwoTaskButton");
    player.Play(1);
  }
  player.Picture("screws_two_boxes");
  EXPECT_TRUE(player.Sees("Two boxes are open already."));
}
TEST(ScrewLevels, BoostersAreDeductedOnlyWhenUsed) {
  ScrewPlayer player(16);
  auto& purse = Currency::Get();
  for (int32_t booster : {2001, 2002, 2003}) purse.Add(booster, 5 - purse.Amount(booster), {});
  auto level = player.Start();
  const Vec2 slot = player.PixelsOf(*player.Find("Root/Boosters/ExtraSlotButton"));
  for (int taps = 0; taps < 2; ++taps) player.TapAt(slot), player.Play(0.2);
  EXPECT_EQ(level->Rules().Slots(), 6) << "a double tap uses only one booster";
  EXPECT_EQ(purse.Amount(2001), 4);
  EXPECT_TRUE(player.Tap("Root/Boosters/TwoTaskButton"));
  player.Play(0.5);
  EXPECT_TRUE(level->Rules().TwoBoxes());
  EXPECT_EQ(purse.Amount(2003), 4);
  // A hammer that is put away costs nothing.
  EXPECT_TRUE(player.Tap("Root/Boosters/BreakBodyButton"));
  player.Picture("screws_hammer");
  EXPECT_TRUE(player.Tap("Root/Halt"));
  player.Play(0.5);
  EXPECT_TRUE(player.Tap("Root/PlayButton")) << "the level can be paused while the hammer is chosen";
  player.Play(0.5);
  EXPECT_TRUE(player.Tap("Root/Hammer/ButtonClose"));
  EXPECT_EQ(purse.Amount(2002), 5);
  EXPECT_TRUE(player.Tap("Root/Boosters/BreakBodyButton"));
  const auto panel = int32_t(level->Plan().panels.size()) - 1;
  auto node = level->GetBoard().Bodies().Panel(panel);
  ASSERT_TRUE(node);
  EXPECT_TRUE(player.TapAt(level->GetBoard().GetCamera()->WorldToScreen(node->WorldPosition()).xy()));
  player.Play(0.6);
  player.Picture("screws_shatter");
  player.Play(1);
  EXPECT_FALSE(level->GetBoard().Bodies().Panel(panel));
  EXPECT_EQ(purse.Amount(2002), 4);
  EXPECT_EQ(level->Rules().State(), ScrewGameState::InProgress);
}

TEST(ScrewLevels, TimeoutLosesTheLevelAndCoinsAddTime) {
  ScrewPlayer player(28);
  Currency::Get().Add(201, 5000, {});
  auto level = player.Start();
  ASSERT_GT(level->SecondsLeft(), 10);
  player.Picture("screws_clock");
  player.Play(level->SecondsLeft() + 1.5);
  EXPECT_EQ(level->Rules().Reason(), LevelFailReason::Timer);
  EXPECT_TRUE(player.Tap("Root/KeepingButton"));
  player.Play(1);
  EXPECT_EQ(level->Rules().State(), ScrewGameState::InProgress);
  EXPECT_NEAR(level->SecondsLeft(), 60, 1.5f);
}

// A panel swings over the key of the very lock that holds it.
TEST(ScrewRules, DeadlockLosesTheLevelAndContinuingResolvesIt) {
  UseBuiltContent();
  auto plan = std::make_shared<ScrewPlan>();
  plan->layers = 2;
  plan->panels = {{1, 1, ColorType::Blue, {0, 0}, {1, 1}, 0, {{-1.1f, 0}, {1.1f, 0}}}};
  plan->screws = {
      {1, 0, {-1.1f, -2.2f}, ColorType::Red}, {2, 1, {-1.1f, 0}, ColorType::Red}, {3, 1, {1.1f, 0}, ColorType::Red}};
  plan->blockers = {{ScrewBlocker::LockBlocker, 1, 0, {0}}};
  plan->boxes = {{ColorType::Red, {ScrewShape::Phillips, ScrewShape::Phillips, ScrewShape::Phillips}}};
  auto board = Node::Make("Board");
  auto bodies = New<ScrewBodies>(plan, board);
  auto rules = New<ScrewRules>(plan, bodies);
  bodies->Rested.Add({rules.get(), [&](int32_t) { rules->PanelsRest(); }});
  bodies->StepBy(0.4f);
  auto take = [&](int32_t screw) {
    ASSERT_EQ(rules->Take(screw).size(), 1u) << screw;
    rules->Landed(screw);
    for (int i = 0; i < 100; ++i) bodies->StepBy(0.1f);
  };
  take(2);
  EXPECT_EQ(rules->State(), ScrewGameState::Fail);
  EXPECT_EQ(rules->Reason(), LevelFailReason::LockFailed);
  rules->Continue();
  take(1);
  take(0);
  EXPECT_EQ(rules->State(), ScrewGameState::Win);
  DestroyNow(board);
}

// There is room for only one of the two screws on a rope. The other one is tapped while the next box takes its screws
// from the area.
TEST(ScrewRules, ScrewLeftBehindByItsRopeTakesOneSlot) {
  UseBuiltContent();
  auto plan = std::make_shared<ScrewPlan>();
  for (auto [color, count] : {std::pair{ColorType::Red, 1u}, {ColorType::Green, 4u}, {ColorType::Blue, 2u}}) {
    plan->boxes.push_back({color, std::vector<ScrewShape>(count)});
    plan->screws.insert(plan->screws.end(), count, {.color = color});
  }
  plan->blockers = {{ScrewBlocker::ConnectBlocker, 5, 0, {6}}, {ScrewBlocker::ConnectBlocker, 6, 0, {5}}};
  auto board = Node::Make("Board");
  auto bodies = New<ScrewBodies>(plan, board);
  auto rules = New<ScrewRules>(plan, bodies);
  for (int32_t screw : {1, 2, 3, 4}) {
    rules->Take(screw);
    rules->Landed(screw);
  }
  rules->Take(0);
  EXPECT_EQ(rules->Take(5).size(), 1u);
  rules->Landed(0);
  ASSERT_TRUE(rules->StartRow());
  rules->SendBoxes();
  EXPECT_EQ(rules->RowMoved().size(), 4u);
  EXPECT_EQ(rules->Take(6).size(), 1u);
  EXPECT_TRUE(rules->Landed(1).empty());
  EXPECT_EQ(rules->InArea(), 2);
  DestroyNow(board);
}

// Two thumbs tap anything: boards, boosters, windows. There must always be a way to go on.
TEST(ScrewLevels, RandomTapsNeverGetALevelStuck) {
  for (int32_t index : {7, 19, 28, 39, 48, 53, 58, 67, 79}) {
    SCOPED_TRACE(index);
    ScrewPlayer player(index);
    for (int32_t resource : {201, 2001, 2002, 2003}) Currency::Get().Add(resource, 3000, {});
    player.Start();
    Random chance{uint64_t(index)};
    for (int taps = 0; taps < 250 && Main::Game()->IsInRovivUzide(); ++taps) {
      const int32_t finger = taps % 2;
      const Vec2 at{chance.Range(0.f, 540.f), chance.Range(0.f, 960.f)};
      Touches::Feed({finger, TouchPhase::Began, at});
      player.Play(chance.Range(0.02f, 0.15f));
      Touches::Feed({finger, TouchPhase::Ended, at});
      player.Play(chance.Range(0.02f, 0.3f));
    }
    player.Play(6);
    if (player.Sees("Test ad")) player.Tap("Close");  // on the way home
    auto level = ScrewLevel::Current();
    if (!Main::Game()->IsInRovivUzide() || UIViewSystem::Instance()->HasPopup()) continue;
    ASSERT_TRUE(level && !level->GetBoard().asleep);
    if (level->Rules().State() == ScrewGameState::InUseBooster) continue;
    bool open = false;
    for (int32_t i = 0; i < int32_t(level->Plan().screws.size()); ++i) open |= level->Rules().MayTake(i);
    EXPECT_TRUE(open) << "there must be a screw to take unless the level is lost";
    player.Picture(Format("screws_stranger_{0}", index));
  }
}

// Each kind of blocker, in the level in which it first appears.
TEST(ScrewLevels, EachKindOfBlockerReleasesItsScrew) {
  for (auto [index, kind] : {std::pair{25, ScrewBlocker::ConnectBlocker},
                             {31, ScrewBlocker::IceBlocker},
                             {37, ScrewBlocker::LockBlocker},
                             {43, ScrewBlocker::ShutterBlocker},
                             {50, ScrewBlocker::BombBlocker},
                             {56, ScrewBlocker::TieBlocker}}) {
    ScrewPlayer player(index);
    auto level = player.Start();
    player.Picture(Format("screws_{0}", index));
    auto& held = level->Rules().Blockers();
    ASSERT_FALSE(held.empty()) << index;
    EXPECT_EQ(held[0].kind, kind);
    auto open = [&] {
      return std::any_of(held.begin(), held.end(),
                         [&](auto& one) { return one.over || level->Rules().Taken(one.screw); });
    };
    for (int taps = 0; taps < 60 && !open(); ++taps) {
      if (!player.TapOne(true)) player.TapOne(false);
      player.Play(0.6);
      if (taps == 6) player.Picture(Format("screws_{0}_later", index));
      if (level->Rules().State() != ScrewGameState::Fail) continue;
      Currency::Get().Add(201, 5000, {});
      player.Play(1);
      EXPECT_TRUE(player.Tap("Root/KeepingButton"));
      player.Play(0.5);
    }
    EXPECT_TRUE(open()) << index;
  }
}

}  // namespace
