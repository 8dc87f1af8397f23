#include <gtest/gtest.h>

#include "core/composition.h"
#include "core/debug_options.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/match.h"
#include "core/game.h"
#include "core/services/currency_service.h"
#include "economy/mini_game_coins.h"
#include "engine/data/text.h"
#include "engine/ui/graphic.h"
#include "minigames/hub/little_game_manager.h"
#include "minigames/story/plot_model.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/screw.h"
#include "tests/minigames/draw.h"
#include "tests/play/both_games.h"
#include "ui/audio/audio_manager.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/audio/common_set_model.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct StoryTest : testing::Test {
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 90; }}};
  StoryTest() {
    AddStates(Main::Game()->Fsm());
    GetStorage<StorageGlobal>().guide.worldIntroFinished.Set(1, true);
    EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
    LittleGameManager::Instance()->SetFirstGameType(ELittleGameType::Plot);
  }
  static PlotModel& Story() { return static_cast<PlotModel&>(ModelOf(kPlot)); }

  static bool Won(int32_t chapter, size_t part) { return Story().IsWon(*Story().PartsOf(chapter).at(part)); }
  // Enters a chapter whose first parts are won.
  void Enter(int32_t chapter, size_t won) {
    Story().SetTold(chapter);
    for (size_t i = 0; i < won; ++i) Story().Claim(*Story().PartsOf(chapter)[i]);
    Story().EnterLevel(chapter, LevelEntry::Play);
    player.Play(1);
  }

  // --- what a finger does in a scene
  void Touch(std::string_view what) { DrawOnBoard(player, {OnBoard(player, what)}); }
  void Carry(std::string_view what, std::string_view to) { CarryOnBoard(player, what, to); }
  void Rub(std::string_view what) { RubOnBoard(player, what, {400, 420}); }
  void Swipe(std::string_view what) {
    const Vec2 middle = OnBoard(player, what);
    std::vector<Vec2> way;
    for (int i = 0; i < 24; ++i) way.push_back(middle + Vec2{i % 2 ? 90.f : -90.f, 0});
    DrawOnBoard(player, way);
  }
  void Help(int32_t trouble) {
    ASSERT_TRUE(player.Tap(Format("{0}/Bubble", trouble)));
    player.Play(1);
  }
  void Choose(size_t which) {
    player.TapAt(player.PixelsOf(*player.Find("Choices")->Child(which + 1)));  // the first one is a template
    player.Play(0.8);
  }
  void Thank() {
    ASSERT_TRUE(player.Tap("Collect"));
    player.Play(2);
  }
};

TEST_F(StoryTest, HubLeadsToTheChaptersAndBack) {
  LittleGameManager::Instance()->LastUIGameTabType = ELittleGameTabType::Vip;  // of another game
  ASSERT_TRUE(LittleGameManager::Instance()->Open({}, false));
  player.Play(1);
  player.Picture("story_hub");
  player.TapAt(player.PixelsOf(*player.Find("Chapter 2")));  // the tap reaches its lock
  player.Play(0.5);
  player.Picture("story_locked");
  EXPECT_FALSE(player.Sees("OKButton")) << "the chapter doesn't wait for a main level";
  EXPECT_TRUE(player.Sees("Finish the previous chapter first"));
  ASSERT_TRUE(player.Tap("Play"));
  player.Play(1);
  EXPECT_TRUE(player.Sees("Talks"));
  ASSERT_TRUE(player.Tap("CloseButton"));
  player.Play(3);
  EXPECT_TRUE(player.Sees("Chapter 2")) << "closing a chapter must lead back to the list of chapters";
}

TEST_F(StoryTest, PlayButtonMovesFromAFinishedChapterToTheNext) {
  for (auto* part : Story().PartsOf(1)) Story().Claim(*part);
  Story().Win(1);
  ASSERT_TRUE(LittleGameManager::Instance()->Open({}, false));
  player.Play(0.6);
  player.Picture("story_told_locked");
  EXPECT_TRUE(player.Sees("Opening"));
  player.Play(1);
  player.Picture("story_told_opens");
  player.Play(1);
  player.Picture("story_told");
  player.TapAt(player.PixelsOf(*player.Find("Chapter 1")));
  player.Play(0.3);
  EXPECT_TRUE(player.Sees("You've already finished this chapter"));
  ASSERT_TRUE(player.Tap("Play"));
  player.Play(1);
  EXPECT_EQ(Story().GetCurPlayLevel(), 2);
}

