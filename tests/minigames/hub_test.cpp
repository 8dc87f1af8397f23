#include <gtest/gtest.h>

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/game.h"
#include "core/services/currency_service.h"
#include "economy/purchase/iap_controller.h"
#include "economy/shop/shop_book.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/object/guard.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/touch.h"
#include "items/avatar_model.h"
#include "liveops/framework/activity_model.h"
#include "minigames/common/drawn_line.h"
#include "minigames/cooking/kitchen.h"
#include "minigames/findfriend/find_friend.h"
#include "minigames/hub/little_game_manager.h"
#include "minigames/hub/screens.h"
#include "minigames/linediandian/line_dian_dian.h"
#include "minigames/oneline/one_line.h"
#include "minigames/pipe/pipe.h"
#include "progress/clock.h"
#include "progress/home_param.h"
#include "progress/pending_reward.h"
#include "sdk/sdk.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/screw.h"
#include "tests/liveops/calendar.h"
#include "tests/minigames/draw.h"
#include "tests/play/both_games.h"
#include "tests/play/nap.h"
#include "tests/scripted_platform.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct MiniGamesTest : testing::Test {
  Player player{{.save = [] {
    GetStorage<StorageTMatch>().mainLevel = 12;
    GetStorage<StorageCommon>().installedAt = 1700000000000;
  }}};
  MiniGamesTest() {
    AddStates(Main::Game()->Fsm());
    auto& global = GetStorage<StorageGlobal>();
    global.guide.worldIntroFinished.Set(1, true);
    for (auto* known : {"GUIDE_201", "GUIDE_202", "GUIDE_203", "GUIDE_204", "GUIDE_205"})
      global.guide.guideFinished.Set(known, known);
    global.shop.purchasedTimes.Set(IAPModel::ICEBREAK_SHOPID, 1);
    global.startPack.nextPopTime = GetStorage<StorageScrew>().startPack.nextPopTime = uint64_t(-1);
    EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
  }
  static LittleGameManager& Hub() { return *LittleGameManager::Instance(); }
  static MiniGameModel& Pipes() { return ModelOf(Pipe::kGame); }

  void Draw(const std::vector<Vec2>& way) { DrawOnBoard(player, way); }
  static std::vector<Vec2> Line(Vec2 from, Vec2 to) {
    std::vector<Vec2> way;
    for (int i = 0; i <= 30; ++i) way.push_back(Lerp(from, to, float(i) / 30));
    return way;
  }
  // Draws from a piece's only opening to an opening of another piece.
  void Join(const std::string& from, const std::string& to, int32_t opening = 1, bool hasty = false) {
    DrawOnBoard(player,
                Line(OnBoard(player, from + "/Connector_1"), OnBoard(player, Format("{0}/Connector_{1}", to, opening))),
                hasty);
  }
  void Enter(const MiniGame& game, int32_t level) {
    ModelOf(game).EnterLevel(level, LevelEntry::Play);
    player.Play(0.5);
    ASSERT_TRUE(Main::Game()->IsIn(game.state));
  }
  int64_t Coins() const { return Currency::Get().Amount(201); }
};

TEST_F(MiniGamesTest, ChoosingAGameStartsItAtOnce) {
  GoHome(FsmStateType::Login);
  for (int news = 0; news < 5 && !player.Waits([&] { return player.Sees("Water Pipes"); }, 3); ++news)
    player.TapSoon("Root/GetButton");  // a new booster
  EXPECT_TRUE(player.Sees("Water Pipes")) << "the lobby opens the choice of games by itself";
  player.Play(1);
  ASSERT_TRUE(player.Tap("CloseButton"));
  player.Play(1);
  const Vec2 button = player.PixelsOf(*player.Find("btnLittleGame"));
  for (int i = 0; i < 2; ++i) {
    player.TapAt(button);
    player.Play(0.15);
  }
  player.Play(1);
  ASSERT_TRUE(player.Sees("Water Pipes")) << "a double tap opens the choice, too";
  player.Picture("games_choice");
  ASSERT_TRUE(player.Tap("Water Pipes"));
  player.Play(1);
  EXPECT_EQ(Hub().ChosenFirst(), ELittleGameType::Pipe);
  EXPECT_TRUE(Main::Game()->IsIn(FsmStateType::Pipe));
  player.Picture("pipe_1");
}

