#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "config/game_config_manager.h"
#include "config/game_system_config_manager.h"
#include "config/localization_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/lobby.h"
#include "core/fsm.h"
#include "core/game.h"
#include "core/launch_steps.h"
#include "core/services/currency_service.h"
#include "core/services/mini_games_service.h"
#include "core/services/next_level_service.h"
#include "decoration/manager.h"
#include "decoration/map/deco_map.h"
#include "economy/currency_model.h"
#include "economy/energy_model.h"
#include "economy/lives_bank_model.h"
#include "economy/shop/shop_book.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/files/files.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "engine/scene/camera.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "items/rewards.h"
#include "liveops/framework/activity_model.h"
#include "lobby/chests/level_chest_model.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/guide/guide_view.h"
#include "lobby/in_sight.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "lobby/lobby_task_system.h"
#include "lobby/story/story_sub_system.h"
#include "progress/home_param.h"
#include "progress/level_data.h"
#include "progress/level_result.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/player.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/rewards/reward_views.h"
#include "ui/ui_root.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

using Type = UILobbyNavigationBarViewUIType;

// The number of buttons on each side.
constexpr int32_t kCrowd = 15;
bool crowded = false;
bool second = false;  // the uppermost button takes its second place, at the lower end
int32_t taps = 0, gain = 0;
struct Many : LobbyEntry {
  bool Shown() override { return crowded; }
  void OnTap() override { ++taps; }
  int32_t TakeGained() override { return std::exchange(gain, 0); }
  LobbyFace Face() override {
    return {.leftMs = 5 * 3600'000,
            .claim = Index() % 3 == 0,
            .part = Index() % 2 ? -1 : float(Index()) / kCrowd,
            .stock = Index() % 3 == 1 ? 12345 : 0};
  }
  size_t Index() const { return SceneObject()->Index(); }
};
const bool many = [] {
  for (int32_t i = 0; i < 2 * kCrowd; ++i)
    RegisterLobbyEntry({"ButtonMany" + std::to_string(i), &kViewKind<Many>, kClassicPage | kTMatchPage | kScrewPage,
                        [] { return second; }});
  return true;
}();
// The game's table with rows for these buttons, which are sorted above all others.
std::string ManyRows() {
  std::string rows;
  ReadFile("content/Configs/GameSystem/buttonorder.json", rows);
  rows.resize(rows.rfind(']'));
  for (int32_t i = 0; i < 2 * kCrowd; ++i)
    for (int32_t page : {1, 3})
      rows += Format(R"(,{{"Pos":{0},"ButtonNameString":"ButtonMany{1}","Sort1":{2},"Sort2":{3}}})", i % 2 + page, i,
                     -i, i == 28 ? 1000 : -i);
  return rows + "]";
}

struct Lobby : testing::Test {
  Player player{{.tables = {{"Configs/GameSystem/buttonorder", ManyRows()}}}};
  Lobby() {
    AddStates(Main::Game()->Fsm());
    GetStorage<StorageGlobal>().guide.worldIntroFinished.Set(1, true);
    FinishLessons();
  }
  void Arrive(int32_t level) {
    GetStorage<StorageTMatch>().mainLevel = level;
    // Otherwise offers would open by themselves.
    auto& global = GetStorage<StorageGlobal>();
    global.shop.purchasedTimes.Set(IAPModel::ICEBREAK_SHOPID, 1);
    global.startPack.nextPopTime = GetStorage<StorageScrew>().startPack.nextPopTime = uint64_t(-1);
    GoHome(FsmStateType::Login);
    player.Play(3);
    player.LeaveWindows();
  }
  static std::shared_ptr<TMatchLevelData> Won(int32_t level, int32_t stars) {
    auto data = std::make_shared<TMatchLevelData>();
    data->level = level;
    data->stars = stars;
    data->win = true;
    return data;
  }
  // Comes home, and returns for how many seconds the player sees what the button has gained, before a window opens.
  double SeesGainFor(const std::string& button) {
    GoHome(FsmStateType::Login);
    double seen = 0;
    EXPECT_TRUE(player.Waits([&] {
      const auto gained = player.Find(button + "/Gained");
      if (gained && gained->Active() && gained->Scale().x > 0.9f) seen += Time().realDelta;
      return UIViewSystem::Instance()->HasPopup();
    }));
    return seen;
  }
  // Items from a level fly from the button that starts the next one.
  void ExpectFlightFromLevel() {
    auto& flights = FlySystem::Instance();
    ASSERT_TRUE(player.Waits([&] { return flights.Root()->ChildCount() > 0; }, 5));
    const auto level = FindFlyTarget(ItemType::None, kFlyHome);
    ASSERT_TRUE(level);
    const Vec2 from = flights.Root()->Child(0)->WorldPosition().xy();
    EXPECT_LT((from - flights.PlaceOf(level)).Length(), 80);
  }
  static Type Page() { return CommonUtils::TryGetLobbyView()->NavBarView()->GetUIType(); }
};

// The button's event ends between two refreshes.
TEST_F(Lobby, AnExpiredButtonDoesNothing) {
  EntryHost lobby{"ButtonMany0"};
  for (bool open : {true, false}) {
    crowded = true;
    player.Play(1.1);
    crowded = open;
    player.Tap("ButtonMany0");
    EXPECT_EQ(std::exchange(taps, 0), open);
  }
  crowded = false;
}