// The player had finished all chapters before this last part was added.
TEST_F(StoryTest, PartAddedToAFinishedChapterCanBePlayed) {
  const auto& added = Config::PlotConfigManager::Instance()->LevelList().back();
  const int32_t last = added.MiniGameId;
  for (int32_t chapter = 1; chapter <= last; ++chapter) {
    Story().SetTold(chapter);
    for (auto* part : Story().PartsOf(chapter))
      if (part != &added) Story().Claim(*part);
    GetStorage<StoragePlot>().chapters.Get(chapter)->claimed = true;
  }
  const int64_t coins = Currency::Get().Amount(201);
  ASSERT_TRUE(LittleGameManager::Instance()->Open({}, false));
  player.Play(1);
  player.Picture("story_added");
  ASSERT_TRUE(player.Tap("Play"));
  player.Play(1);
  Help(int32_t(Story().PartsOf(last).size()));
  Choose(0);
  player.Play(1.5);
  Thank();
  player.Play(2);
  player.Picture("story_added_told");
  EXPECT_TRUE(player.Sees("Coming soon")) << "the list of chapters is open again";
  EXPECT_FALSE(player.Sees("Play"));
  EXPECT_EQ(Currency::Get().Amount(201), coins) << "the chapter's own reward was paid before";
}

TEST_F(StoryTest, ChapterCanBePlayedFromStoryToReward) {
  const int64_t coins = Currency::Get().Amount(201);
  Story().EnterLevel(1, LevelEntry::Play);
  player.Play(1);
  player.Picture("story_talk");
  const auto place = player.Find("Talks")->Parent();
  EXPECT_EQ(*place->Parent()->Parent()->Find("Back")->Get<RawImage>()->texture,
            *place->Child(0)->Get<RawImage>()->texture)
      << "a wide window must show the same place beside the board";
  for (int talk = 0; talk < 2; ++talk) {
    player.Play(5);
    ASSERT_TRUE(player.Sees("Tap to continue")) << "the dialogue must wait for a tap";
    player.TapAt({10, 10});  // anywhere, in wide windows beside the board
    player.Play(0.5);
  }
  player.Picture("story_trouble");
  EXPECT_TRUE(player.Sees("OwnCoins")) << "coins that are won need a counter to fly to";
  EXPECT_FALSE(player.Sees("VibrateButton"));
  Help(1);
  player.Picture("story_lesson");
  Choose(1);
  player.Picture("story_right");
  player.Play(1.5);
  EXPECT_TRUE(Won(1, 0));
  Thank();
  Help(2);
  player.Play(1);
  player.Picture("story_dust");
  EXPECT_FALSE(player.Sees("OwnCoins"));
  player.Tap("VibrateButton");
  EXPECT_TRUE(CommonSetModel::Instance().ShakeClose());
  Rub("Dust");
  player.Play(1);
  for (auto& part : player.Find("Parts")->Children())
    EXPECT_TRUE(!part->ActiveSelf() || !(*part->Find<Image>("Icon")->sprite)->name.empty())
        << "each step must show a picture of what to do";
  Carry("Key", "Spots/Lock");
  player.Play(1.5);
  Touch("Spots/Lid");
  player.Play(1.5);
  EXPECT_FALSE(Won(1, 1));
  for (int i = 0; i < 2; ++i) Swipe("Spots/Crank");
  player.Picture("story_crank");
  player.Play(2);
  player.Picture("story_dance");
  player.Play(4);
  EXPECT_TRUE(Won(1, 1));
  Thank();
  Help(3);
  Choose(1);
  player.Picture("story_wrong");
  player.Play(1.5);
  EXPECT_FALSE(Won(1, 2));
  player.Picture("story_failed");
  ASSERT_TRUE(player.Tap("Try again"));
  player.Play(1);
  Choose(0);
  player.Play(1.5);
  Thank();
  Help(4);
  EXPECT_EQ(Story().GetPassTimes(1), 0);
  Choose(2);
  player.Play(1.5);
  Thank();
  EXPECT_EQ(Story().GetPassTimes(1), 1);
  player.Play(1);
  player.Picture("story_won");
  ASSERT_TRUE(player.Tap("ContinueButton"));
  player.Play(3);
  player.Picture("story_next");
  EXPECT_TRUE(player.Sees("Chapter 2")) << "the list of chapters is open again";
  EXPECT_EQ(Currency::Get().Amount(201), coins + 50 + 60 + 300);
}

