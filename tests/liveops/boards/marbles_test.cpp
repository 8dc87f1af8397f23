#include <gtest/gtest.h>

#include <algorithm>
#include <map>

#include "config/table.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/services/currency_service.h"
#include "items/rewards.h"
#include "liveops/boards/marbles/machine.h"
#include "liveops/boards/marbles/marbles.h"
#include "liveops/boards/marbles/windows.h"
#include "liveops/framework/activity_model.h"
#include "lobby/guide/guide_sub_system.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/nap.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "tests/play/pops.h"

using namespace engine;

namespace {

void Known() {
  GetStorage<StorageTMatch>().mainLevel = 50;
  for (const char* lesson : {"GUIDE_2001", "GUIDE_2002"})
    GetStorage<StorageGlobal>().guide.guideFinished.Set(lesson, lesson);
}
struct MarbleMachine : testing::Test {
  Player player{{.save = &Known}};
  MarblesActivityController& machine = *MarblesActivityController::Instance();
  MarbleMachine() { ActivityModel::Instance().Take({FromCalendar("marbles")}); }
  void Give(int32_t marbles) { CommonUtils::AddRewards(std::vector<ItemData>{{54, marbles}}, {}); }
};
struct CoinCounter : Object {
  int told = 0;
  CoinCounter() { EventDispatcher::Instance().Listen(this, &CoinCounter::OnChange); }
  ~CoinCounter() override { EventDispatcher::Instance().Unlisten(this, &CoinCounter::OnChange); }
  void OnChange(const ResChangeEvent&) { ++told; }
};
struct RecordedRoad {
  int32_t Id = 0, Force = 0, Result = 0;
  std::vector<int32_t> Path;
};

}  // namespace

TEST_F(MarbleMachine, IsPlayedByTouch) {
  ASSERT_TRUE(machine.IsOpen());
  EXPECT_FALSE(machine.CanShow()) << "the event invites the player first";
  EXPECT_TRUE(machine.PopsUp());
  machine.OnPopped();
  EXPECT_FALSE(machine.PopsUp());
  machine.Start();
  EntryHost lobby{"ButtonMarbles"};
  player.Play(1.1);
  player.Picture("marbles_lobby");
  player.Tap("ButtonMarbles");
  player.Play(1.5);
  player.Picture("marbles_main");
  player.Tap("Knob");
  EXPECT_EQ(machine.Marbles(), 7);
  const int32_t score = machine.Score();
  EXPECT_GE(score, 2) << "the score is booked before the marble flies";
  player.Tap("Knob");
  EXPECT_EQ(machine.Marbles(), 7) << "only one marble can be shot at a time";
  player.Play(2);
  player.Picture("marbles_flies");
  player.Play(14);
  player.Picture("marbles_after");
  while (player.Sees("ClaimButton")) player.Tap("ClaimButton"), player.Play(2);
  player.Drag("Knob", {0, -200});
  EXPECT_EQ(machine.Marbles(), 6) << "pulling and releasing the knob shoots a marble";
  player.Play(1.3);
  player.Picture("marbles_points");
  player.Play(12);
  while (player.Sees("ClaimButton")) player.Tap("ClaimButton"), player.Play(2);
  const int32_t held = machine.Marbles();
  player.Tap("Coil");
  EXPECT_EQ(machine.Marbles(), held - 1) << "a tap where the lesson points shoots a marble";
  player.Play(15);
  while (player.Sees("ClaimButton")) player.Tap("ClaimButton"), player.Play(2);
  machine.Clear();
  MarblesRecords().At(0).second->todayBuyTimes = machine.Base().LimitBuy;
  player.Drag("Knob", {0, -45}, 0.7);  // like a tap that slips
  player.Play(1);
  player.Picture("marbles_none");
  player.Tap("OKButton");
  player.Play(1);
  EXPECT_FALSE(player.Sees("OKButton")) << "the question is asked only once";
  EXPECT_FALSE(player.Sees("Knob")) << "the window closes, so that the player can earn marbles";
}

// The lesson about the ladder ends when the player opens it, and the others begin when they close it.
TEST_F(MarbleMachine, ItsLessonsLeadThroughTheLadder) {
  GetStorage<StorageGlobal>().guide.guideFinished.Remove("GUIDE_2002");
  EntryHost lobby{"ButtonMarbles"};
  player.Play(1.1);
  player.Tap("ButtonMarbles");
  player.Play(1);
  EXPECT_FALSE(machine.PopsUp()) << "the event has been introduced for today";
  player.Tap("PlayButton");
  player.Play(1.5);
  player.Tap("Knob");
  auto& guides = *GuideSubSystem::Instance();
  const auto teaches = [&](const char* lesson) {
    return player.Waits([&] { return guides.GetCurGuideId() == lesson; }, 15) && (player.Play(1), true);
  };
  ASSERT_TRUE(teaches("GUIDE_2002"));
  player.FollowsLesson();
  ASSERT_TRUE(teaches("GUIDE_2003"));
  player.Tap("Ladder/Reward");
  player.Play(1);
  player.Tap("UIMarblesRewardInfo(Clone)/Root/CloseButton");
  for (const char* lesson : {"GUIDE_2004", "GUIDE_2005", "GUIDE_2006"}) {
    EXPECT_TRUE(teaches(lesson)) << lesson;
    EXPECT_TRUE(player.Sees("Tap to continue")) << lesson;
    player.Picture(lesson);
    player.FollowsLesson();
  }
}