TEST_F(Lobby, SpareLivesAreGrantedOnArrival) {
  Arrive(12);
  EXPECT_GT(LivesBankModel::Instance()->Count(), 0);
}

TEST_F(Lobby, TabsLeadToPagesAndBack) {
  Arrive(12);
  EXPECT_TRUE(player.Sees("Level 12"));
  player.Picture("lobby");
  ASSERT_TRUE(player.Tap("UINavigationBar/Root/Shop"));
  EXPECT_EQ(Page(), Type::Shop) << "the page changes in the frame of the tap";
  player.Play(1);
  EXPECT_FALSE(player.Sees("LevelButton")) << "a hidden page is inactive";
  player.Picture("lobby_shop");
  ASSERT_TRUE(player.Tap("UINavigationBar/Root/Energy"));
  player.Play(1);
  EXPECT_TRUE(player.Sees("UseButton")) << "the first visit brings spare lives";
  player.Picture("lobby_lives");
  EXPECT_TRUE(player.Tap("UINavigationBar/Root/Main"));
  player.Play(1);
  EXPECT_TRUE(player.Tap("LevelButton"));
  player.Play(1);
  EXPECT_TRUE(UIViewSystem::Instance()->HasPopup()) << "the next level is one tap away";
}

TEST_F(Lobby, TheCoinCounterRisesWhenTheCoinsArrive) {
  Arrive(12);
  auto& purse = *CurrencyModel::Instance();
  const auto had = purse.GetRes(ResourceId::Coin);
  const auto shows = [&](int32_t more) {
    return player.Text("CurrencyCoin/CountText") == Format("{0:N0}", had + more);
  };
  purse.AddRes(ResourceId::Coin, 100, {});
  EXPECT_TRUE(player.Waits([&] { return shows(100); })) << "the counter updates by itself";
  const std::vector<ItemData> gift{{1, 50}};
  CommonUtils::AddRewards(gift, {});
  ShowGranted(gift, {});
  player.Play(1.5);
  EXPECT_TRUE(shows(100)) << "the coins are still in the reward window";
  ASSERT_TRUE(player.Tap("ContinueButton"));
  player.Play(0.5);
  EXPECT_TRUE(shows(100)) << "the coins are still flying";
  EXPECT_TRUE(player.Waits([&] { return shows(150); }));
}

TEST_F(Lobby, OffersAfterAPurchaseWaitForTheMainPage) {
  ActivityModel::Instance().Take({FromCalendar("kitten_wheel")});
  Arrive(60);
  ASSERT_TRUE(player.Tap("UINavigationBar/Root/Shop"));
  player.Play(1);
  IAPSuccessEvent sale;
  sale.shop = GameConfigManager::Instance()->GetShopCfgById(1).get();
  EventDispatcher::Instance().DispatchEventImmediately(sale);
  player.Play(1);
  EXPECT_FALSE(player.Sees("UIKittenWheelMain(Clone)"));
  player.Tap("UINavigationBar/Root/Main");
  player.Play(1);
  EXPECT_TRUE(player.Sees("UIKittenWheelMain(Clone)")) << "the purchase has earned a spin";
  player.Play(2);  // its bar fills
}

TEST(ButtonOrder, NamesOnlyExistingButtons) {
  Player player;
  std::set<std::string> names;
  for (auto& slot : LobbyEntries()) names.insert(slot.name);
  for (int32_t place = 1; place <= 4; ++place)
    for (auto& row : GameSystemConfigManager::Instance()->GetButtonOrders(place))
      EXPECT_TRUE(names.contains(row->ButtonNameString)) << row->ButtonNameString;
}

TEST_F(Lobby, FifteenButtonsOnEachSideCanBeScrolled) {
  crowded = true;
  Arrive(12);
  EXPECT_EQ(player.Find("LeftGroup/ScrollView/Viewport/Content")->Child(0)->Name(), "ButtonMany28") << "in table order";
  player.Picture("lobby_crowd");
  auto stock = player.Find("LeftGroup/ScrollView/Viewport/Content")->Child(1)->Find<Label>("Stock/Text");
  EXPECT_LT(stock->PreferredSize().x, RectOf(stock->node()).Size().x) << "a large number fits";
  EXPECT_TRUE(player.Sees("LeftGroup/ScrollView/ArrowTip/Down/Badge")) << "a reward can be claimed further down";
  EXPECT_TRUE(player.Tap("LeftGroup/ScrollView/ArrowTip/Down"));
  player.Play(0.5);
  EXPECT_TRUE(player.Tap("ButtonMany0"));
  EXPECT_FALSE(player.Sees("LeftGroup/ScrollView/ArrowTip/Down"));
  crowded = false;
  player.Play(1.1);
  EXPECT_FALSE(player.Sees("LeftGroup/ScrollView/ArrowTip/Up"));
}

