#include <gtest/gtest.h>

#include "core/composition.h"
#include "core/debug_options.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/game.h"
#include "engine/motion/animator.h"
#include "engine/ui/video_player.h"
#include "minigames/hub/little_game_manager.h"
#include "minigames/touch/touch.h"
#include "progress/pending_reward.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/match.h"
#include "tests/minigames/draw.h"
#include "ui/audio/audio_manager.h"
#include "ui/audio/audio_sys_manager.h"

using namespace engine;

namespace {

struct TouchTest : testing::Test {
  Player player;
  explicit TouchTest(std::vector<Scenario::Rows> tables = {})
      : player({.save =
                    [] {
                      GetStorage<StorageTMatch>().mainLevel = 20;
                      GetStorage<StorageCommon>().installedAt = 1700000000000;
                    },
                .tables = std::move(tables)}) {
    AddStates(Main::Game()->Fsm());
    GetStorage<StorageGlobal>().guide.worldIntroFinished.Set(1, true);
    EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
  }
  static FLG::Model& Game() { return static_cast<FLG::Model&>(ModelOf(FLG::kGame)); }

  void Touch(std::string_view what) { DrawOnBoard(player, {OnBoard(player, what)}); }
  void Swipe(std::string_view what) {
    const Vec2 middle = OnBoard(player, what);
    std::vector<Vec2> way;
    for (int i = 0; i < 24; ++i) way.push_back(middle + Vec2{i % 2 ? 90.f : -90.f, 0});
    DrawOnBoard(player, way);
  }
};

// New players no longer get this game. Those who have played it keep it.
TEST_F(TouchTest, ReplacesTheOtherGamesOnceItWasPlayed) {
  EXPECT_FALSE(Game().IsOpen());
  EXPECT_TRUE(TouchGame::Get().Icons().empty());
  EXPECT_FALSE(TouchGame::Get().ExcludesOtherGames());
  EXPECT_FALSE(LittleGameManager::Instance()->GetOpenedGameModels().empty());
  Game().Reach(1, 0);
  EXPECT_TRUE(LittleGameManager::Instance()->GetOpenedGameModels().empty());
  const auto& heads = LittleGameManager::Instance()->GetAvatarInfos();
  ASSERT_EQ(heads.size(), 1u);
  EXPECT_EQ(heads[0].Model->game.type, ELittleGameType::Asmr);
}

TEST_F(TouchTest, MusicBoxCanBePlayedFromListToReward) {
  ASSERT_TRUE(PressDebugOption("FLG_Open"));
  player.Play(1);
  player.Picture("flg_list");
  EXPECT_TRUE(player.Sees("DescText")) << "the list describes its portraits";
  ASSERT_TRUE(player.Tap("Play"));
  player.Play(3);
  player.Picture("flg_dust");
  RubOnBoard(player, "Dust", {400, 420});
  player.Play(1);
  CarryOnBoard(player, "Key", "Star/Case/Body");  // where the lock is visible
  player.Play(0.5);
  player.Picture("flg_lock");
  player.Play(1);
  Touch("Spots/Lid");
  player.Play(1.5);
  player.Picture("flg_open");
  EXPECT_EQ(Game().GetPassTimes(1), 0);
  EXPECT_EQ(GetStorage<StorageASMR>().levelInfos[0]->maxComplete, 75);
  EXPECT_EQ(player.Text("SceneBar/Text"), "75%");
  for (int i = 0; i < 2; ++i) Swipe("Spots/Crank");
  player.Play(0.5);
  EXPECT_EQ(Game().GetPassTimes(1), 1) << "the win is booked with the last touch";
  player.Play(2);
  player.Picture("flg_dance");
  player.Play(4);
  player.Picture("flg_won");
  ASSERT_TRUE(player.Tap("ContinueButton"));
  player.Play(2);
  EXPECT_TRUE(Main::Game()->IsInDecoration());
  EXPECT_TRUE(PendingReward::Pay().empty()) << "the reward was paid at home";
}

TEST_F(TouchTest, LanternCanBeLit) {
  Game().EnterLevel(2, LevelEntry::Play);
  player.Play(1);
  player.Picture("flg_match");
  Touch("Lantern");  // too early
  for (int stroke = 0; stroke < 3; ++stroke) {
    EXPECT_EQ(GetStorage<StorageASMR>().levelInfos[0]->maxComplete, 0);
    Touch("Match");
    player.Play(0.4);
    if (stroke == 0) player.Picture("flg_strike");
    Touch("Match");  // has no effect while the match moves
    player.Play(0.5);
  }
  EXPECT_EQ(GetStorage<StorageASMR>().levelInfos[0]->maxComplete, 50);
  player.Play(2);
  player.Picture("flg_flare");
  Touch("Lantern");
  player.Play(2);
  player.Picture("flg_light");
  EXPECT_EQ(Game().GetPassTimes(2), 1);
  player.Play(3);
  player.Picture("flg_lit");
  ASSERT_TRUE(player.Tap("CloseButton"));
  player.Play(2);
  EXPECT_TRUE(Main::Game()->IsInDecoration());
}

TEST_F(TouchTest, LeavingWinsNothingAndRestartsTheLevel) {
  Game().EnterLevel(1, LevelEntry::Play);
  player.Play(3);
  RubOnBoard(player, "Dust", {400, 420});
  player.Play(1);
  ASSERT_TRUE(player.Tap("CloseButton"));
  player.Play(0.5);
  player.Picture("flg_leave");
  ASSERT_TRUE(player.Tap("NoButton"));
  player.Play(2);
  EXPECT_TRUE(Main::Game()->IsInDecoration());
  EXPECT_EQ(Game().GetPassTimes(1), 0);
  EXPECT_EQ(GetStorage<StorageASMR>().levelInfos[0]->maxComplete, 25);
  Game().EnterLevel(1, LevelEntry::Play);
  player.Play(3);
  EXPECT_TRUE(player.Sees("Dust"));
  EXPECT_TRUE(PressDebugOption("FLG_PassCurrent"));
  player.Play(1);
  player.Picture("flg_passed");
  EXPECT_EQ(Game().GetPassTimes(1), 1);
  ASSERT_TRUE(player.Tap("CloseButton"));
  player.Play(2);
  EXPECT_TRUE(PendingReward::Pay().empty()) << "the reward was paid at home";
}

// Two steps that show objects, play animations and move the camera, in the scene of the music box.
struct OwnTale : TouchTest {
  OwnTale()
      : TouchTest({{"Configs/FLG/level", R"([{"Id": 1, "NewLevel": true, "GroupIds": [1, 2], "ResName": "MusicBox",
                     "UnlockLevelID": 1, "LevelType": 1}])"},
                   {"Configs/FLG/group", R"([{"Id": 1, "StepIds": [1]}, {"Id": 2, "StepIds": [2]}])"},
                   {"Configs/FLG/stepnew", R"([
                     {"Id": 1, "ActionType": 1, "Target": "Spots/Lid",
                      "ShowPaths_Enter": ["Key"], "HidePaths_Exit": ["Key"],
                      "SpinePath": ["Star/Case", "Key"], "SpineAnimName": ["open", "turn"]},
                     {"Id": 2, "ActionType": 1, "Target": "Spots/Crank", "CameraSize": 8,
                      "AnimatorPath": "Key", "AnimatorName": "turn"}])"}}) {}
};
TEST_F(OwnTale, FollowsAllStepSettingsOfItsTable) {
  Game().EnterLevel(1, LevelEntry::Play);
  player.Play(2);
  Touch("Spots/Lid");
  player.Play(1.2);
  EXPECT_EQ(player.Text("SceneBar/Text"), "50%") << "both animations play at the same time";
  EXPECT_FALSE(player.Sees("Key"));
  player.Play(0.5);
  EXPECT_NEAR(player.Find("Spots")->Parent()->Scale().x, 1.25f, 0.01f) << "the camera has moved closer";
  Touch("Spots/Crank");
  player.Play(0.3);
  EXPECT_TRUE(player.Sees("Key")) << "an object is visible while its animation plays";
}