// Marbles that are left are lost if the player agrees. After that comes the prize for the place in the ranking.
TEST_F(MarbleMachine, GivesUpRemainingMarblesForTheFinalRanking) {
  machine.Start();
  Give(3);
  machine.Shoot(1);
  auto run = FromCalendar("marbles");
  for (uint64_t* time : {&run.start, &run.end, &run.rewardEnd}) *time -= 97 * 3600'000;
  ActivityModel::Instance().Take({run});
  EntryHost lobby{"ButtonMarbles"};
  player.Play(1.1);
  player.Tap("ButtonMarbles");
  player.Play(1.5);
  player.Tap("Root/CloseButton");
  player.Play(1);
  player.Picture("marbles_exit");
  player.Tap("ExitButton");
  EXPECT_EQ(machine.Marbles(), 0);
  player.Play(2);
  player.Picture("marbles_ranks");
  player.Tap("ContinueButton");
  EXPECT_FALSE(machine.HasRankReward());
}

// After the end, shots count only for the ladder, which is complete here. So windows that are still open must stop
// selling marbles.
TEST_F(MarbleMachine, SellsNoMarblesOnceTheyBringNothing) {
  machine.Start();
  machine.AddScore(machine.Ladder().back().NeedScore);
  EntryHost lobby{"ButtonMarbles"};
  player.Play(1.1);
  player.Tap("ButtonMarbles");
  player.Play(1.5);
  player.Tap("GiftPackButton");
  player.Play(1);
  EXPECT_TRUE(player.Sees("UIMarblesGift(Clone)"));
  auto run = FromCalendar("marbles");
  for (uint64_t* time : {&run.start, &run.end, &run.rewardEnd}) *time -= 97 * 3600'000;
  ActivityModel::Instance().Take({run});
  player.Play(2);
  EXPECT_FALSE(player.Sees("UIMarblesGift(Clone)"));
  EXPECT_TRUE(player.Sees("Knob"));
  EXPECT_FALSE(player.Sees("GiftPackButton"));
}

TEST_F(MarbleMachine, PaysEachStepOnceAndBigResultsRegularly) {
  machine.Start();
  Give(500);
  int32_t since = 0, top = 0, marbles = machine.Marbles(), score = 0;
  std::vector<ItemData> all;
  for (int32_t i = 0; i < 400; ++i) {
    auto shot = machine.Shoot(1);
    ASSERT_TRUE(shot);
    --marbles;
    EXPECT_EQ(shot->from, score);
    score = shot->to;
    for (auto& item : shot->rewards) {
      all.push_back(item);
      if (item.id == 54) marbles += item.cnt;
    }
    ASSERT_EQ(machine.Marbles(), marbles);
    since = shot->result >= 50 ? ++top, 0 : since + 1;
    ASSERT_LT(since, 45);
  }
  EXPECT_GE(top, 9);
  EXPECT_EQ(machine.Score(), score);
  ASSERT_EQ(all.size(), machine.Ladder().size());
  for (size_t i = 0; i < all.size(); ++i) EXPECT_EQ(all[i].id, machine.Ladder()[i].ItemId);
  EXPECT_FALSE(machine.Shoot(3)) << "a stake of 3 doesn't exist";
}

TEST_F(MarbleMachine, WonLevelsBringMoreMarblesDuringAStreak) {
  PlayLevel();
  EXPECT_EQ(machine.Marbles(), 8) << "levels bring no marbles before the event is introduced";
  machine.Start();
  for (int32_t marbles : {9, 11, 14, 18, 23, 28}) {
    PlayLevel();
    EXPECT_EQ(machine.Marbles(), marbles);
  }
  PlayLevel({}, false);
  PlayLevel();
  EXPECT_EQ(machine.Marbles(), 29);
}