// Events that become known late push their buttons in above the others.
TEST_F(Lobby, ATapReachesTheButtonThatHasJustMovedAway) {
  Arrive(60);
  const Vec2 place = player.PixelsOf(*player.Find("ButtonCollectCrad"));
  crowded = true;
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ButtonMany28"); }));
  taps = 0;
  player.TapAt(place);
  player.Play(1);
  EXPECT_TRUE(player.Sees("UICollectCardMain(Clone)"));
  EXPECT_EQ(taps, 0);
  UIViewSystem::Instance()->CloseAll({UIViewLayer::Lobby});
  player.Play(1);
  player.TapAt(place);
  EXPECT_EQ(taps, 1);
  crowded = false;
}

// The daily gift's button moves down as soon as the gift is claimed.
TEST_F(Lobby, AButtonTakesItsOtherPlaceSoon) {
  crowded = true;
  Arrive(12);
  const auto button = player.Find("ButtonMany28");
  EXPECT_EQ(button->Index(), 0u);
  second = true;
  player.Play(1.1);
  EXPECT_EQ(button->Index() + 1, button->Parent()->ChildCount());
  crowded = second = false;
}

TEST_F(Lobby, ALessonKeepsItsTargetInSight) {
  Arrive(60);
  auto& guides = *GuideSubSystem::Instance();
  GetStorage<StorageGlobal>().guide.guideFinished.Remove("GUIDE_1601");
  ASSERT_TRUE(guides.Trigger(GuideTrigger::CollectCard));
  player.Play(1);
  ASSERT_TRUE(guides.IsShowingGuide());
  crowded = true;  // events have added their buttons
  player.Play(1.5);
  EXPECT_TRUE(player.FollowsLesson());
  crowded = false;
  player.Play(0.5);
  EXPECT_FALSE(guides.IsShowingGuide());
}

TEST_F(Lobby, AColumnScrollsBackUnlessThePlayerMovedIt) {
  crowded = true;
  Arrive(12);
  auto column = player.Find("LeftGroup/ScrollView")->Get<ScrollView>();
  for (const bool moved : {false, true}) {
    BringIntoSight(player.Root()->FindDeep("ButtonMany0"));
    player.Play(0.5);
    EXPECT_LT(column->Normalized().y, 0.4f);
    if (moved) column->SetNormalized({0, 0.5f});
    player.Play(3);
    EXPECT_NEAR(column->Normalized().y, moved ? 0.5f : 1, 0.01f);
  }
  crowded = false;
}

TEST_F(Lobby, WinsInARowAreExplainedOnce) {
  auto& hat = GetStorage<StorageGlobal>().glodenHatter;
  hat.winningStreakCnt = 2;
  Arrive(16);
  EXPECT_TRUE(player.Sees("PullIcon"));
  EventDispatcher::Instance().DispatchEventImmediately(EventName::LobbyRefreshShow);
  EXPECT_TRUE(player.Sees("PullIcon")) << "the icon stays after a refresh";
  auto opens = [] {
    return std::ranges::any_of(UIViewSystem::Instance()->OpenViews(),
                               [](auto& view) { return view->Kind().name == "UITMatchGoldenHatterHelp"; });
  };
  for (bool first : {true, false}) {
    for (int i = 0; i < 8 && UIViewSystem::Instance()->HasPopup(); ++i) {  // offers
      player.Tap("Root/CloseButton");
      player.Play(1);
    }
    ASSERT_TRUE(player.Tap("LevelButton"));
    player.Play(1);
    EXPECT_EQ(opens(), first);
    if (first) player.Picture("hat_help");
  }
}

TEST_F(Lobby, CountersStayNarrowInAWideWindow) {
  Arrive(12);
  SetScreenSize({1920, 1080});
  player.Play(0.2);
  for (auto* counter : {"CurrencyLive", "CurrencyCoin", "CurrencyStars"})
    EXPECT_LT(RectOf(player.Find(counter)).Size().x, 500) << counter;
}

TEST_F(Lobby, HasRoomForItsButtonTextsInEveryLanguage) {
  Arrive(45);
  auto& texts = LocalizationManager::Instance();
  std::vector<Ref<Label>> labels;
  player.Find("LevelGroup")->Parent()->CollectBelow(labels);
  for (std::string_view language : LocalizationManager::supportedLocale) {
    texts.SetCurrentLocale(language);
    EventDispatcher::Instance().DispatchEventImmediately(EventName::LobbyRefreshShow);
    player.Play(0.1);
    for (auto& label : labels)
      if (label->node()->Active())
        EXPECT_LE(label->Block().Size().y, RectOf(label->node()).Size().y * 1.15f + 4) << language << label->Text();
  }
  texts.SetCurrentLocale("en");
}

TEST_F(Lobby, SlidesOutAndBackOnRequest) {
  Platform::Get().safeArea.height -= 0.07f;  // the counters are below a camera
  Arrive(12);
  const Vec2 before = player.PixelsOf(*player.Find("LevelButton"));
  EventDispatcher::Instance().DispatchEvent(LobbyMainShowStateEvent{.enable = false});
  player.Play(0.5);
  EXPECT_LT(player.PixelsOf(*player.Find("LevelButton")).y, 0);
  Vec3 counters[4], screen[4];
  RectOf(player.Find("TopPanelHome")).WorldCorners(counters);
  RectOf(player.Root()).WorldCorners(screen);
  EXPECT_GT(counters[0].y, screen[1].y);
  EventDispatcher::Instance().DispatchEvent(LobbyMainShowStateEvent{.enable = true});
  player.Play(0.5);
  EXPECT_NEAR(player.PixelsOf(*player.Find("LevelButton")).y, before.y, 1);
}