// Otherwise the lobby's next window would fly to its island behind the mini-game, where the flight never ends.
TEST_F(MiniGamesTest, ChosenGameStartsEvenIfTheLobbyHasMoreToShow) {
  GetStorage<StorageTMatch>().mainLevel = 75;
  ActivityModel::Instance().Take({FromCalendar("island_decoration")});
  GoHome(FsmStateType::Login);
  ASSERT_TRUE(player.Waits([] { return UIViewSystem::Instance()->HasPopup(); }));
  const auto first = UIViewSystem::Instance()->OpenViews().back();
  UIViewSystem::Instance()->Open("LittleGameSelectView");
  UIViewSystem::Instance()->Close(first);
  player.Play(1);
  ASSERT_TRUE(player.Tap("Water Pipes"));
  player.Play(8);
  EXPECT_TRUE(Main::Game()->IsIn(FsmStateType::Pipe));
  EXPECT_FALSE(TouchLock::Locked());
  EXPECT_FALSE(UIViewSystem::Instance()->HasPopup());
}

TEST_F(MiniGamesTest, WonLevelPaysOnceDespiteRepeatedTaps) {
  Hub().SetFirstGameType(ELittleGameType::Pipe);
  Enter(Pipe::kGame, 1);
  const int64_t before = Coins();
  Join("Pipe_start_1", "Pipe_end_1");
  EXPECT_EQ(Pipes().GetPassTimes(1), 1) << "the win is booked with the last move";
  player.Play(1);
  player.Picture("pipe_water");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); }));
  for (int i = 0; i < 3; ++i) {
    ASSERT_TRUE(player.Tap("ContinueButton")) << "early taps must not close the window";
    player.Play(0.2);
  }
  EXPECT_EQ(Pipes().GetCurPlayLevel(), 1);
  player.Picture("pipe_won");
  for (int i = 0; i < 7 && Pipes().GetCurPlayLevel() == 1; ++i) {
    if (player.Sees("ContinueButton")) player.Tap("ContinueButton");  // taps again and again, like an impatient player
    player.Play(0.2);
  }
  player.Play(1);
  EXPECT_EQ(Coins(), before + 20);
  EXPECT_EQ(Pipes().GetCurPlayLevel(), 2);
  EXPECT_TRUE(PendingReward::Pay().empty());
  player.Picture("pipe_2");
}

TEST_F(MiniGamesTest, QuickTapsOnTheCrossDontReachTheOfferBehindIt) {
  GetStorage<StorageTMatch>().mainLevel = 60;  // far enough for an offer at that place
  for (bool meant : {false, true}) {
    Enter(Pipe::kGame, 1);
    Join("Pipe_start_1", "Pipe_end_1");
    ASSERT_TRUE(player.Waits([&] { return player.Sees("Root/CloseButton"); }));
    player.Play(1);
    const Vec2 cross = player.PixelsOf(*player.Find("Root/CloseButton"));
    for (int tap = 0; tap < 3; ++tap) player.TapAt(cross), player.Play(0.2);
    player.Play(0.3);
    if (meant) player.TapAt(cross);
    player.Play(4);
    EXPECT_EQ(player.Sees("No More Ads"), meant);
    player.LeaveWindows();
  }
  const Vec2 level = player.PixelsOf(*player.Find("LevelButton"));
  Enter(Pipe::kGame, 1);
  player.Tap("CloseButton");
  player.Play(0.6);
  player.Tap("NoButton");
  player.Play(0.3);
  player.TapAt(level);
  player.Play(1);
  EXPECT_TRUE(player.Sees("PlayButton")) << "other buttons answer at once";
}