// A scene of its own, in which an arm takes a spoon.
struct OwnScene : TouchTest {
  OwnScene(const std::string& level, const std::string& steps)
      : TouchTest({{"Configs/FLG/level", R"([{"Id": 1, "NewLevel": true, "GroupIds": [1], "ResName": "Arm",
                     "UnlockLevelID": 1, "LevelType": 1)" +
                                             level + "}]"},
                   {"Configs/FLG/group", R"([{"Id": 1, "FixedOrder": 2, "StepIds": [1, 2]}])"},
                   {"Configs/FLG/stepnew", "[" + steps + "]"},
                   {"FLG/Levels/Arm", R"(<Node anchor="fill">
                     <Node name="video" anchor="fill"/>
                     <Node name="Arm" at="0 300" size="200 200" add="Animator" data="FLG/Arm"><Node name="Hand"/></Node>
                     <Node name="Mouth" at="0 300" size="200 200"/>
                     <Image name="Spoon" at="-300 -300" size="100 100" sprite="UIIconAllAtlas/key"/>
                   </Node>)"},
                   {"FLG/Arm", R"(<Animator>
                     <Clip name="wait" length="1"/>
                     <Clip name="lift" length="1"><Track path="Hand" value="at" keys="0 0 0, 1 0 200"/></Clip>
                     <Clip name="drop" length="1"><Track path="Hand" value="at" keys="0 0 200, 1 0 0"/></Clip>
                   </Animator>)"},
                   {"FLG/Levels/Arm/Videos/Yx_Wind", R"(<Node add="Animator" data="FLG/Tale"/>)"},
                   {"FLG/Tale", R"(<Animator><Clip name="Film" length="3"/></Animator>)"}}) {
    Game().EnterLevel(1, LevelEntry::Play);
    player.Play(1);
  }
};