TEST_F(Lobby, AWonLevelIsPaidOnceAndFillsTheChests) {
  GetStorage<StorageTMatch>().mainLevel = 30;
  LevelResult::Put(Won(29, 3));
  EXPECT_EQ(kLevelChest.read().total, 1) << "the win counts before it is shown";
  GoHome(FsmStateType::Login);
  ExpectFlightFromLevel();
  player.Play(0.5);
  player.Picture("lobby_result");
  player.Play(4.5);
  auto& chests = *LevelChestModel::Instance();
  EXPECT_EQ(CurrencyModel::Instance()->GetRes(ResourceId::Key), 3);
  EXPECT_EQ(kStarChest.read().total, 3);
  EXPECT_EQ(kLevelChest.read().total, 1);
  GoHome(FsmStateType::Login);
  player.Play(4);
  EXPECT_EQ(CurrencyModel::Instance()->GetRes(ResourceId::Key), 3) << "the stars are granted only once";

  // Two wins without a return to the lobby in between.
  LevelResult::Put(Won(29, 3));
  LevelResult::Settle();
  GetStorage<StorageTMatch>().mainLevel = 31;
  LevelResult::Put(Won(30, 2));
  GoHome(FsmStateType::Login);
  player.Play(5);
  EXPECT_EQ(CurrencyModel::Instance()->GetRes(ResourceId::Key), 8);

  // What is left over from a full chest counts for the next one.
  kStarChest.write({chests.Full(kStarChest) + 2, 0});
  for (int i = 0; i < 5 && player.Sees("Root/CloseButton"); ++i) {  // offers
    player.Tap("Root/CloseButton");
    player.Play(1);
  }
  player.Play(1.1);
  const int32_t coins = CurrencyModel::Instance()->GetRes(ResourceId::Coin);
  player.Picture("lobby_chest_full");
  ASSERT_TRUE(player.Tap("ButtonStars"));
  EXPECT_GT(CurrencyModel::Instance()->GetRes(ResourceId::Coin), coins) << "the coins are granted immediately";
  EXPECT_EQ(kStarChest.read().total, 2);
  EXPECT_EQ(kStarChest.read().index, 1);
}

TEST_F(Lobby, ButtonsShowWhatALevelHasBroughtBeforeAWindowOpens) {
  GetStorage<StorageTMatch>().mainLevel = 30;
  LevelResult::Put(Won(29, 3));
  EXPECT_GT(SeesGainFor("ButtonStars"), 0.5);
}

TEST_F(Lobby, AWindowWaitsForWhatAButtonHasGained) {
  GetStorage<StorageTMatch>().mainLevel = 30;
  crowded = true;
  gain = 5;
  EXPECT_GT(SeesGainFor("ButtonMany0"), 0.5);
  crowded = false;
}

// The player put the phone away right after winning.
TEST_F(Lobby, StarsReachAnotherDeviceWithTheSave) {
  Arrive(30);
  const int64_t stars = Currency::Get().Amount(ResourceId::Key);
  LevelResult::Put(Won(29, 3));
  Preferences::Get().DeleteAll();
  LevelResult::Settle();
  EXPECT_EQ(Currency::Get().Amount(ResourceId::Key), stars + 3);
  LevelResult::Settle();
  EXPECT_EQ(Currency::Get().Amount(ResourceId::Key), stars + 3);
}

TEST_F(Lobby, ChestsOpenInTheirOwnColour) {
  Arrive(30);
  const std::tuple<const ChestKind&, const char*, const char*> chests[] = {{kStarChest, "ButtonStars", "box_purple"},
                                                                           {kLevelChest, "ButtonGradeBox", "box_blue"}};
  for (auto& [chest, button, picture] : chests) {
    chest.write({LevelChestModel::Instance()->Full(chest), 0});
    player.Play(1.1);
    ASSERT_TRUE(player.Tap(button));
    player.Play(1);
    EXPECT_EQ((*player.Find("GradeOff")->Get<Image>()->sprite)->name, picture);
    player.LeaveWindows();
  }
}

TEST_F(Lobby, ChestsCountWinsBeforeTheyAppear) {
  const int32_t shows = GameConfigManager::Instance()->GlobalConfig().LevelChestUnlcok;
  for (int32_t won = 1; won < shows; ++won) {
    GetStorage<StorageTMatch>().mainLevel = won + 1;
    EXPECT_EQ(LevelChestModel::Instance()->IsOpen(kLevelChest), won + 1 == shows);
    LevelResult::Put(Won(won, 3));
    EXPECT_EQ(kLevelChest.read().total, won);
    EXPECT_EQ(kStarChest.read().total, 3 * won);
  }
  EXPECT_EQ(LevelChestModel::Instance()->TakeGained(kLevelChest), 1) << "the button shows only the last win";

  // Older saves arrive at this level without counted wins.
  kLevelChest.write({0, 0});
  RunStepsBeforeLogin();
  RunStepsBeforeLogin();
  EXPECT_EQ(kLevelChest.read().total, 1);
}