// If the player closes the window without "continue", or the game is killed before, the reward is paid at home, on
// either page.
TEST_F(MiniGamesTest, LobbyPaysAWonLevelOnEitherPage) {
  Hub().SetFirstGameType(ELittleGameType::Pipe);
  const BothGames both;
  int32_t level = 0;
  for (auto page : {MixGamePlayType::ScrewGame, MixGamePlayType::TMatch}) {
    GetStorage<StorageScrew>().curLobbyUIType = int32_t(page);
    const int64_t before = Coins();
    Enter(Pipe::kGame, ++level);
    Pipes().Win(level);
    GoHome(FsmStateType::Pipe);
    player.Play(2);
    player.LeaveWindows();
    EXPECT_EQ(Coins(), before + 20) << "page " << int32_t(page);
  }
}

TEST_F(MiniGamesTest, OtherPuzzlesCanBeWonByTouch) {
  Hub().SetFirstGameType(ELittleGameType::Pipe);
  Enter(OneLine::kGame, 1);
  player.Play(2);
  player.Picture("oneline_lesson");
  // Nothing is saved during this puzzle, except when the player leaves the app, because they may never come back.
  GetStorage<StorageTMatch>().mainLevelFailCnt = 5;
  Preferences::Get().Delete("StorageData");
  player.Play(3);
  EXPECT_FALSE(Preferences::Get().Has("StorageData"));
  EXPECT_EQ(ChangedByANap(player), "");
  EXPECT_TRUE(Preferences::Get().Has("StorageData"));
  const auto figure = OneLine::LoadFigure(1);
  std::vector<Vec2> way{figure.Point(0).Position.Vec()};
  for (int32_t point : {1, 2, 0})
    for (Vec2 at : Line(way.back(), figure.Point(point).Position.Vec())) way.push_back(at);
  for (Vec2& at : way) at -= OneLine::kPicture.Vec() / 2;
  Draw(way);
  EXPECT_EQ(ModelOf(OneLine::kGame).GetPassTimes(1), 1);
  player.Play(0.5);
  player.Picture("oneline_won");

  Enter(LineDianDian::kGame, 1);
  player.Play(2);
  player.Picture("dots_lesson");
  auto level = player.Find("item");
  Draw(Line(level->Child(0)->Position().xy(), level->Child(1)->Position().xy()));
  EXPECT_EQ(ModelOf(LineDianDian::kGame).GetPassTimes(1), 1);

  Enter(FindFriend::kGame, 1);
  player.Picture("things");
  EXPECT_TRUE(player.Sees("Find all the pumpkins!"));
  Draw({OnBoard(player, "Pumpkin_Guide")});
  player.Play(1.2);
  EXPECT_FALSE(player.Sees("Find all the pumpkins!"));
  std::vector<Ref<FindFriend::FindFriendTarget>> targets;
  player.Find("Board")->CollectBelow(targets);
  Draw({{480, 690}});
  player.Play(0.3);
  player.Picture("things_missed");
  for (auto& target : targets) Draw({player.Find("Board")->ToLocal(target->node()->WorldPosition()).xy()});
  EXPECT_EQ(ModelOf(FindFriend::kGame).GetPassTimes(1), 1) << "things that are tapped in quick succession all count";
  player.Play(1.2);
  player.Picture("things_found");
}

TEST_F(MiniGamesTest, LinesOnlyNeedToTouchTheEdges) {
  Enter(Pipe::kGame, 1);
  const Vec2 tank = OnBoard(player, "Pipe_start_1/Connector_1"), tub = OnBoard(player, "Pipe_end_1/Connector_1");
  Draw(Line(tank - Vec2{0, 65}, tub + Vec2{0, 80}));
  EXPECT_EQ(ModelOf(Pipe::kGame).GetPassTimes(1), 1);
  Enter(LineDianDian::kGame, 1);
  auto dots = player.Find("item");
  Draw(Line(dots->Child(0)->Position().xy(), dots->Child(1)->Position().xy() - Vec2{76, 0}));
  EXPECT_EQ(ModelOf(LineDianDian::kGame).GetPassTimes(1), 1);
}