struct OwnSwipes : OwnScene {
  OwnSwipes()
      : OwnScene(
            "", R"({"Id": 1, "ActionType": 3, "RequireValue": 0.2}, {"Id": 2, "ActionType": 3, "RequireValue": 0.2})") {
  }
};
TEST_F(OwnSwipes, NeedATouchEach) {
  for (int swipe = 0; swipe < 2; ++swipe) {
    EXPECT_EQ(Game().GetPassTimes(1), 0);
    RubOnBoard(player, "Mouth", {300, 0});
    player.Play(2);
  }
  EXPECT_EQ(Game().GetPassTimes(1), 1);
}

struct OwnTool : OwnScene {
  OwnTool()
      : OwnScene("", R"(
    {"Id": 1, "ActionType": 5, "Unlock": [2], "RequireValue": 1, "SpinePath": ["Arm"], "SpineAnimName": ["lift-drop"]},
    {"Id": 2, "ActionType": 2, "Target": "Mouth", "ToolPath": "Spoon", "ToolAttachPath": "Arm/Hand",
     "SpinePath": ["Arm"], "SpineAnimName": ["lift"]})") {}
};
TEST_F(OwnTool, MovesWithTheFigureThatTakesIt) {
  const Vec2 mouth = OnBoard(player, "Mouth");
  ASSERT_TRUE(player.Sees("Spoon")) << "the first step waits for the second one";
  DrawOnBoard(player, {OnBoard(player, "Spoon"), mouth - Vec2{0, 200}});
  player.Play(0.5);
  EXPECT_NEAR(OnBoard(player, "Spoon").y, -300, 1) << "it was dropped beside the mouth";
  DrawOnBoard(player, {OnBoard(player, "Spoon"), mouth - Vec2{0, 140}});  // its edge touches the mouth
  player.Play(0.5);
  EXPECT_NEAR(OnBoard(player, "Spoon").y, mouth.y + 100, 20);
  player.Play(1);
  EXPECT_FALSE(player.Sees("Spoon"));
  const Vec2 at = player.PixelsOf(*player.Find("Mouth"));
  Touches::Feed({0, TouchPhase::Began, at});  // a mouse counts as two fingers
  player.Play(0.5);
  EXPECT_NEAR(OnBoard(player, "Hand").y, mouth.y + 100, 20);
  player.Play(1);
  Touches::Feed({0, TouchPhase::Ended, at});
  player.Play(1.5);
  EXPECT_LT(OnBoard(player, "Hand").y, mouth.y + 150) << "the second animation plays by itself";
}