// Stands in for the hub of the mini-games, as far as the lobby uses it.
struct SomeGames : MiniGamesService {
  Service<MiniGamesService> service{this};
  CommonRes::AssetState state = CommonRes::AssetState::UnDownload;
  int opened = 0;
  std::vector<std::string> Icons() const override { return {"UIIconAllAtlas/dice", "UIIconAllAtlas/puzzle"}; }
  CommonRes::AssetState AssetState() const override { return state; }
  float DownloadPart() const override { return 0.42f; }
  void StartDownload() override { state = CommonRes::AssetState::Downloading; }
  bool MayChoose() const override { return opened == 0; }
  bool Open(LobbyTurn, bool) override { return ++opened, true; }
};
TEST_F(Lobby, DownloadsMiniGamesOnlyOnRequest) {
  SomeGames games;
  Arrive(12);
  EXPECT_EQ(player.Text("btnLittleGame/Time"), "Download");
  ASSERT_TRUE(player.Tap("btnLittleGame"));
  EXPECT_EQ(player.Text("btnLittleGame/Time"), "42%") << "the progress shows in the frame of the tap";
  player.Tap("btnLittleGame");
  EXPECT_EQ(games.opened, 0);
  games.state = CommonRes::AssetState::Downloaded;
  for (int returns = 0; returns < 10; ++returns) Arrive(12);
  EXPECT_EQ(games.opened, 1) << "the player is asked to choose a first game only once";
  ASSERT_TRUE(player.Tap("btnLittleGame"));
  EXPECT_EQ(games.opened, 2);
}

TEST_F(Lobby, LessonsBringTheirButtonIntoSight) {
  crowded = true;
  SomeGames games;
  games.state = CommonRes::AssetState::Downloaded;
  games.opened = 1;  // the player has chosen a first game
  GetStorage<StorageGlobal>().guide.guideFinished.Remove("GUIDE_205");
  for (int returns = 0; returns < 10 && GuideSubSystem::Instance()->GetCurGuideId().empty(); ++returns)
    Arrive(GameConfigManager::Instance()->GlobalConfig().LittlegameUnlock);
  ASSERT_EQ(GuideSubSystem::Instance()->GetCurGuideId(), "GUIDE_205");
  player.Play(0.5);
  player.Picture("guide_games");
  EXPECT_TRUE(player.Tap("btnLittleGame"));
  EXPECT_EQ(games.opened, 2);
  crowded = false;
}

TEST_F(Lobby, AStoryIsToldOnce) {
  Arrive(2);
  auto& stories = *StorySubSystem::Instance();
  ASSERT_TRUE(stories.CanTriggerStory(StoryTrigger::AfterWorldIntro, "1"));
  stories.Play(StoryTrigger::AfterWorldIntro, "1").Detach();
  player.Play(1);
  UIViewSystem::Instance()->CloseAll({});  // as on the way to the login
  player.Play(1);
  EXPECT_TRUE(stories.CanTriggerStory(StoryTrigger::AfterWorldIntro, "1")) << "the story was interrupted";
  Arrive(2);
  stories.Play(StoryTrigger::AfterWorldIntro, "1").Detach();
  player.Play(0.3);
  player.TapAt({200, 300});
  player.Play(0.4);
  EXPECT_FALSE(player.Sees("Otto")) << "an early tap doesn't skip unread text";
  player.TapAt({200, 300});
  player.Play(0.4);
  EXPECT_TRUE(player.Sees("Otto"));
  player.Play(3.4);  // it goes on by itself
  player.Picture("story");
  player.Play(2 * 3.4);
  EXPECT_FALSE(stories.IsShowing());
  EXPECT_FALSE(stories.CanTriggerStory(StoryTrigger::AfterWorldIntro, "1"));
  player.Play(1);
  EXPECT_TRUE(player.Tap("LevelButton")) << "the lobby came back";
}

struct MixLobby : Lobby {
  MixLobby() {
    UIViewSystem::isMixGamePlayer = [] { return true; };
  }
  ~MixLobby() override { UIViewSystem::isMixGamePlayer = nullptr; }
};

TEST_F(MixLobby, HasAPageForEachGame) {
  GetStorage<StorageScrew>().mainLevel = 7;
  Arrive(12);
  EXPECT_EQ(Page(), Type::Main);
  EXPECT_TRUE(player.Sees("Level 12"));
  constexpr int32_t kGameCoin = 4;
  EXPECT_EQ(FlySystem::Instance().GetTargetTransform(kGameCoin)->Name(), "btnLittleGame");
  ASSERT_TRUE(player.Tap("UINavigationBar/Root/ScrewGameMain"));
  player.Play(1);
  EXPECT_TRUE(player.Sees("Level 7"));
  EXPECT_FALSE(player.Sees("Level 12"));
  player.Picture("lobby_screws");
  EXPECT_TRUE(FlySystem::Instance().GetTargetTransform(kGameCoin)->Active());
  constexpr int32_t kSlot = 2001;  // an item that has no counter
  auto level = FlySystem::Instance().GetTargetTransform(kSlot);
  ASSERT_TRUE(level);
  EXPECT_EQ(GuideSubSystem::Instance()->GetTarget(GuideTargetType::LobbyLevelButton), level) << "lessons point here";
  EXPECT_LT(std::abs(FlySystem::Instance().PlaceOf(level).x), 100) << "the button is on this page";
  EXPECT_EQ(ScrewLobbyPage(), MixGamePlayType::ScrewGame) << "the player will return to this page";
  player.Tap("CurrencyCoin");
  player.Play(1);
  EXPECT_TRUE(UIViewSystem::Instance()->HasPopup()) << "the shop opens as a window, because it has no tab here";
  player.Tap("Root/CloseButton");
  player.Play(1);
  player.Tap("UINavigationBar/Root/Main");
  player.Play(1);
  player.LeaveWindows();
  EXPECT_EQ(player.Sees("ButtonTeam"), bool(FindLobbyPage(Type::Team)));
  if (player.Sees("ButtonTeam")) player.Tap("ButtonTeam");
  player.Play(1);
  player.Picture("mix_team");
  EXPECT_EQ(UIViewSystem::Instance()->HasPopup(), bool(FindLobbyPage(Type::Team)));
}