TEST_F(MiniGamesTest, FailedPipeLevelCanBeTriedAgain) {
  Hub().SetFirstGameType(ELittleGameType::Pipe);
  GetStorage<StoragePipe>().levelInfos.GetOrAdd(1)->passTime = 1;
  Enter(Pipe::kGame, 2);
  // Connects two animals without water, by a curved line.
  const Vec2 from = OnBoard(player, "Item1/Pipe_end_1/Connector_1"),
             to = OnBoard(player, "Item2/Pipe_end_1/Connector_1"), top = (from + to) / 2 + Vec2{0, 240};
  auto way = Line(from, top);
  for (Vec2 place : Line(top, to)) way.push_back(place);
  DrawOnBoard(player, way);
  player.Play(0.2);
  player.Picture("pipe_failed");
  EXPECT_GT(OnBoard(player, "X").y, from.y + 120) << "the cross must lie on the drawn pipe";
  EXPECT_EQ(Pipes().GetPassTimes(2), 0);
  player.Play(1);
  Join("Pipe_start_1", "Pipe_3", 3);
  EXPECT_FALSE(player.Sees("X"));
  Join("Item1/Pipe_end_1", "Pipe_3", 1);
  Join("Item2/Pipe_end_1", "Pipe_3", 2);
  EXPECT_EQ(Pipes().GetPassTimes(2), 1);
}

TEST_F(MiniGamesTest, QuickStrokesAreFollowedBetweenFrames) {
  Hub().SetFirstGameType(ELittleGameType::Pipe);
  GetStorage<StoragePipe>().levelInfos.GetOrAdd(1)->passTime = 1;
  Enter(Pipe::kGame, 2);
  Join("Pipe_start_1", "Pipe_3", 3, true);
  Join("Item1/Pipe_end_1", "Pipe_3", 1, true);
  Join("Item2/Pipe_end_1", "Pipe_3", 2);
  EXPECT_EQ(Pipes().GetPassTimes(2), 1);
}

TEST_F(MiniGamesTest, UnknownLevelLeadsHome) {
  Main::Game()->Fsm().ChangeState(FsmStateType::Pipe, std::make_shared<MiniGameParam>(999));
  player.Play(3);
  EXPECT_TRUE(Main::Game()->IsInDecoration());
}
// The files of a level may be missing or damaged. Then nothing of its screen may stay.
TEST(MiniGamesWithoutFiles, LeadHome) {
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 90; },
                 .tables = {{"Configs/OneLine/level", R"([{"Id": 1, "ResourceId": 999, "LevelType": 1}])"},
                            {"Configs/Pipe/level", R"([{"Id": 1, "ResourceId": 999, "LevelType": 1}])"}}}};
  AddStates(Main::Game()->Fsm());
  EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
  for (auto* game : {&OneLine::kGame, &Pipe::kGame}) {
    Main::Game()->Fsm().ChangeState(game->state, std::make_shared<MiniGameParam>(1));
    player.Play(3);
    EXPECT_TRUE(Main::Game()->IsInDecoration()) << game->key;
    EXPECT_FALSE(player.Sees("Board")) << game->key;
    EXPECT_GT(player.TakeFaults(), 0);
  }
}
// Touches beside the dots change nothing, however many there are.
TEST_F(MiniGamesTest, StrayTouchesShowOnlyOneHint) {
  Hub().SetFirstGameType(ELittleGameType::LineDianDian);
  Enter(LineDianDian::kGame, 1);
  for (int i = 0; i < 5; ++i) Draw({{480, 690}});
  player.Play(1.5);
  std::vector<Ref<DrawnLine>> hints;
  player.Find("Board")->CollectBelow(hints, false);
  EXPECT_EQ(hints.size(), 1u);
}
// In the first levels, a hand shows the way by itself. The player asks for the hint, too, and draws while it moves.
TEST(OneStrokeHint, KeepsMovingWhileThePlayerDraws) {
  Player player{
      {.tables = {{"Configs/OneLine/level", R"([{"Id": 1, "ResourceId": 3, "LevelType": 1, "TipAfterTime": 0.5}])"}}}};
  AddStates(Main::Game()->Fsm());
  EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
  ModelOf(OneLine::kGame).EnterLevel(1, LevelEntry::Play);
  player.Play(0.7);
  EXPECT_TRUE(player.Sees("GuideHand"));
  for (int hint = 0; hint < 2; ++hint) {
    player.Play(30);
    EXPECT_TRUE(player.Sees("GuideHand")) << "it goes on after a hint";
    ASSERT_TRUE(player.Tap("TipsButton"));
  }
  player.Play(0.3);
  const Vec2 start = OnBoard(player, "GuideHand");
  const Vec2 middle = player.PixelsOf(*player.Find("Board"));
  Touches::Feed({0, TouchPhase::Began, middle});
  player.Play(0.3);
  EXPECT_TRUE(player.Sees("GuideHand"));
  EXPECT_GT((OnBoard(player, "GuideHand") - start).Length(), 20);
  Touches::Feed({0, TouchPhase::Ended, middle});
  player.Play(0.1);
}