// After the end, marbles that are left can be shot, but count only for the ladder. Then the place in the ranking is
// paid.
TEST_F(MarbleMachine, PaysTheRankingPrizeOnceAfterItsEnd) {
  machine.Start();
  Give(3);
  machine.Shoot(1);
  const int32_t ranked = machine.Score();
  auto run = FromCalendar("marbles");
  run.start -= 97 * 3600'000;
  run.end -= 97 * 3600'000;
  run.rewardEnd -= 97 * 3600'000;
  ActivityModel::Instance().Take({run});
  ASSERT_TRUE(machine.InReward());
  EXPECT_TRUE(machine.CanShow());
  machine.Shoot(1);
  EXPECT_GT(machine.Score(), ranked);
  EXPECT_EQ(MarblesRecords().At(0).second->rankScore, ranked);
  const int64_t coins = Currency::Get().Amount(201);
  EXPECT_FALSE(machine.ClaimRank(2).empty());
  EXPECT_TRUE(machine.ClaimRank(1).empty());
  EXPECT_EQ(Currency::Get().Amount(201), coins + 750);
  EXPECT_TRUE(machine.SellsPack());
  machine.AddScore(machine.Ladder().back().NeedScore);
  EXPECT_FALSE(machine.SellsPack()) << "the ladder is full, and the ranks are final";
  machine.Clear();
  EXPECT_FALSE(machine.CanShow());
}

TEST_F(MarbleMachine, PopsUpAfterItsEndOnlyForParticipants) {
  auto run = machine.Run();
  run.end = run.start + 1;
  ActivityModel::Instance().Take({run});
  ASSERT_TRUE(machine.InReward());
  EXPECT_FALSE(Pops("Marbles")) << "the player has never seen the event";
  machine.Start();
  EXPECT_TRUE(Pops("Marbles"));
}

// For each result in the tables and each pull of the spring there are recorded shots, which really lead to that result.
TEST_F(MarbleMachine, EachResultHasRecordedFlights) {
  Table<RecordedRoad> roads{"Configs/Marbles/road"};
  std::map<std::pair<int32_t, int32_t>, int> kept;
  for (auto& road : roads.Rows()) {
    int32_t hits = 0;
    machine::Place end{};
    for (size_t i = 0; i < road.Path.size(); i += machine::kNumbers) {
      const machine::Flight flight{road.Path[i],     road.Path[i + 1], road.Path[i + 2],
                                   road.Path[i + 3], road.Path[i + 4], road.Path[i + 5]};
      if (i) EXPECT_LT(std::abs(float(flight.x) - end.x) + std::abs(float(flight.y) - end.y), 4) << road.Id;
      if (flight.pillar) ++hits;
      end = machine::At(flight, float(flight.ms) / 1000);
    }
    const auto slot = size_t(end.x / machine::kLane * float(machine::kSlots.size()));
    ASSERT_LT(slot, machine::kSlots.size());
    EXPECT_EQ(machine::PillarPart(hits, machine.Base().HitCnt) * machine::kSlots[slot], road.Result) << road.Id;
    ++kept[{road.Force, road.Result}];
  }
  JsonReader in(machine.Run().tables);
  std::string_view table;
  for (in.BeginObject(); in.NextMember(table);) {
    if (table != "multipleinterval") {
      in.Skip();
      continue;
    }
    for (auto& row : ReadRows<MarblesMultipleInterval>(in))
      for (int32_t result : row.Multiples)
        for (int32_t force = 0; force < 5; ++force)
          EXPECT_GE((kept[{force, result}]), machine.Base().RoadCnt) << force << " " << result;
  }
}

// The player may leave while the marble is still flying.
TEST_F(MarbleMachine, NotifiesTheCoinCounterImmediately) {
  CoinCounter counter;
  machine.Start();
  machine.AddScore(machine.Ladder()[0].NeedScore - 1);
  ASSERT_FALSE(machine.Shoot(1)->rewards.empty());
  player.Play(0.1);
  EXPECT_EQ(counter.told, 1);
}

// A ranking that was opened before the end isn't final, and wins nothing yet.
TEST_F(MarbleMachine, PaysOnlyTheFinalRank) {
  machine.Start();
  EntryHost lobby{"ButtonMarbles"};
  player.Play(1.1);
  player.Tap("ButtonMarbles");
  player.Play(1.5);
  player.Tap("Root/RankButton");
  player.Play(1);
  auto run = FromCalendar("marbles");
  const uint64_t past = run.end - run.start;
  run.start -= past, run.end -= past;
  ActivityModel::Instance().Take({run});
  ASSERT_TRUE(machine.HasRankReward());
  player.Tap("ContinueButton");
  player.Play(1);
  EXPECT_TRUE(machine.HasRankReward());
  machine.Clear();
  player.Tap("Root/CloseButton");
  player.Play(1);
  player.Tap("ContinueButton");
  EXPECT_FALSE(machine.HasRankReward());
  player.LeaveWindows();
  OpenMarbleRanks();
  player.Play(1);
  EXPECT_EQ(ChangedByANap(player), "") << "the ranking stays open when there is nothing left to claim";
}