TEST_F(MixLobby, BothPagesHaveRoomForFifteenButtonsASide) {
  crowded = true;
  Arrive(12);
  player.Picture("mix_crowd");
  for (auto* page : {"Main", "ScrewGameMain"}) {
    player.Tap(std::string("UINavigationBar/Root/") + page);
    player.Play(1);
    EXPECT_TRUE(player.Tap("RightGroup/ScrollView/ArrowTip/Down")) << page;
    player.Play(0.5);
    EXPECT_TRUE(player.Tap("ButtonMany1")) << page;
  }
  player.Picture("mix_crowd_screws");
  crowded = false;
}

TEST_F(MixLobby, AWonScrewLevelPaysOnce) {
  GetStorage<StorageScrew>().curLobbyUIType = int32_t(MixGamePlayType::ScrewGame);
  GetStorage<StorageScrew>().playerInfo.unclaimedLevelReward.unClaimedCoinCount = 40;
  GetStorage<StorageScrew>().playerInfo.unclaimedLevelReward.unClaimedWeeklyCount = 2;  // wait for the server's time
  GoHome(FsmStateType::Login);
  ExpectFlightFromLevel();
  Arrive(12);
  EXPECT_EQ(Page(), Type::ScrewGameMain) << "the lobby opens the last page";
  EXPECT_EQ(CurrencyModel::Instance()->GetRes(ResourceId::Coin), 40);
  Arrive(12);
  EXPECT_EQ(CurrencyModel::Instance()->GetRes(ResourceId::Coin), 40);
  EXPECT_FALSE(player.Sees("UINormalLayerBlock(Clone)")) << "nothing blocks the lobby";
}

// The player taps the button as soon as it appears.
TEST_F(MixLobby, OneTapStartsAScrewLevelDespiteFlyingCoins) {
  GetStorage<StorageScrew>().curLobbyUIType = int32_t(MixGamePlayType::ScrewGame);
  Arrive(12);
  EnergyModel::Instance()->SetEnergyFull();
  GetStorage<StorageScrew>().playerInfo.unclaimedLevelReward.unClaimedCoinCount = 40;
  GoHome(FsmStateType::ScrewGame);
  ASSERT_TRUE(player.Waits([&] { return player.Sees("UINormalLayerBlock(Clone)"); }));
  player.TapAt(player.PixelsOf(*player.Find("LevelButton")));
  EXPECT_TRUE(player.Waits([] { return Main::Game()->Fsm().CurrentState()->Type() == FsmStateType::ScrewGame; }, 4));
}

// The player has changed the page while the list of the main page was showing something.
TEST_F(MixLobby, TaskListWaitsUntilAnOpenWindowCloses) {
  Arrive(12);
  GetStorage<StorageScrew>().playerInfo.unclaimedLevelReward.unClaimedCoinCount = 40;
  UIViewSystem::Instance()->Open("ShopWholePopup");
  LobbyTaskSystem::Instance()->Start(LobbyList::Screws);
  player.Play(1);
  EXPECT_EQ(CurrencyModel::Instance()->GetRes(ResourceId::Coin), 0);
  EXPECT_TRUE(player.Tap("Root/CloseButton"));
  player.Play(2);
  EXPECT_EQ(CurrencyModel::Instance()->GetRes(ResourceId::Coin), 40);
}

// Otherwise the rest of the list would open behind the clouds, and count as seen.
TEST_F(MixLobby, StartingAScrewLevelEndsTheTaskList) {
  Arrive(12);
  EnergyModel::Instance()->SetEnergyFull();
  GetStorage<StorageScrew>().playerInfo.unclaimedLevelReward.unClaimedCoinCount = 40;
  UIViewSystem::Instance()->Open("ShopWholePopup");
  LobbyTaskSystem::Instance()->Start(LobbyList::Screws);
  player.Play(1);
  EXPECT_TRUE(player.Tap("Root/CloseButton"));
  ASSERT_TRUE(player.Waits([] { return !UIViewSystem::Instance()->HasPopup(); }));
  ASSERT_TRUE(NextScrewLevel::Get().Open({}));
  player.Play(2);
  EXPECT_EQ(CurrencyModel::Instance()->GetRes(ResourceId::Coin), 0);
}