TEST_F(MiniGamesTest, LevelsUnlockOneAfterTheOther) {
  const size_t all = Hub().Icons().size();
  EXPECT_GT(all, 1u) << "all games are shown until the player has chosen one";
  Hub().SetFirstGameType(ELittleGameType::Pipe);
  const std::vector<std::string> own{std::string("Common02Atlas/") + Pipe::kGame.entry};
  GetStorage<StorageTMatch>().mainLevel = 10;
  EXPECT_EQ(Hub().Icons(), own);
  GetStorage<StorageTMatch>().mainLevel = 12;
  auto& others = ModelOf(OneLine::kGame);
  EXPECT_EQ(Pipes().GetLevelStatus(1), LevelStatus::UnLock);
  EXPECT_EQ(Pipes().GetLevelStatus(2), LevelStatus::Lock) << "the previous level isn't won yet";
  EXPECT_EQ(others.GetLevelStatus(1), LevelStatus::Lock) << "other games unlock later than the one chosen first";
  Pipes().Win(1);
  EXPECT_EQ(Pipes().GetLevelStatus(1), LevelStatus::Passed);
  EXPECT_EQ(Pipes().GetLevelStatus(2), LevelStatus::UnLock);
  EXPECT_EQ(Pipes().GetNextPlayLevelId(1), 2);
  EXPECT_EQ(Pipes().GetNextPlayLevelId(24), 0) << "VIP levels form a separate list";
  EXPECT_TRUE(Pipes().Win(1).empty()) << "only the first win pays";
  GetStorage<StorageTMatch>().mainLevel = 15;
  EXPECT_EQ(others.GetLevelStatus(1), LevelStatus::UnLock);
  EXPECT_EQ(Hub().Icons().size(), all);
  EXPECT_EQ(Hub().Icons().front(), own.front());
}