// Records what the game reports to statistics about stories: which level is entered, and how each ended.
struct Told : AnalyticsService {
  Service<AnalyticsService> service{this};
  std::vector<std::string> events;
  void SendGameEvent(BiUtil::GameEventType type, const std::vector<std::string>& data) override {
    if (type >= BiUtil::GameEventNewDressUpEnterLevel && type <= BiUtil::GameEventNewDressUpEnterSubmenu)
      events.push_back(std::to_string(int32_t(type)) + " " + Join(data, " "));
  }
};
// Tokens can be won in both games.
TEST_F(StoryTest, MissingTokensLeadToTheGameOfTheLobbyPage) {
  const BothGames both;
  for (auto page : {MixGamePlayType::TMatch, MixGamePlayType::ScrewGame}) {
    GetStorage<StorageScrew>().curLobbyUIType = int32_t(page);
    Enter(1, 1);
    ASSERT_TRUE(player.Tap("2/Bubble"));
    player.Play(1);
    ASSERT_TRUE(player.Tap("OKButton"));
    player.Play(3);
    EXPECT_TRUE(Main::Game()->IsInDecoration());
    EXPECT_EQ(player.Sees("UILevelPreparation(Clone)"), page == MixGamePlayType::TMatch);
    player.LeaveWindows();
  }
}

// The player paid more for earlier parts than they cost now.
TEST_F(StoryTest, LevelsGrantTokensUntilAllPartsArePaid) {
  const BothGames both;
  auto& tokens = *MiniGameCoinModel::Instance();
  const int32_t all = Story().CoinsToUnlock();
  Currency::Get().Add(ResourceId::MiniGameCoin, all, {});
  Currency::Get().Cost(ResourceId::MiniGameCoin, all - 10, {});
  const auto win = [] { EventDispatcher::Instance().DispatchEventImmediately(EventName::TMATCH_GAME_WIN); };
  win();
  EXPECT_TRUE(tokens.IsAnyUnclaimedLevelPassRewards());
  for (int32_t chapter = 1; !Story().PartsOf(chapter).empty(); ++chapter)
    for (auto* part : Story().PartsOf(chapter)) Story().Claim(*part);
  win();
  EXPECT_FALSE(tokens.IsAnyUnclaimedLevelPassRewards());
}

TEST_F(StoryTest, StatisticsRecordEnteredLevelsAndScenes) {
  Told told;
  Enter(1, 1);
  Help(2);
  player.Play(1);
  EXPECT_TRUE(PressDebugOption("PassAsmr"));
  player.Play(2);
  Thank();
  for (size_t part : {2, 3}) Story().Claim(*Story().PartsOf(1)[part]);
  Story().Win(1);
  GetStorage<StorageTMatch>().mainLevel = 25;
  Story().EnterLevel(2, LevelEntry::Play, true);
  EXPECT_EQ(told.events, (std::vector<std::string>{"481 1 2 unlock", "478 2", "479 2 win asmr", "481 2 5 lock"}));
}