// An accepted invitation leads through the windows of its event into a level, which ends the list.
TEST_F(Lobby, AnAcceptedInvitationCountsAsShown) {
  Arrive(60);
  EnergyModel::Instance()->SetEnergyFull();
  ActivityModel::Instance().Take({FromCalendar("speed_race")});
  const auto invited = [&] { return player.Sees("UISpeedRaceEntrance(Clone)"); };
  for (int visit = 0; visit < 4 && !invited(); ++visit) {
    LobbyTaskSystem::Instance()->Start(LobbyList::TripleMatch);
    player.Waits(invited, 4);
  }
  ASSERT_TRUE(invited());
  const auto plays = [] { return Main::Game()->IsIn(FsmStateType::TripleMatch); };
  for (int window = 0; window < 3; ++window) player.Play(1), player.Tap("Root/PlayButton");
  ASSERT_TRUE(player.Waits(plays));
  EXPECT_GT(Preferences::Get().GetInt("Lobby.Window.SpeedRace", 0), 0) << "otherwise it would always come first";
  ActivityModel::Instance().Take({FromCalendar("speed_race"), FromCalendar("dig_treasure")});
  for (size_t windows : {0, 0, 1}) {
    GoHome(FsmStateType::TripleMatch);
    player.Play(3);
    EXPECT_EQ(player.LeaveWindows().size(), windows) << "after an accepted invitation, the next one waits";
  }
}

struct Tutorials : Lobby {
  Tutorials() { GetStorage<StorageGlobal>().guide.guideFinished.Clear(); }
  GuideSubSystem& Guides() { return *GuideSubSystem::Instance(); }
};

TEST_F(Tutorials, OneStepLeadsToTheNext) {
  Arrive(3);
  player.Play(3);
  ASSERT_EQ(Guides().GetCurGuideId(), "GUIDE_201");
  ASSERT_TRUE(Guides().IsShowingGuide());
  player.Picture("guide_build");
  player.TapAt(player.PixelsOf(*player.Find("LevelButton")));
  player.Play(0.5);
  EXPECT_FALSE(UIViewSystem::Instance()->HasPopup()) << "everything else is blocked";
  ASSERT_TRUE(player.Tap("UIWorldMainBubble(Clone)"));
  player.Play(2);
  EXPECT_TRUE(Guides().IsFinished("GUIDE_201"));
  EXPECT_EQ(Guides().GetCurGuideId(), "GUIDE_202");
  player.Picture("guide_confirm");
}

// First "Quit the game?" covers the lesson, then the panel that the player should open.
TEST_F(Tutorials, ContinueAfterTheQuitQuestionIsDeclined) {
  Arrive(3);
  player.Play(3);
  Platform::Get().BackPressed();
  player.Play(1);
  ASSERT_TRUE(UIViewSystem::Instance()->HasPopup());
  player.Tap("No");
  player.Play(1);
  ASSERT_EQ(Guides().GetCurGuideId(), "GUIDE_201");
  ASSERT_TRUE(player.Tap("UIWorldMainBubble(Clone)"));
  player.Play(2);
  EXPECT_EQ(Guides().GetCurGuideId(), "GUIDE_202");
}

// Everything else is blocked, so the player couldn't bring the building back into sight.
TEST_F(Tutorials, TheFirstBuildingStaysOnTheScreen) {
  Arrive(3);
  player.Play(3);
  ASSERT_TRUE(Guides().HoldsPlayer());
  const auto bubble = player.Find("UIWorldMainBubble(Clone)");
  const Vec2 before = player.PixelsOf(*bubble);
  player.Drag("UIWorldMainBubble(Clone)", {-300, -900});
  DecoManager::Instance()->RewardAreaTheme(2, 1);  // it was paid for late
  player.Play(1);
  EXPECT_LT((player.PixelsOf(*bubble) - before).Length(), 10);
}

// The player has just moved the building below the lobby's buttons, and couldn't bring it back during the lesson.
TEST_F(Tutorials, TheFirstBuildingMovesOutFromUnderAButton) {
  auto& done = GetStorage<StorageGlobal>().guide.guideFinished;
  done.Set("GUIDE_201", "GUIDE_201");
  Arrive(3);
  const auto bubble = player.Find("UIWorldMainBubble(Clone)");
  const Vec2 way = player.PixelsOf(*player.Find("LevelButton")) - player.PixelsOf(*bubble);
  player.Drag("UIWorldMainBubble(Clone)", way * Canvas::TopOf(*bubble)->UnitsPerPixel(), 2);
  player.Play(1);
  done.Remove("GUIDE_201");
  ASSERT_TRUE(Guides().Trigger(GuideTrigger::AfterAddResources, "3"));
  player.Play(2);
  EXPECT_TRUE(player.FollowsLesson());
  player.Play(1);
  EXPECT_EQ(Guides().GetCurGuideId(), "GUIDE_202");
}

// The lobby's other pages cover the town, and the player couldn't leave them during the lesson.
TEST_F(Tutorials, BuildingLessonsWaitUntilTheTownIsVisible) {
  auto& done = GetStorage<StorageGlobal>().guide.guideFinished;
  done.Set("GUIDE_201", "GUIDE_201");
  Arrive(3);
  done.Remove("GUIDE_201");
  for (auto* page : {"Shop", "Main"}) {
    player.Tap(Format("UINavigationBar/Root/{0}", page));
    player.Play(1);
    EXPECT_EQ(Guides().Trigger(GuideTrigger::AfterAddResources, "3"), page == std::string("Main"));
  }
}