struct OwnFilm : OwnScene {
  OwnFilm()
      : OwnScene(R"(, "VideoName": "Yx_Wind")", R"(
    {"Id": 1, "ActionType": 1, "Target": "Mouth", "VideoFrame": 1}, {"Id": 2, "ActionType": 1, "Target": "Mouth"})") {}
};
TEST_F(OwnFilm, RunsOnWithEachTap) {
  EXPECT_EQ(Game().GetPassTimes(1), 1);
  const auto film = player.Find("video")->Get<VideoPlayer>();
  const auto wind = AudioSysManager::Instance()->LoadAudio(AudioType::SOUND, "Yx_Wind");
  const auto heard = [&] {
    const auto* sound = AudioManager::Instance().GetAudio(wind);
    return sound && !sound->paused();
  };
  for (float until : {1.f, 3.f}) {
    const float before = film->Seconds();
    player.Play(1);
    EXPECT_EQ(film->Seconds(), before) << "the film waits for a tap";
    EXPECT_FALSE(heard());
    Touch("Mouth");
    player.Play(0.5);
    EXPECT_TRUE(heard()) << "the sound of the same name belongs to the film";
    player.Play(2);
    EXPECT_NEAR(film->Seconds(), until, 0.1f);
    if (until > 1) break;
    ASSERT_TRUE(player.Tap("CloseButton"));
    player.Play(0.5);
    ASSERT_TRUE(player.Tap("YesButton")) << "the rest of the film isn't lost by one tap";
    player.Play(0.5);
  }
  player.Play(2);
  EXPECT_TRUE(player.Sees("ContinueButton"));
  EXPECT_EQ(Game().GetPassTimes(1), 1);
}

// Strikes the match by a timeline that plays half of its animation and ends with an action of its own. The timeline
// that shows the match counts, too.
struct OwnTimeline : TouchTest {
  OwnTimeline()
      : TouchTest({{"Configs/FLG/action", R"([
                     {"Id": 1, "Type": 1, "Parameters": [1], "Parameters1": ["Match"]},
                     {"Id": 2, "Type": 14, "Parameters": [0, 350], "Parameters1": ["Match"], "Parameters2": ["strike"]},
                     {"Id": 3, "Type": 15, "Parameters": [0], "FinishedTrigger": 1},
                     {"Id": 4, "Type": 1, "Parameters": [0], "Parameters1": ["Match"]}])"},
                   {"Configs/FLG/customertimeline", R"([
                     {"Id": 1, "ExcuteStartTime": [0], "ExcuteActionId": [1], "IsEndTriggerStepCount": true},
                     {"Id": 2, "ExcuteStartTime": [0, 500, 600], "ExcuteActionId": [2, 3, 4],
                      "IsEndTriggerStepCount": true}])"}}) {}
};
TEST_F(OwnTimeline, FollowsItsActionsWhileTheFingerStaysDown) {
  Game().EnterLevel(2, LevelEntry::Play);
  player.Play(1);
  const Vec2 at = player.PixelsOf(*player.Find("Match"));
  Touches::Feed({0, TouchPhase::Began, at});
  player.Play(0.9);
  const auto match = player.Find("Match");
  ASSERT_TRUE(match) << "the timeline has ended before the action that hides it";
  EXPECT_NEAR(match->Get<Animator>()->Part(), 0.5f, 0.01f);
  EXPECT_EQ(GetStorage<StorageASMR>().levelInfos[0]->maxComplete, 0);
  player.Play(1);
  EXPECT_EQ(GetStorage<StorageASMR>().levelInfos[0]->maxComplete, 50) << "it was struck once a second";
  Touches::Feed({0, TouchPhase::Ended, at});
}

}  // namespace