// The brush is heard only while the finger works, and never twice at once.
TEST_F(StoryTest, BrushIsHeardOnlyWhileTheFingerRubs) {
  auto brush = AudioSysManager::Instance()->LoadAudio(AudioType::SOUND, "YX_makeup_brush");
  ASSERT_TRUE(brush);
  const auto heard = [&] {
    const auto* sound = AudioManager::Instance().GetAudio(brush);
    return sound && !sound->paused();
  };
  Enter(1, 1);
  Help(2);
  player.Play(1);
  EXPECT_FALSE(heard());
  const Vec2 middle = OnBoard(player, "Dust");
  for (int stroke = 0; stroke < 3; ++stroke) {
    Touches::Feed({0, TouchPhase::Began, player.PixelsOf(*player.Find("Dust"))});
    player.Play(0.1);
    EXPECT_TRUE(heard());
    Touches::Feed({0, TouchPhase::Ended, player.PixelsOf(*player.Find("Dust"))});
    player.Play(0.1);
    EXPECT_FALSE(heard());
  }
  DrawOnBoard(player, {middle, middle + Vec2{50, 0}});
  ASSERT_TRUE(player.Tap("CloseButton"));
  player.Play(0.5);
  ASSERT_TRUE(player.Tap("NoButton"));
  player.Play(0.5);
  EXPECT_FALSE(heard());
}

// A player who has seen enough of the ending gets the reward without a question.
TEST_F(StoryTest, ClosingAWonSceneAsksNoQuestion) {
  Told told;
  Enter(1, 1);
  Help(2);
  player.Play(1);
  Rub("Dust");
  player.Play(1);
  Carry("Key", "Spots/Lock");
  player.Play(1.5);
  Touch("Spots/Lid");
  player.Play(1.5);
  for (int i = 0; i < 2; ++i) Swipe("Spots/Crank");
  ASSERT_TRUE(player.Waits([] { return Won(1, 1); }));
  ASSERT_TRUE(player.Tap("CloseButton"));
  player.Play(0.3);
  EXPECT_FALSE(player.Sees("NoButton"));
  player.Play(2.5);
  EXPECT_TRUE(player.Sees("Collect"));
  EXPECT_EQ(told.events.back(), "479 2 win asmr");
}

TEST_F(StoryTest, ChestInTheSandCanBeOpened) {
  Enter(2, 1);
  Help(2);
  player.Play(1);
  player.Picture("story_crab");
  Touch("Spots/Crab");
  player.Play(1.6);
  Rub("Sand");
  player.Picture("story_sand");
  player.Play(1);
  Carry("Key", "Star/Case/Body");  // where the lock is visible
  player.Play(0.5);
  player.Picture("story_key");
  player.Play(1);
  player.Picture("story_lock");
  Touch("Spots/Lid");
  player.Play(1.2);
  player.Picture("story_treasure");
  player.Play(5);
  EXPECT_TRUE(Won(2, 1));
}

// It is enough to rub the heap itself, because nothing lies beside it.
TEST_F(StoryTest, RubbingOnlyTheHeapRemovesAllSand) {
  Enter(2, 1);
  Help(2);
  player.Play(1);
  Touch("Spots/Crab");
  player.Play(1.6);
  std::vector<Vec2> way{{-420, -290}, {420, -290}, {400, -170}, {-360, -170}, {-320, -50},
                        {360, -50},   {260, 70},   {-220, 70},  {-60, 190},   {180, 190}};
  const Vec2 sand = OnBoard(player, "Sand");
  for (auto& at : way) at += sand;
  DrawOnBoard(player, {way.begin(), way.begin() + 6});
  player.Play(2);
  ASSERT_TRUE(player.Sees("GuideHand"));
  EXPECT_GT(OnBoard(player, "GuideHand").y, sand.y) << "the hint must show where sand is left";
  DrawOnBoard(player, {way.begin() + 6, way.end()});
  player.Play(1);
  EXPECT_FALSE(player.Sees("Sand"));
}

// The finger may still be on the screen when everything has been rubbed away. The key waits for the next touch.
TEST_F(StoryTest, KeyWaitsForANewTouchAfterRubbing) {
  Enter(1, 1);
  Help(2);
  player.Play(1);
  const Vec2 lock = player.PixelsOf(*player.Find("Spots/Lock"));
  Touches::Feed({0, TouchPhase::Began, lock});
  for (int i = 0; i < 40; ++i) {
    Touches::Feed({0, TouchPhase::Moved, lock + Vec2{lock.x * (i % 2 ? 0.7f : -0.7f), float(i - 20) * 8}});
    player.Play(1.0 / 60);
  }
  Touches::Feed({0, TouchPhase::Moved, lock});
  player.Play(1);
  ASSERT_FALSE(player.Sees("Dust"));
  Touches::Feed({0, TouchPhase::Ended, lock});
  player.Play(1);
  EXPECT_TRUE(player.Sees("Key"));
  Carry("Key", "Spots/Lock");
  player.Play(1.5);
  EXPECT_FALSE(player.Sees("Key"));
}