// The pictures of the area may arrive while the player is on another page.
TEST_F(Tutorials, BuildingLessonsEndOnTheShopPage) {
  auto& done = GetStorage<StorageGlobal>().guide.guideFinished;
  done.Set("GUIDE_201", "GUIDE_201");
  Arrive(3);
  done.Remove("GUIDE_201");
  DecoMap::Instance()->ShowBubbles(false);
  player.Play(0.1);
  ASSERT_TRUE(Guides().Trigger(GuideTrigger::AfterAddResources, "3"));
  player.Tap("UINavigationBar/Root/Shop");
  player.Play(1);
  DecoMap::Instance()->ShowBubbles(true);
  player.Play(1);
  EXPECT_TRUE(Guides().GetCurGuideId().empty());
}

// The player goes on tapping, and the next tap hits the text that has just appeared.
TEST_F(Tutorials, AnEarlyTapDoesNotCloseThem) {
  Arrive(12);
  auto views = UIViewSystem::Instance();
  views->CloseAll({});
  player.Play(0.5);
  views->Open<GuideView>(GuideView::Sample());
  player.Play(0.1);
  player.TapAt({200, 300});
  player.Play(0.5);
  EXPECT_TRUE(views->Get<GuideView>());
  player.TapAt({200, 300});
  player.Play(0.5);
  EXPECT_FALSE(views->Get<GuideView>());
}

TEST_F(Tutorials, AVanishedTargetReleasesThePlayer) {
  Arrive(2);
  player.Play(2);
  auto target = Node::Make("Target", UIRoot::Instance().mRoot);
  Guides().RegisterTarget(GuideTargetType::LobbyLevelButton, target);
  GetStorage<StorageGlobal>().guide.guideFinished.Set("GUIDE_202", "GUIDE_202");
  ASSERT_TRUE(Guides().Trigger(GuideTrigger::GuideEnd, "GUIDE_202"));
  player.Play(1);
  ASSERT_TRUE(Guides().IsShowingGuide());
  CommonUtils::TryGetLobbyView()->Hide();
  Destroy(target);
  player.Play(0.1);
  CommonUtils::TryGetLobbyView()->Show();
  player.Play(0.5);
  EXPECT_TRUE(player.Tap("LevelButton"));
  EXPECT_FALSE(Guides().IsShowingGuide());
}

// A prize may cover the lesson, and its button may be disabled or hidden. The player must always be able to tap
// something that leads on.
TEST_F(Tutorials, HoldThePlayerOnlyWhileTheirButtonWorks) {
  Arrive(2);
  player.Play(2);
  Guides().FinishCurrent();
  player.Play(0.5);
  auto views = UIViewSystem::Instance();
  auto node = Instantiate("Prefabs/UI/Common/Button", UIRoot::Instance().mRoot);
  auto& button = *node->Get<Button>();
  const auto holds = [&] {
    player.Play(0.1);
    auto view = views->Get<GuideView>();
    return view && view->Holds();
  };
  int32_t lessons = 0;
  for (auto& row : GameConfigManager::Instance()->GuideList()) {
    if (!row.MaskEnable || CountTargets(row) == 0 || row.ClickToFinishType != 1) continue;
    SCOPED_TRACE(row.GuideId);
    for (size_t i = 0; i < CountTargets(row); ++i)
      Guides().RegisterTarget(GuideTargetType(row.TargetTypes[i]), node,
                              i < row.TargetParams.size() ? row.TargetParams[i] : "");
    views->Open<GuideView>(std::make_shared<GuideViewParam>(row));
    EXPECT_TRUE(holds());
    button.SetInteractable(false);
    EXPECT_FALSE(holds());
    button.SetInteractable(true);
    node->SetActive(false);
    EXPECT_EQ(holds(), bool(TargetOf(row, 0))) << "the lobby may have another target";
    node->SetActive(true);
    EXPECT_TRUE(holds());
    if (++lessons == 1) {
      ShowGranted({{1, 10}}, {});
      player.Play(2);
      EXPECT_FALSE(holds());
      EXPECT_TRUE(player.Tap("ContinueButton"));
      EXPECT_TRUE(player.Waits([&] { return !views->IsTaken(); }));
    }
    views->Close<GuideView>();
    player.Play(0.3);
  }
  EXPECT_GT(lessons, 20);
  DestroyNow(node);
}

TEST_F(Tutorials, ALessonEndsWithTheWindowThatItExplains) {
  Arrive(2);
  player.Play(2);
  auto target = Node::Make("Target", UIRoot::Instance().mRoot);
  Guides().RegisterTarget(GuideTargetType::MarblesScore, target);
  ASSERT_TRUE(Guides().Trigger(GuideTrigger::MarblesAddScoreComplete));
  player.Play(1);
  ASSERT_TRUE(Guides().IsShowingGuide());
  Destroy(target);
  player.Play(3);
  EXPECT_EQ(Guides().GetCurGuideId(), "") << "an open lesson would block others and stop level clocks";
  EXPECT_FALSE(Guides().IsFinished("GUIDE_2002")) << "the lesson will come again";
}

}  // namespace