TEST_F(MiniGamesTest, ThreeReplaysADayAreFree) {
  SDK::GetInstance().words["ads"] = "none";
  Guard ads([] { SDK::GetInstance().words.clear(); });
  CrossDaysModel::Instance()->StartUp();
  EXPECT_TRUE(Pipes().Replay(1)) << "a level that was never won can be retried without a limit";
  Pipes().Win(1);
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(Pipes().Replay(1));
  EXPECT_FALSE(Pipes().Replay(1));
  EXPECT_TRUE(Pipes().Replay(2));
  EXPECT_TRUE(Pipes().CanEnterFree(1001)) << "VIP levels are always free";
  // The player puts the phone away for a night while the list is open.
  Hub().SetFirstGameType(ELittleGameType::Pipe);
  ASSERT_TRUE(Hub().Open({}, false));
  player.Play(1);
  ASSERT_TRUE(player.Tap("ItemGroup/GrayButton"));
  player.Play(0.5);
  EXPECT_TRUE(player.Sees("The video is still loading. Try again in a moment!"));
  player.Tap("OK");
  SDK::GetInstance().words.clear();
  player.Play(11);
  player.Tap("ItemGroup/GrayButton");
  player.Play(0.5);
  EXPECT_TRUE(player.Sees("ItemGroup/WatchButton")) << "no video starts without a warning";
  static_cast<ScriptedPlatform&>(Platform::Get()).Sleep(86'400'000);
  player.Play(1.5);
  EXPECT_FALSE(player.Sees("ItemGroup/WatchButton"));
  EXPECT_TRUE(Pipes().Replay(1));
}

TEST_F(MiniGamesTest, PortraitsUnlockWithTheirLevelAndDropInReplays) {
  GetStorage<StorageTMatch>().mainLevel = GameConfigManager::Instance()->GlobalConfig().AvatarUnlock;
  const auto status = [&] {
    for (auto& head : Hub().GetAvatarInfos())
      if (head.id == 1018) return head.status;
    return AvatarInfo::Locked;
  };
  EXPECT_EQ(status(), AvatarInfo::Locked);
  Pipes().Win(3);
  EXPECT_EQ(status(), AvatarInfo::Unlocked) << "the first win grants no portrait yet";
  EXPECT_TRUE(Hub().GrantsAvatar(1018) && Hub().MayRewardAvatar());
  for (int i = 0; i < 3 && status() != AvatarInfo::Owned; ++i) Pipes().Win(3);  // the third chance is certain
  EXPECT_EQ(status(), AvatarInfo::Owned);
  EXPECT_TRUE(AvatarModel::Instance()->IsUnlocked(1018));
  EXPECT_EQ(GetStorage<StorageLittleGame>().rewardAvatarTimes, 1);
  EXPECT_EQ(Hub().GetRewardedId(), 1018);
  Pipes().Win(1);
  EXPECT_EQ(Hub().GetRewardedId(), 0) << "the next win must not announce the same portrait again";
  ModelOf(OneLine::kGame).Win(3);
  EXPECT_FALSE(Hub().MayRewardAvatar()) << "the next portrait can only be won tomorrow";
}

