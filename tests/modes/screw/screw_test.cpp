#include <gtest/gtest.h>

#include "config/feature_config_managers.h"
#include "core/composition.h"
#include "core/game.h"
#include "core/services/currency_service.h"
#include "engine/data/text.h"
#include "modes/screw/play/screw_level.h"
#include "sdk/ads/ad_logic_manager.h"
#include "storage/match.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"

using namespace engine;

namespace {

// Somebody who plays screw levels by touch.
class ScrewPlayer : public Player {
 public:
  explicit ScrewPlayer(int32_t level) : Player({.save = [level] { GetStorage<StorageScrew>().mainLevel = level; }}) {
    AddStates(Main::Game()->Fsm());
  }
  Ref<ScrewLevel> Start() {
    Main::Game()->Fsm().ChangeState(FsmStateType::ScrewGame, nullptr, true);
    EXPECT_TRUE(Waits([] { return ScrewLevel::Current() && !ScrewLevel::Current()->GetBoard().asleep; }));
    Play(0.6);
    if (Sees("Root/PlayButton")) Tap("Root/PlayButton");  // something new is told
    Play(2);
    return ScrewLevel::Current();
  }
  // Rather what fits; false: nothing lies open yet.
  bool TapOne(bool fits) {
    auto level = ScrewLevel::Current();
    for (int32_t i = 0; i < int32_t(level->Plan().screws.size()); ++i)
      if (level->Rules().MayTake(i) && level->Rules().Fits(i) == fits) return TapAt(level->GetBoard().OnScreen(i));
    return false;
  }
};

TEST(ScrewLevels, AllThatTheTablesNameCanBePlayed) {
  Player player;
  auto tables = ScrewGameConfigManager::Instance();
  auto check = [](int32_t id) {
    auto file = LoadAsset<TextAsset>(Format("ScrewGame/Config/ss_{0}", id));
    ASSERT_TRUE(file) << id;
    ScrewPlan plan;
    EXPECT_EQ(ReadScrewPlan(file->Text(), plan), "") << id;
    EXPECT_NE(ReadScrewPlan(file->Text().substr(0, file->Text().size() / 2), plan), "") << id;
  };
  for (auto& row : tables->ScrewLevelsList()) check(row.LevelId);
  for (auto& row : tables->ScrewLoopLevelsList()) check(row.LevelId);
}

TEST(ScrewLevels, AreWonByTouchAndOpenTheNextOne) {
  for (int32_t index : {1, 2, 3, 12}) {
    ScrewPlayer player(index);
    auto level = player.Start();
    player.Picture(Format("screws_{0}", index));
    for (int taps = 0; taps < 200 && level && !level->Won(); ++taps) {
      if (!player.TapOne(true)) player.TapOne(false);
      player.Play(0.5);
      if (taps == 4) player.Picture(Format("screws_{0}_later", index));
    }
    ASSERT_TRUE(level) << index;
    player.Play(2.5);
    player.Picture("screws_won");
    EXPECT_TRUE(player.Sees("Root/PlayButton"));
    EXPECT_TRUE(level->Won()) << index;
    EXPECT_EQ(ScrewMainLevel(), index + 1);
  }
}

// A full area loses at once; coins bring two slots, and the level goes on from where it stood.
TEST(ScrewLevels, ALostOneGoesOnForCoins) {
  ScrewPlayer player(12);
  auto& purse = Currency::Get();
  purse.Add(201, 5000, {});
  auto level = player.Start();
  for (int taps = 0; taps < 30 && level->Rules().State() == ScrewGameState::InProgress; ++taps) {
    player.TapOne(false);
    player.Play(0.8);
  }
  ASSERT_EQ(level->Rules().Reason(), LevelFailReason::CollectableArea);
  player.Play(1.5);
  player.Picture("screws_lost");
  const int32_t price = level->ContinuePrice();
  const int64_t before = purse.Amount(201);
  EXPECT_TRUE(player.Tap("Root/ContinueButton"));
  player.Play(1);
  EXPECT_EQ(purse.Amount(201), before - price);
  EXPECT_EQ(level->Rules().State(), ScrewGameState::InProgress);
  EXPECT_EQ(level->Rules().Slots(), 7);
  EXPECT_GT(level->Rules().FreeInArea(), 0);
}

TEST(ScrewLevels, WhoLostBeforeGetsASlotForAVideo) {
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
  }
  AdLogicManager::Instance().SkipRewardAd = false;
}

// Who has run out of a booster can have one for a video.
TEST(ScrewLevels, AVideoBringsABooster) {
  ScrewPlayer player(16);
  auto& purse = Currency::Get();
  purse.Cost(2003, int32_t(purse.Amount(2003)), {});
  GetStorage<StorageTMatch>().mainLevel = 20;  // videos are for those who stay
  player.Start();
  EXPECT_TRUE(player.Tap("Root/Boosters/TwoTaskButton"));
  player.Play(0.6);
  AdLogicManager::Instance().SkipRewardAd = true;
  EXPECT_TRUE(player.Tap("Root/Offers/AdsButton"));
  player.Play(0.6);
  AdLogicManager::Instance().SkipRewardAd = false;
  EXPECT_EQ(purse.Amount(2003), 1);
}

TEST(ScrewLevels, BoostersLeaveTheStockWhenTheyWork) {
  ScrewPlayer player(16);
  auto& purse = Currency::Get();
  for (int32_t booster : {2001, 2002, 2003}) purse.Add(booster, 5 - purse.Amount(booster), {});
  auto level = player.Start();
  EXPECT_TRUE(player.Tap("Root/Boosters/ExtraSlotButton"));
  player.Play(0.5);
  EXPECT_EQ(level->Rules().Slots(), 6);
  EXPECT_EQ(purse.Amount(2001), 4);
  EXPECT_TRUE(player.Tap("Root/Boosters/TwoTaskButton"));
  player.Play(0.5);
  EXPECT_TRUE(level->Rules().TwoBoxes());
  EXPECT_EQ(purse.Amount(2003), 4);
  // A hammer that is put away costs nothing.
  EXPECT_TRUE(player.Tap("Root/Boosters/BreakBodyButton"));
  player.Picture("screws_hammer");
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

TEST(ScrewLevels, AClockEndsALevelAndCoinsBringMoreTime) {
  ScrewPlayer player(28);
  Currency::Get().Add(201, 5000, {});
  auto level = player.Start();
  ASSERT_GT(level->SecondsLeft(), 10);
  player.Picture("screws_clock");
  player.Play(level->SecondsLeft() + 1.5);
  EXPECT_EQ(level->Rules().Reason(), LevelFailReason::Timer);
  EXPECT_TRUE(player.Tap("Root/ContinueButton"));
  player.Play(1);
  EXPECT_EQ(level->Rules().State(), ScrewGameState::InProgress);
  EXPECT_NEAR(level->SecondsLeft(), 60, 1.5f);
}

// Each of what holds screws, in the level that it is first met in.
TEST(ScrewLevels, WhatHoldsAScrewLetsGoOfIt) {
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
      EXPECT_TRUE(player.Tap("Root/ContinueButton"));
      player.Play(0.5);
    }
    EXPECT_TRUE(open()) << index;
  }
}

}  // namespace