TEST_F(StoryTest, LeavingASceneRestartsIt) {
  Enter(1, 1);
  Help(2);
  player.Play(1);
  Rub("Dust");
  player.Play(1);
  ASSERT_TRUE(player.Tap("CloseButton"));
  player.Play(0.5);
  ASSERT_TRUE(player.Tap("NoButton"));
  player.Play(0.5);
  EXPECT_FALSE(Won(1, 1));
  player.Picture("story_left");
  Help(2);
  player.Play(1);
  EXPECT_TRUE(player.Sees("Dust"));
  EXPECT_TRUE(PressDebugOption("PassAsmr"));
  player.Play(2);
  EXPECT_TRUE(Won(1, 1));
  Thank();
  EXPECT_TRUE(player.Sees("3/Bubble"));
}

TEST_F(StoryTest, SnowmanCanBeDressedInAnyOrder) {
  Enter(3, 1);
  Help(2);
  player.Play(1);
  player.Picture("story_snow");
  Rub("Spots/Body");
  player.Play(1);
  player.Picture("story_snow_bare");
  Carry("Hat", "Spots/Head");
  player.Play(0.5);
  Carry("Scarf", "Spots/Neck");
  player.Play(0.5);
  player.Picture("story_snow_dressed");
  Carry("Nose", "Spots/Nose");
  player.Play(0.5);
  Touch("Spots/Body");
  player.Play(3);
  player.Picture("story_snow_awake");
  player.Play(5);
  EXPECT_TRUE(Won(3, 1));
  Thank();
  Help(3);  // needs no more than this touch
  player.Play(1);
  EXPECT_TRUE(Won(3, 2));
  player.Play(2);
  Thank();
  player.Picture("story_snow_last");
}

TEST_F(StoryTest, CakeCanBeDecorated) {
  Enter(4, 1);
  player.Picture("story4");
  Help(2);
  player.Play(1);
  player.Picture("story4_cake");
  Rub("Cake");
  player.Play(1);
  player.Picture("story4_iced");
  Carry("Candle", "Spots/Middle");
  player.Play(0.5);
  DrawOnBoard(player, {OnBoard(player, "Cherry"), OnBoard(player, "Spots/Right")}, true);  // between two frames
  player.Play(0.5);
  Carry("Berry", "Spots/Left");
  player.Play(0.5);
  Touch("Spots/Middle");
  player.Play(2);
  player.Picture("story4_lit");
  player.Play(3);
  EXPECT_TRUE(Won(4, 1));
}

TEST_F(StoryTest, RocketCanBeLaunched) {
  Enter(5, 1);
  player.Picture("story5");
  Help(2);
  player.Play(1);
  player.Picture("story5_soot");
  Rub("Soot");
  player.Play(1);
  player.Picture("story5_clean");
  Carry("Fuel", "Spots/Hatch");
  player.Play(1);
  player.Picture("story5_pump");
  for (int i = 0; i < 2; ++i) Swipe("Spots/Pump");
  player.Play(1);
  EXPECT_NEAR(OnBoard(player, "Spots/Rocket").x, 0, 1) << "the camera shows the whole rocket again";
  Touch("Spots/Rocket");
  player.Play(1.3);
  player.Picture("story5_fire");
  player.Play(1);
  player.Picture("story5_off");
  player.Play(3);
  EXPECT_TRUE(Won(5, 1));
}

TEST_F(StoryTest, JourneyEndsWithTheFlightHome) {
  Enter(5, 4);
  EXPECT_EQ(Story().GetPassTimes(5), 1) << "the ending only shows what is booked";
  for (auto* moment : {"story5_home1", "story5_home2", "story5_home3", "story5_home4"}) {
    EXPECT_TRUE(player.Sees("Ending"));
    player.Picture(moment);
    player.Play(0.9);
  }
  EXPECT_FALSE(player.Sees("ContinueButton"));
  EXPECT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); }));
}

}  // namespace