TEST_F(MiniGamesTest, HubShowsTheNextLevelTabsAndHelp) {
  Hub().SetFirstGameType(ELittleGameType::Pipe);
  for (int32_t level : {1, 2}) Pipes().Win(level);
  ASSERT_TRUE(Hub().Open({}, false));
  player.Play(1);
  player.Picture("games_hub");
  EXPECT_TRUE(player.Sees("Level 3"));
  ASSERT_TRUE(player.Tap("Tab2"));
  player.Play(0.5);
  player.Picture("games_vip");
  ASSERT_TRUE(player.Tap("Tab1"));
  ASSERT_TRUE(player.Tap("HelpButton"));
  player.Play(0.5);
  player.Picture("games_help");
}
// Marks are only for levels that the player can play now and has never won.
TEST_F(MiniGamesTest, RemindersDisappearWithTheLastWin) {
  GetStorage<StorageTMatch>().mainLevel = 200;
  auto& bought = GetStorage<StorageGlobal>().shop.purchasedTimes;
  for (auto& game : Hub().GetOpenedGameModels()) {
    if (game->game.type == ELittleGameType::Plot) continue;  // it marks what hasn't been looked at yet
    const auto marks = [&] { return std::pair(game->IsReminder(), game->IsVIPReminder()); };
    const auto win = [&](ELittleGameTabType tab) {
      for (auto* level : game->Levels(tab)) {
        EXPECT_TRUE(game->IsReminder()) << level->Id;
        if (game->game.type == ELittleGameType::MiniCooking) MiniCooking::Kitchen(*level).Enter();  // begins its record
        game->Win(level->Id);
      }
    };
    SCOPED_TRACE(game->game.key);
    bought.Clear();
    EXPECT_EQ(marks(), std::pair(true, false));
    win(ELittleGameTabType::Normal);
    EXPECT_EQ(marks(), std::pair(false, false)) << "VIP levels aren't marked for players who never buy";
    bought.Set(IAPModel::ICEBREAK_SHOPID, 1);
    EXPECT_EQ(marks(), std::pair(true, true));
    win(ELittleGameTabType::Vip);
    EXPECT_EQ(marks(), std::pair(false, false)) << "no mark stays when all levels are won";
  }
}
TEST_F(MiniGamesTest, PurchaseMarksTheVipLevels) {
  GetStorage<StorageTMatch>().mainLevel = 30;
  GetStorage<StorageGlobal>().shop.purchasedTimes.Clear();
  Hub().SetFirstGameType(ELittleGameType::Pipe);
  for (auto* level : Pipes().Levels(ELittleGameTabType::Normal)) Pipes().Win(level->Id);
  ASSERT_TRUE(Hub().Open({}, false));
  player.Play(1);
  EXPECT_FALSE(player.Sees("Tab2/Reminder"));
  ASSERT_TRUE(player.Tap("Tab2"));
  player.Play(0.5);
  player.Picture("games_for_buyers");
  IAPController::Instance()->ClaimReward(*GameConfigManager::Instance()->GetShopCfgById(2));
  EXPECT_TRUE(player.Sees("Tab2/Reminder"));
}
TEST_F(MiniGamesTest, LockedGameShowsWhenItsFirstLevelOpens) {
  GetStorage<StorageTMatch>().mainLevel = 10;
  Hub().SetFirstGameType(ELittleGameType::Pipe);
  ASSERT_TRUE(Hub().Open({}, false));
  player.Play(1);
  player.Picture("games_locked");
  ASSERT_TRUE(player.Tap("Level\n15"));
  EXPECT_TRUE(player.Sees("Opens at toy level 15"));
  EXPECT_TRUE(player.Sees("Level\n30"));
}
TEST_F(MiniGamesTest, CompletedListOpensAtItsLastLevel) {
  Hub().SetFirstGameType(ELittleGameType::Pipe);
  const auto levels = Pipes().Levels(ELittleGameTabType::Normal);
  for (auto* level : levels) Pipes().Win(level->Id);
  ASSERT_TRUE(Hub().Open({}, false));
  player.Play(1);
  EXPECT_TRUE(player.Sees(Pipes().GetListTitle(*levels.back())));
}

TEST_F(MiniGamesTest, OneStrokeGameHasItsOwnList) {
  Hub().SetFirstGameType(ELittleGameType::OneLine);
  Hub().ShowOneLineEnter = true;
  GoHome(FsmStateType::Login);
  player.Play(3);
  player.LeaveWindows();
  player.Picture("oneline_lobby");
  ASSERT_TRUE(player.Tap("btnOneLine"));
  player.Play(1);
  player.Picture("oneline_list");
  EXPECT_TRUE(player.Sees("One Stroke"));
  EXPECT_FALSE(player.Sees("LitGItem")) << "the list must not show other games";
  ASSERT_TRUE(player.Tap("VIP"));
  player.Play(0.5);
  ASSERT_TRUE(player.Tap("Levels"));
  player.Play(0.5);
  ASSERT_TRUE(player.Tap("Play"));
  player.Play(1);
  EXPECT_EQ(ModelOf(OneLine::kGame).GetCurPlayLevel(), 1);
  EXPECT_TRUE(player.Sees("Board"));
}

}  // namespace
