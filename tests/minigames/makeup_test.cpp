#include <gtest/gtest.h>

#include "core/composition.h"
#include "core/debug_options.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/game.h"
#include "core/services/analytics_service.h"
#include "engine/data/text.h"
#include "engine/files/files.h"
#include "minigames/hub/little_game_manager.h"
#include "minigames/makeup/makeup.h"
#include "storage/global.h"
#include "storage/match.h"
#include "tests/minigames/draw.h"
#include "ui/audio/audio_manager.h"
#include "ui/audio/audio_sys_manager.h"

using namespace engine;

namespace {

struct MakeUpTest : testing::Test {
  Player player;
  explicit MakeUpTest(std::vector<Scenario::Rows> tables = {})
      : player({.save = [] { GetStorage<StorageTMatch>().mainLevel = 12; }, .tables = std::move(tables)}) {
    AddStates(Main::Game()->Fsm());
    EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
    LittleGameManager::Instance()->SetFirstGameType(ELittleGameType::MakeUp);
  }
  static MakeUp::Model& Dolls() { return static_cast<MakeUp::Model&>(ModelOf(MakeUp::kGame)); }
};

TEST_F(MakeUpTest, ALevelIsWonWithItsLastGroup) {
  EXPECT_EQ(Dolls().GetProgress(*Dolls().Find(1)).text, "0/3");
  EXPECT_FALSE(Dolls().WinGroup(1, 101).counts);
  EXPECT_EQ(Dolls().GetProgress(*Dolls().Find(1)).text, "1/3");
  EXPECT_FALSE(Dolls().WinGroup(1, 103).counts);
  const auto last = Dolls().WinGroup(1, 102);  // whichever group is the last
  EXPECT_TRUE(last.first);
  EXPECT_EQ(last.won.size(), 2u);
  EXPECT_EQ(Dolls().GetPassTimes(1), 1);
  EXPECT_FALSE(Dolls().WinGroup(1, 101).counts) << "replaying one group doesn't complete the level again";
  const auto again = Dolls().WinGroup(1, 103);
  EXPECT_TRUE(again.counts && !again.first && again.won.empty());
}

TEST_F(MakeUpTest, LevelPaysIfOnlyAWithdrawnGroupWasMissing) {
  for (int32_t group : {101, 102, 103}) GetStorage<StorageMakeUp>().passGroupIds.Add(group);
  const auto again = Dolls().WinGroup(1, 101);
  EXPECT_TRUE(again.first && again.counts);
  EXPECT_EQ(again.won.size(), 2u);
}

TEST_F(MakeUpTest, ReminderIgnoresGroupsThatAreStillLocked) {
  auto& level = GetStorage<StorageTMatch>().mainLevel;
  const auto calls = [] { return LittleGameManager::Instance()->IsReminder(); };
  level = 8;
  EXPECT_TRUE(calls());
  Dolls().WinGroup(1, 101);
  EXPECT_TRUE(calls());
  Dolls().WinGroup(1, 102);
  EXPECT_FALSE(calls()) << "the dress unlocks at level 9";
  level = 9;
  EXPECT_TRUE(calls());
  Dolls().WinGroup(1, 103);
  EXPECT_FALSE(calls()) << "the next doll unlocks at level 13";
}

TEST_F(MakeUpTest, DollCanBePlayedFromStoryToReward) {
  Dolls().EnterLevel(1, LevelEntry::Play);
  player.Play(1);
  player.Picture("makeup_story");
  ASSERT_TRUE(player.Tap("SkipButton"));
  player.Play(0.3);
  player.Picture("makeup_help");
  for (auto* who : {"TalkRoot/Head", "TalkRoot/Helper"}) EXPECT_TRUE(player.Sees(who)) << who;
  ASSERT_TRUE(player.Tap("HelpButton"));
  player.Play(0.6);
  player.Picture("makeup_choice");
  ASSERT_TRUE(player.Tap("Face"));
  for (auto* tools : {"wash scrub dry cream", "comb cut curl", "zip shoes crown"})
    for (auto& word : Split(tools, ' ')) {
      const std::string tool(word);
      player.Play(0.7);
      player.Picture("makeup_" + tool);
      if (tool == "scrub")  // dragged to the doll's cheek
        ASSERT_TRUE(player.Drag(tool + "/Tool", {-200, 0}, 0.3));
      else if (tool == "comb")  // rubbing the hair is enough
        DrawOnBoard(player, {{-200, 300}, {0, 320}, {200, 300}});
      else
        ASSERT_TRUE(player.Tap(tool + "/Tool"));
      player.Play(0.8);
      if (tool == "cut") player.Picture("makeup_cutting");
      EXPECT_EQ(player.Sees("FxRoot/sparkle"), tool == "cream" || tool == "curl" || tool == "zip" || tool == "crown");
      player.Play(1.2);
      if (tool == "cream") player.Picture("makeup_sparkles");
      if (tool == "cream" || tool == "curl") player.Play(1.6);  // the next group begins by itself
    }
  EXPECT_EQ(Dolls().GetPassTimes(1), 1) << "the win is booked with the last touch";
  for (int i = 0; i < 2; ++i)
    ASSERT_TRUE(player.Tap("CloseButton")) << "an early tap on the close button must not skip the reward";
  player.Picture("makeup_done");
  player.Play(4.5);
  player.Picture("makeup_won");
  ASSERT_TRUE(player.Tap("ContinueButton"));
  player.Play(0.5);
  player.Picture("makeup_before");
  EXPECT_TRUE(player.Sees("Dirt")) << "the doll is first shown as it was before";
  player.Play(3);
  player.Picture("makeup_after");
  EXPECT_FALSE(player.Sees("Dirt"));
  EXPECT_TRUE(player.Sees("Face"));
  ASSERT_TRUE(player.Tap("CloseButton"));
  player.Play(2);
  EXPECT_TRUE(Main::Game()->IsInDecoration());
}

// The second line of the story has a time of -1, so it is never said.
struct TimedStory : MakeUpTest {
  TimedStory() : MakeUpTest({With("talk", R"("Time":1,)")}) {}
  static Scenario::Rows With(const std::string& table, const std::string& more) {
    std::string rows;
    ReadFile("content/Configs/MakeUp/" + table + ".json", rows);
    rows.insert(rows.find(R"("Id":1,)"), more);
    if (const auto second = rows.find(R"("Desc":"talk_2")"); second != rows.npos) rows.insert(second, R"("Time":-1,)");
    return {"Configs/MakeUp/" + table, rows};
  }
};
TEST_F(TimedStory, ShowsItsLinesOnTimeAndPlaysItsSound) {
  const auto sound = AudioSysManager::Instance()->LoadAudio(AudioType::SOUND, "YX_makeup_talk");
  ASSERT_TRUE(sound);
  const auto heard = [&] { return AudioManager::Instance().GetAudio(sound) != nullptr; };
  Dolls().EnterLevel(1, LevelEntry::Play);
  EXPECT_TRUE(player.Waits(heard));
  ASSERT_TRUE(player.Waits([&] { return player.Sees("SkipButton"); }));
  player.Play(0.5);
  EXPECT_FALSE(player.Sees("TalkRoot/Head"));
  player.Play(0.7);
  EXPECT_TRUE(player.Sees("TalkRoot/Head"));
  player.Play(2.2);
  EXPECT_TRUE(player.Sees("HelpButton"));
  EXPECT_FALSE(heard());
}

TEST_F(MakeUpTest, ReplayingADollCostsOneReplay) {
  for (int32_t group : {101, 102, 103}) Dolls().WinGroup(1, group);
  auto& used = GetStorage<StorageMakeUp>().freePlayCount;
  Dolls().EnterLevel(1, LevelEntry::Play);
  player.Play(1);
  ASSERT_TRUE(player.Tap("SkipButton"));
  player.Play(0.3);
  ASSERT_TRUE(player.Tap("HelpButton"));
  player.Play(0.6);
  ASSERT_TRUE(player.Tap("Face"));
  player.Play(0.5);
  EXPECT_TRUE(PressDebugOption("MakeUpPassCurrent"));
  player.Play(0.6);
  ASSERT_TRUE(player.Tap("Dress"));
  for (auto* tool : {"zip", "shoes", "crown"}) {
    player.Play(0.7);
    ASSERT_TRUE(player.Tap(std::string(tool) + "/Tool"));
    player.Play(2);
  }
  EXPECT_EQ(used, 1);
  used = 3;
  player.Play(4.5);
  ASSERT_TRUE(player.Tap("ContinueButton"));
  player.Play(1);
  player.Picture("makeup_again");
  EXPECT_TRUE(player.Sees("Face/Video"));
  ASSERT_TRUE(player.Tap("Face"));
  player.Play(0.5);
  ASSERT_TRUE(player.Tap("Close"));  // before the video's end
  player.Play(1);
  EXPECT_TRUE(player.Sees("Face/Video"));
}

// The group that was left doesn't go on in the background.
TEST_F(MakeUpTest, LeavingAGroupRestartsIt) {
  Dolls().EnterLevel(1, LevelEntry::Play);
  player.Play(1);
  ASSERT_TRUE(player.Tap("SkipButton"));
  player.Play(0.3);
  ASSERT_TRUE(player.Tap("HelpButton"));
  player.Play(0.6);
  for (bool again : {false, true}) {
    ASSERT_TRUE(player.Tap("Face"));
    player.Play(0.7);
    ASSERT_TRUE(player.Tap("wash/Tool"));
    player.Play(2.7);
    EXPECT_TRUE(player.Sees("scrub/Tool"));
    EXPECT_FALSE(player.Sees("dry/Tool"));
    if (again) break;
    player.Play(2);
    EXPECT_TRUE(player.Sees("GuideHand"));
    ASSERT_TRUE(player.Tap("CloseButton"));
    player.Play(0.5);
    EXPECT_TRUE(player.Sees("What's done stays done. Only this part starts again."));
    ASSERT_TRUE(player.Tap("NoButton"));
    player.Play(0.6);
    EXPECT_FALSE(player.Sees("GuideHand"));
  }
  EXPECT_FALSE(Dolls().GroupIsComplete(101));
  EXPECT_TRUE(PressDebugOption("MakeUpPassCurrent"));
  player.Play(0.5);
  EXPECT_TRUE(Dolls().GroupIsComplete(101));
  EXPECT_TRUE(player.Sees("GroupRoot/Hair"));
}

// Each doll has dirt of its own. Once its first group is done, the room is clean, too.
TEST_F(MakeUpTest, DirtDisappearsAfterTheFirstGroup) {
  GetStorage<StorageTMatch>().mainLevel = 60;
  Dolls().EnterLevel(2, LevelEntry::Play);
  player.Play(1);
  DrawOnBoard(player, {{0, 500}});
  DrawOnBoard(player, {{0, 500}});
  player.Play(0.3);
  ASSERT_TRUE(player.Tap("HelpButton")) << "two quick taps skip the story";
  player.Play(0.6);
  EXPECT_TRUE(player.Sees("Dirt"));
  ASSERT_TRUE(player.Tap("Face"));
  for (auto* tool : {"spoon", "sponge", "wipe"}) {
    player.Play(0.7);
    player.Picture(std::string("makeup_") + tool);
    ASSERT_TRUE(player.Tap(std::string(tool) + "/Tool"));
    player.Play(2);
  }
  EXPECT_TRUE(Dolls().GroupIsComplete(201));
  player.Play(2);
  EXPECT_FALSE(player.Sees("Dirt"));
}

// Records what the game reports to statistics about touch scenes and won groups.
struct Exits : AnalyticsService {
  Service<AnalyticsService> service{this};
  std::vector<std::string> events;
  void SendGameEvent(BiUtil::GameEventType type, const std::vector<std::string>& data) override {
    if (type == BiUtil::GameEventAsmrExitLevel || type == MakeUp::kGame.enter || type == MakeUp::kGame.result)
      events.push_back(Join(data, ","));
  }
};
// Some dolls are washed directly with the finger.
TEST_F(MakeUpTest, DollCanBeRubbedClean) {
  Exits told;
  GetStorage<StorageTMatch>().mainLevel = 60;
  Dolls().EnterLevel(3, LevelEntry::Play);
  player.Play(1);
  ASSERT_TRUE(player.Tap("SkipButton"));
  player.Play(0.3);
  ASSERT_TRUE(player.Tap("HelpButton"));
  player.Play(0.6);
  const Vec2 window = player.PixelsOf(*player.Find("Window"));
  ASSERT_TRUE(player.Tap("Face"));
  player.Play(0.2);
  EXPECT_LT((player.PixelsOf(*player.Find("Window")) - window).Length(), 1)
      << "the room must not move when the group opens";
  player.Play(1.8);
  player.Picture("touch_wash");
  for (auto* layer : {"Doll/before_slush", "Doll/before_ice", "Doll/before_mud"}) {
    RubOnBoard(player, layer, {420, 320}, layer == std::string_view("Doll/before_mud"));
    player.Picture("touch_rubbed");
    player.Play(0.8);
  }
  player.Play(2);
  player.Picture("touch_done");
  EXPECT_TRUE(Dolls().GroupIsComplete(401));
  player.Play(4);
  player.Picture("touch_next");
  ASSERT_TRUE(player.Tap("CloseButton"));
  player.Play(0.5);
  ASSERT_TRUE(player.Tap("NoButton"));
  player.Play(0.5);
  EXPECT_EQ(told.events, (std::vector<std::string>{"3,1,3,normal", "104,100,,FLG", "3,pass,401,normal",  // won
                                                   "3,1,3,normal", "3,quit,402,normal", "102,0,Foce Exit,FLG"}));
}

TEST_F(MakeUpTest, DollCanBeDressedInAnyOrder) {
  GetStorage<StorageTMatch>().mainLevel = 64;
  GetStorage<StorageGlobal>().guide.guideFinished.Set("GUIDE_1802", "GUIDE_1802");
  for (int32_t group : {401, 402}) Dolls().WinGroup(3, group);
  Dolls().EnterLevel(3, LevelEntry::Play);
  player.Play(1);
  ASSERT_TRUE(player.Tap("Dress"));
  player.Play(2);
  for (auto& [tool, place] : {std::pair("Crown", "Spots/Top"), {"Gown", "Spots/Body"}}) {
    ASSERT_TRUE(player.Sees(tool));
    CarryOnBoard(player, tool, place);
    player.Play(1.5);
    EXPECT_FALSE(player.Sees("Crown")) << "the doll wears the crown";
    EXPECT_TRUE(player.Sees("Shoes"));
  }
}

}  // namespace
