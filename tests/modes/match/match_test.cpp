#include "core/events/match.h"
#include "core/event_dispatcher.h"
#include "engine/data/preferences.h"
#include "engine/object/loop.h"
#include "modes/match/level/match.h"
#include "tests/modes/match/match_player.h"

using namespace engine;

namespace {

// Toys by letters: what lies in the bar after each was tapped.
TEST(Bar, ToysStandWithTheirKindAndThreeGoAtOnce) {
  MatchPlayer player(3);
  auto match = player.Start();
  std::map<char, int32_t> ids;
  for (char letter : std::string("ABCDEFGH")) ids[letter] = 1 + letter - 'A';
  struct Case {
    const char *taps, *left;
    bool room;
  };
  for (auto [taps, left, room] :
       {Case{"ABBC", "ABBC", true}, Case{"ABBCB", "AC", true}, Case{"ABA", "AAB", true}, Case{"AABCDEA", "BCDE", true},
        Case{"ABCDEFG", "ABCDEFG", false}, Case{"AAABBB", "", true}}) {
    Bar bar(7);
    for (char letter : std::string(taps)) bar.Take(match->GetBoard().Add(ids[letter]));
    std::string seen;
    for (auto& toy : bar.Toys()) seen += char('A' + toy->Id() - 1);
    EXPECT_EQ(seen, left) << taps;
    EXPECT_EQ(bar.HasRoom(), room) << taps;
  }
}

struct MatchTest : testing::Test, Object {
  std::vector<std::string> heard;
  void Hear(const char* name) {
    EventDispatcher::Instance().AddEventListener(name,
                                                 {this, [this, name](const BaseEvent&) { heard.push_back(name); }});
  }
};

TEST_F(MatchTest, TheFirstLevelsAreWonByTouch) {
  for (auto* name : {EventName::TMATCH_GAME_ENTER, EventName::TMATCH_GAME_CREATE, EventName::TMATCH_GAME_START,
                     EventName::TMATCH_GAME_WIN})
    Hear(name);
  for (int level = 1; level <= 3; ++level) {
    MatchPlayer player(level);
    heard.clear();
    auto match = player.Start();
    auto data = match->Data();
    player.Win();
    EXPECT_TRUE(data->win) << level;
    // It is his with the last toy, whatever becomes of the game now.
    EXPECT_EQ(GetStorage<StorageTMatch>().mainLevel, level + 1);
    EXPECT_EQ(GetStorage<StorageTMatch>().mainLevelFailCnt, 0);
    auto kept = TMatchLevelData::FromJson(Preferences::Get().GetText("TMatchLevelResultData"));
    ASSERT_TRUE(kept);
    EXPECT_EQ(kept->level, level);
    EXPECT_GT(data->stars, 0);
    EXPECT_EQ(heard, (std::vector<std::string>{EventName::TMATCH_GAME_ENTER, EventName::TMATCH_GAME_CREATE,
                                               EventName::TMATCH_GAME_START, EventName::TMATCH_GAME_WIN}));
  }
}

TEST_F(MatchTest, TheClockStandsWhileAnybodyHoldsIt) {
  MatchPlayer player(3);
  auto match = player.Start();
  auto passes = [&] {
    float before = match->Data()->LastTimes;
    player.Play(1);
    return before - match->Data()->LastTimes;
  };
  EXPECT_NEAR(passes(), 1, 0.1f);
  {
    auto held = match->HoldClock(), twice = match->HoldClock();
    held.Release();
    EXPECT_EQ(passes(), 0);
  }
  match->Freeze(0.5f);
  EXPECT_NEAR(passes(), 0.5f, 0.1f);
  match->AddTime(10);
  EXPECT_NEAR(passes(), 1, 0.1f);
}

TEST_F(MatchTest, EachFingerTakesItsToyAndAFlyingOneIsNotTakenTwice) {
  MatchPlayer player(3);
  auto match = player.Start();
  auto& bar = match->GetBoard().GetBar();
  Vec2 first, second;
  auto one = player.SeenToy([](auto&) { return true; }, &first);
  auto other = player.SeenToy([&](auto& toy) { return &toy != one.get(); }, &second);
  Touches::SetSeveralFingers(true);
  auto finger = [&](int which, TouchPhase phase, Vec2 at) {
    Touches::Feed({which, phase, at});
    Step(0.02);
  };
  finger(1, TouchPhase::Began, first);
  finger(2, TouchPhase::Began, second);
  finger(1, TouchPhase::Ended, first);
  EXPECT_EQ(bar.Toys(), (std::vector{one}));
  finger(2, TouchPhase::Ended, second);
  finger(1, TouchPhase::Began, first);
  finger(1, TouchPhase::Ended, first);
  EXPECT_EQ(std::count(bar.Toys().begin(), bar.Toys().end(), one), 1);
  EXPECT_EQ(std::count(bar.Toys().begin(), bar.Toys().end(), other), 1);
  // Slid off the pile, it takes nothing.
  size_t before = bar.Toys().size();
  auto third = player.SeenToy([](auto&) { return true; }, &first);
  ASSERT_TRUE(third);
  finger(1, TouchPhase::Began, first);
  finger(1, TouchPhase::Moved, {2, first.y});
  finger(1, TouchPhase::Ended, {2, first.y});
  EXPECT_EQ(bar.Toys().size(), before);
}

}  // namespace
