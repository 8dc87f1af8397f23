#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <map>
#include <set>

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/device/sdk_events.h"
#include "core/enums/mini_games.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/game.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "core/subjects.h"
#include "economy/energy_model.h"
#include "engine/draw/atlas_file.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_rect.h"
#include "items/rewards.h"
#include "liveops/boards/dice/dice.h"
#include "liveops/boards/eggs/eggs.h"
#include "liveops/boards/marbles/marbles.h"
#include "liveops/boards/partner/partner.h"
#include "liveops/boards/persist/persist.h"
#include "liveops/collect/dig/dig.h"
#include "liveops/contests/screw_ladder/screw_ladder.h"
#include "liveops/exchange/dog/dog.h"
#include "liveops/framework/activity_model.h"
#include "liveops/islands/island_decoration/island_decoration.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_task_system.h"
#include "net/api_manager.h"
#include "progress/home_param.h"
#include "progress/level_result.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/mini_games.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/both_games.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "ui/popup.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

// Windows that have shown a price. All that sell something do so, these two only after a while. Invitations never do.
std::set<std::string_view> selling{"SlotGiftPackMainPopup", "BeginnerRebateMainPopup"};
bool Sells(const std::string& name) { return selling.contains(name); }
bool NamesMoney(const Node& part) {
  auto label = part.Get<Label>();
  return part.ActiveSelf() && ((label && label->Text().find('$') != std::string::npos) ||
                               std::ranges::any_of(part.Children(), [](auto& below) { return NamesMoney(*below); }));
}
Task<> WatchSales(const UIViewSystem& views) {
  for (;; co_await NextFrame())
    for (auto& view : views.OpenViews())
      if (view->ViewLayer() != UIViewLayer::Lobby && NamesMoney(*view->SceneObject()))
        selling.insert(view->Kind().name);
}

// An experienced player who comes every day, while all events of the calendar run at once.
struct Regular : Player {
  explicit Regular(int32_t level, const std::vector<std::string>& names = CalendarNames(),
                   int64_t nowMs = Scenario().nowMs)
      : Player({.nowMs = nowMs, .save = [level] {
                  GetStorage<StorageTMatch>().mainLevel = level;
                  auto& guide = GetStorage<StorageGlobal>().guide;
                  for (auto& row : GameConfigManager::Instance()->GuideList())
                    guide.guideFinished.Set(row.GuideId, row.GuideId);
                  for (int32_t world : {1, 2}) guide.worldIntroFinished.Set(world, true);
                  GetStorage<StorageLittleGame>().firstSelectGame = int32_t(ELittleGameType::Pipe);
                }}) {
    WatchSales(*UIViewSystem::Instance()).Detach();
    AddStates(Main::Game()->Fsm());
    EnergyModel::Instance()->SetEnergyFull();
    std::vector<ListedEvent> events;
    for (auto& name : names) events.push_back(FromCalendar(name));
    ActivityModel::Instance().Take(events);
  }

  std::vector<std::string> Comes(FsmStateType from) {
    GoHome(from);
    Play(3);
    return LeaveWindows();
  }
};

}  // namespace

// An offer that can't be paid would also use up the only one that a login allows.
TEST(FirstVisit, SellsNothingWithoutANetwork) {
  Regular player(30);
  const auto sales = [&] {
    int64_t count = 0;
    for (int wins = 0; wins < 12; ++wins) {
      PlayLevel();
      count += std::ranges::count_if(player.Comes(FsmStateType::TripleMatch), &Sells);
    }
    return count;
  };
  player.Comes(FsmStateType::Login);
  Platform::Get().reach = Reach::None;
  EXPECT_EQ(sales(), 0);
  Platform::Get().reach = Reach::Local;
  EXPECT_EQ(sales(), 1);
}

TEST(FirstVisit, ShowsOnlyAFewWindowsBeforeALevel) {
  for (int32_t level : {10, 20, 30, 40}) {
    SCOPED_TRACE(level);
    Regular player(level);
    auto first = player.Comes(FsmStateType::Login);
    EXPECT_LE(first.size(), 4u) << testing::PrintToString(first);
    auto sales = std::ranges::count_if(first, &Sells);
    EXPECT_EQ(sales, 0) << "a login shows nothing to buy";
    for (int wins = 0; wins < 3; ++wins) {
      PlayLevel();
      auto later = player.Comes(FsmStateType::TripleMatch);
      EXPECT_LE(later.size(), 2u) << testing::PrintToString(later);
      sales += std::ranges::count_if(later, &Sells);
    }
    EXPECT_LE(sales, 1);
  }
}

// Otherwise gifts and news would take the first turns, and the event's button may be scrolled out of sight.
TEST(FirstVisit, InvitesToAnEventThatBeganToday) {
  for (auto& [event, window] : std::initializer_list<std::pair<const char*, const char*>>{
           {"monopoly", "MonopolyEntrancePopup"}, {"dig_treasure", "DigTreasureEntrancePopup"}}) {
    Regular player(40, {event});
    APIManager::Instance().SaveServerTime(ServerTime::Get().NowMs());
    const auto windows = player.Comes(FsmStateType::Login);
    EXPECT_EQ(windows.size(), 3u);
    EXPECT_TRUE(std::ranges::count(windows, window)) << testing::PrintToString(windows);
  }
}

// No page greets the player with an offer, and none follows a lost level, when players aren't in the mood for it.
TEST(Sales, ComeOnlyAfterWonLevels) {
  const BothGames both;
  Regular player(40, {});
  GetStorage<StorageScrew>().mainLevel = 40;
  const auto sales = [](const std::vector<std::string>& windows) { return std::ranges::count_if(windows, &Sells); };
  EXPECT_EQ(sales(player.Comes(FsmStateType::Login)), 0);
  ASSERT_TRUE(player.Tap("UINavigationBar/Root/ScrewGameMain"));
  player.Play(3);
  EXPECT_EQ(sales(player.LeaveWindows()), 0) << "the first visit shows no offers";
  for (int levels = 0; levels < 8; ++levels) {
    PlayScrewLevel(false);
    EXPECT_EQ(sales(player.Comes(FsmStateType::ScrewGame)), 0) << "levels lost: " << levels + 1;
  }
  int64_t sold = 0;
  for (int levels = 0; levels < 8; ++levels) {
    PlayScrewLevel();
    sold += sales(player.Comes(FsmStateType::ScrewGame));
  }
  EXPECT_EQ(sold, 1);
}

TEST(FirstVisit, IsFollowedByNewWindowsOnEachReturn) {
  Regular player(40);
  player.Comes(FsmStateType::Login);
  std::multiset<std::string> shown;
  for (int wins = 0; wins < 20; ++wins) {
    PlayLevel();
    for (auto& window : player.Comes(FsmStateType::TripleMatch)) shown.insert(window);
  }
  shown.erase("UIPortraitRewardView");  // another one each time
  EXPECT_GE(shown.size(), 6u);
  shown.erase("FruitWinstreakMainPopup");  // opens for each pull that was won
  for (auto& window : shown) EXPECT_EQ(shown.count(window), 1u) << window << " of " << testing::PrintToString(shown);
}

TEST(FirstVisit, ShowsOneWindowAtATime) {
  Regular player(45, {});
  player.Comes(FsmStateType::Login);
  ActivityModel::Instance().Take({FromCalendar("pvp"), FromCalendar("happy_christmas_eve")});
  EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);  // later that day
  GoHome(FsmStateType::Login);
  std::set<std::string_view> shown;
  for (int i = 0; i < 100; ++i) {
    player.Play(0.1);
    std::vector<std::string_view> open;
    for (auto& view : UIViewSystem::Instance()->OpenViews())
      if (dynamic_cast<UIPopup*>(view.get())) open.push_back(view->Kind().name);
    ASSERT_LE(open.size(), 1u) << testing::PrintToString(open);
    shown.insert(open.begin(), open.end());
    if (!open.empty() && i % 10 == 9) player.Tap("Root/CloseButton");
  }
  EXPECT_NE(shown.contains("PvPMatchEntranceView"), shown.contains("HCEEntranceView"))
      << "expected one of the two invitations: " << testing::PrintToString(shown);
}

TEST(Lessons, TakeTurnsWithInvitations) {
  Regular player(40, CalendarNames(), 1767700000000);
  constexpr char kWeekly[] = "GUIDE_3201";
  GetStorage<StorageGlobal>().guide.guideFinished.Remove(kWeekly);
  APIManager::Instance().SaveServerTime(ServerTime::Get().NowMs());
  player.Comes(FsmStateType::Login);
  bool taught = false;
  for (int wins = 0; wins < 12 && !taught; ++wins) {
    PlayLevel();
    GoHome(FsmStateType::TripleMatch);
    player.Play(3);
    taught = GuideSubSystem::Instance()->GetCurGuideId() == kWeekly;
    player.LeaveWindows();
  }
  EXPECT_TRUE(taught);
}

// Players who have just closed an event's invitation aren't led there until they next come home.
TEST(Lessons, DoNotFollowTheInvitationOfTheirEvent) {
  constexpr char kFestival[] = "GUIDE_3401";
  Regular player(40, {});
  player.Comes(FsmStateType::Login);  // its windows put off the lessons
  GetStorage<StorageGlobal>().guide.guideFinished.Remove(kFestival);
  ActivityModel::Instance().Take({FromCalendar("happy_food")});
  EventDispatcher::Instance().DispatchEventImmediately(EventName::LOGIN_SUCCESS);
  for (const bool next : {false, true}) {
    const auto windows = player.Comes(next ? FsmStateType::TripleMatch : FsmStateType::Login);
    EXPECT_EQ(std::ranges::count(windows, "HappyFoodOpenView"), !next) << testing::PrintToString(windows);
    EXPECT_EQ(GuideSubSystem::Instance()->GetCurGuideId(), next ? kFestival : "");
    PlayLevel();
  }
}

// Each new thing is presented once, whatever else runs, and however fast the player wins.
TEST(NewThings, AreEachPresentedOnce) {
  Regular player(4);
  player.Comes(FsmStateType::Login);
  std::map<std::string, int> shown;
  while (GetStorage<StorageTMatch>().mainLevel < 14) {
    PlayLevel();
    for (auto& window : player.Comes(FsmStateType::TripleMatch)) ++shown[window];
  }
  EXPECT_EQ(shown["UIPropUnlockController"], 6) << "each of the six boosters is presented once";
  EXPECT_EQ(GetStorage<StorageTMatch>().levelBoost.showedUnlockPropItemType.Count(), 6u);
  EXPECT_EQ(shown["UIPortraitRewardView"], 1);
}
// The player has closed the game before coming home.
TEST(NewThings, StayInTheSaveUntilTheyAreShown) {
  std::string save;
  {
    Regular player(9, {});
    PlayLevel();
    save = StorageManager::Instance().ToJson();
  }
  Regular player(10, {});
  ASSERT_TRUE(StorageManager::Instance().FromJson(save));
  const auto windows = player.Comes(FsmStateType::Login);
  EXPECT_TRUE(std::ranges::count(windows, "UIPortraitRewardView")) << testing::PrintToString(windows);
}

// Players who come back two days later see first what they have won, then the gift of the day, and then at most one
// reason to play.
TEST(LaterDay, ShowsWonPrizesFirst) {
  std::string save;
  ListedEvent stars;
  {
    Regular player(30, {});
    stars = FromCalendar("star_challenge");
    ActivityModel::Instance().Take({stars});
    PlayLevel();
    save = StorageManager::Instance().ToJson();
  }
  for (const bool late : {false, true}) {  // late: events are listed while the player looks at the gift of the day
    Regular player(31, {}, int64_t(stars.end) + 3600'000);
    ASSERT_TRUE(StorageManager::Instance().FromJson(save));
    APIManager::Instance().SaveServerTime(ServerTime::Get().NowMs());
    if (late) {
      EventManager::Instance().Trigger(SDKEvents::ProfileReplacedEvent{});
      GoHome(FsmStateType::Login);
      ASSERT_TRUE(player.Waits([] { return UIViewSystem::Instance()->HasPopup(); }));
    }
    ActivityModel::Instance().Take({stars, FromCalendar("win_streak"), FromCalendar("collect_coin")});
    const auto windows = late ? player.LeaveWindows() : player.Comes(FsmStateType::Login);
    ASSERT_GE(windows.size(), 2u);
    EXPECT_EQ(windows[late], "StarChallengeMainPopup");
    EXPECT_TRUE(std::ranges::count(windows, "UISignInController"));
    EXPECT_LE(windows.size(), 5u) << testing::PrintToString(windows);
  }
  Regular player(31, {}, int64_t(stars.end) + 3600'000);
  ASSERT_TRUE(StorageManager::Instance().FromJson(save));
  APIManager::Instance().SaveServerTime(ServerTime::Get().NowMs());
  ActivityModel::Instance().Take({stars});
  auto& gifts = GetStorage<StorageGlobal>().signIn;
  gifts.continueDays = 3;
  gifts.lastSignTime = int64_t(ServerTime::Get().NowMs()) - 24 * 3600'000;
  EXPECT_EQ(player.Comes(FsmStateType::Login)[0], "UISignInController") << "without it, the row of gifts would end";
}

// What the player has collected is lost a day after the event's end. Somebody who comes once a day may not look for its
// button.
struct LeftOver {
  const char *event, *window;
  std::function<void()> gathers;
  bool screws = false;
  const char* way = "";
};
class LaterDay : public testing::TestWithParam<LeftOver> {
 protected:
  LaterDay() {
    if (GetParam().screws) UIViewSystem::isMixGamePlayer = [] { return true; };
  }
  ~LaterDay() override { UIViewSystem::isMixGamePlayer = nullptr; }
};
std::function<void()> Gets(int32_t item, int32_t count) {
  return [=] { CommonUtils::AddRewards(std::vector<ItemData>{{item, count}}, {}); };
}
std::function<void()> Wins(int levels, void (*win)()) {
  return [=] {
    for (int i = 0; i < levels; ++i) win();
  };
}
INSTANTIATE_TEST_SUITE_P(
    Events, LaterDay,
    testing::Values(
        LeftOver{"cattery", "CatteryMainView", Gets(55, 12)},
        LeftOver{"shiba_inu", "UIShibalnuMain",
                 [] {
                   ShibaInuController::Instance()->OnPopped();
                   Gets(58, 6)();
                 }},
        // These items come only from levels: the event itself hasn't been introduced yet.
        LeftOver{"shiba_inu", "UIShibalnuMain", Gets(58, 6), false, "_unseen"},
        LeftOver{"dig_treasure", "DigTreasureMainPopup", Gets(53, 9), false, "_unseen"},
        LeftOver{"persist", "PersistMainPopup",
                 [] {
                   PersistController::Instance()->MarkIntroduced();
                   Gets(612, 1)();
                 }},
        LeftOver{"monopoly", "MonopolyMainPopup",
                 [] {
                   MonopolyController::Instance()->MarkIntroduced();
                   Gets(611, 5)();
                 }},
        LeftOver{"marbles", "MarblesMainPopup",
                 [] {
                   MarblesActivityController::Instance()->Start();
                   MarblesActivityController::Instance()->Add(3, {});
                 }},
        LeftOver{"partner", "PartnerMainPopup",
                 [] {
                   auto record = PartnerActivityController::Instance()->Record();
                   record->started = true;
                   record->pairId = 7;
                   record->tokenCnt = 40;
                 }},
        LeftOver{"smash_egg", "UISmashEggMain",
                 [] {
                   SmashEggController::Instance()->OnPopped();
                   Gets(52, 2)();
                 }},
        LeftOver{"dig_treasure", "DigTreasureMainPopup",
                 [] {
                   DigTreasureController::Instance()->Board();
                   DigTreasureController::Instance()->AddScore(2, {});
                 }},
        LeftOver{"island_decoration", "IslandDecorationMainPopup",
                 [] {
                   auto& island = IslandEvent::Of(kIslandSeasons[0]);
                   island.OnShown(IslandEvent::Due::First);
                   Currency::Get().Add(int32_t(island.Season().token), 500, {});
                 }},
        LeftOver{"golden_pass_1", "GoldenPassMainPopup", Wins(12, [] { PlayLevel(); })},
        LeftOver{"screw_golden_pass", "UIScrewGoldenPassMainPopUp", Wins(12, [] { PlayScrewLevel(); }), true},
        LeftOver{"screw_win_streak_60", "UIScrewWinStreak60MainPopUp",
                 [] {
                   Wins(4, [] { PlayScrewLevel(); })();
                   ActivityScrewWinStreak60Controller::Instance()->MarkShown();  // it opens only for something new
                 },
                 true}),
    [](auto& info) { return std::string(info.param.event) + info.param.way; });
TEST_P(LaterDay, OpensAnEndedEventWithSomethingLeftToUse) {
  ListedEvent run;
  const auto ready = [&] {
    GetStorage<StorageScrew>().mainLevel = 80;
    if (GetParam().screws) GetStorage<StorageScrew>().curLobbyUIType = int32_t(MixGamePlayType::ScrewGame);
    ActivityModel::Instance().Take({run});
  };
  std::string save;
  {
    Regular player(80, {});
    run = FromCalendar(GetParam().event);
    ready();
    GetParam().gathers();
    save = StorageManager::Instance().ToJson();
  }
  Regular player(80, {}, int64_t(run.end) + 3600'000);
  ASSERT_TRUE(StorageManager::Instance().FromJson(save));
  ready();
  const auto windows = player.Comes(FsmStateType::Login);
  ASSERT_FALSE(windows.empty());
  EXPECT_TRUE(std::ranges::count(windows, GetParam().window)) << testing::PrintToString(windows);
  EXPECT_NE(windows[0], "UICollectCardEntrancePopup") << "won prizes come before new features";
}

// A window is refused, for example, while another one of its class opens, or if its files are missing.
TEST(Invitations, ComeAgainWhenTheirWindowCouldNotOpen) {
  using Hook = LobbyFeature::Hook LobbyFeature::*;
  struct Due {
    std::string event, feature;
    Hook hook;
    const ViewKind* window;
  };
  const auto runs = [](Player& player, const std::string& event) {
    UIViewSystem::Instance()->CloseAll({UIViewLayer::Lobby});
    player.Play(0.5);
    ActivityModel::Instance().Take({FromCalendar(event)});
  };
  const auto wins = [] {
    PlayLevel();
    GoHome(FsmStateType::TripleMatch);
    LobbyTaskSystem::Instance()->BreakTaskList();
  };
  std::vector<Due> found;
  {
    Regular player(60, {});
    wins();
    for (auto& event : CalendarNames()) {
      runs(player, event);
      for (auto* joined : LobbyFeatures())
        for (Hook hook : {&LobbyFeature::invites, &LobbyFeature::sells}) {
          auto shows = joined->value.*hook;
          const bool known = std::ranges::count(found, joined->name, &Due::feature);
          if (!shows || known || !shows({})) continue;
          found.push_back({event, std::string(joined->name), hook, nullptr});
          for (auto& view : UIViewSystem::Instance()->OpenViews())
            if (view->ViewLayer() != UIViewLayer::Lobby && !found.back().window) found.back().window = &view->Kind();
          UIViewSystem::Instance()->CloseAll({UIViewLayer::Lobby});
          player.Play(0.5);
        }
    }
  }
  EXPECT_GE(found.size(), 25u);
  Regular player(60, {});
  wins();
  for (auto& due : found) {
    if (!due.window) continue;  // it waits for an answer of the server
    SCOPED_TRACE(due.feature);
    runs(player, due.event);
    const auto shows = FindLobbyFeature(due.feature).*due.hook;
    const std::string save = StorageManager::Instance().ToJson();
    UIViewSystem::Instance()->Open(*due.window, due.window->sample ? due.window->sample() : nullptr);
    ASSERT_TRUE(StorageManager::Instance().FromJson(save));  // as if the player hadn't seen it
    EXPECT_FALSE(shows({}));
    UIViewSystem::Instance()->CloseAll({UIViewLayer::Lobby});
    player.Play(0.5);
    EXPECT_TRUE(shows({}));
  }
}

// The lobby invites players to few events at a time, and some last only a day. So the buttons do it, too.
TEST(Invitations, AreAlsoOpenedByTheEventsButtons) {
  struct Case {
    const char *file, *button, *invitation;
  };
  for (auto& event : std::initializer_list<Case>{
           {"smash_egg", "ButtonSmashEgg", "UISmashEggEntrance"},
           {"marbles", "ButtonMarbles", "MarblesEntryPopup"},
           {"partner", "ButtonPartner", "PartnerEntryPopup"},
           {"monopoly", "ButtonMonopoly", "MonopolyEntrancePopup"},
           {"shiba_inu", "ButtonShibaInu", "UIShibalnuEntrance"},
           {"super_winstreak", "ButtonSuperWinStreak", "SuperWinstreakEntrance"},
       }) {
    SCOPED_TRACE(event.file);
    Regular player(60, {event.file});
    EntryHost lobby{event.button};
    for (bool first : {true, false}) {
      ASSERT_TRUE(player.Tap(event.button));
      player.Play(1);
      std::set<std::string_view> open;
      for (auto& view : UIViewSystem::Instance()->OpenViews()) open.insert(view->Kind().name);
      EXPECT_FALSE(open.empty());
      EXPECT_EQ(open.contains(event.invitation), first) << testing::PrintToString(open);
      player.LeaveWindows();
    }
  }
}

TEST(FullLobby, ButtonsDifferInLookAndNoneIsCutOff) {
  Regular player(60);
  player.Comes(FsmStateType::Login);
  for (auto* side : {"LeftGroup", "RightGroup"}) {
    auto column = player.Root()->FindDeep(side)->Find("ScrollView");
    const auto edge = [](Ref<Node> node, int32_t corner) {  // 0: the lower one, 1: the upper one
      Vec3 corners[4];
      RectOf(node).WorldCorners(corners);
      return corners[corner].y;
    };
    const auto picture = [](Ref<Node> node) { return node->Get<Image>()->sprite->name; };
    std::set<std::string> looks;
    int32_t begun = 0, whole = 0;  // within the column's window
    for (auto& button : column->FindDeep("Content")->Children()) {
      if (!button->ActiveSelf()) continue;
      const std::string look = picture(button->Find("Icon")) + " on " + picture(button->Find("Base"));
      EXPECT_TRUE(looks.insert(look).second) << button->Name() << " has the same look as another: " << look;
      begun += edge(button, 1) - 1 > edge(column, 0);
      whole += edge(button, 0) >= edge(column, 0);
    }
    ASSERT_GT(looks.size(), size_t(whole));
    EXPECT_EQ(begun, whole) << "a button that is cut off would hide its countdown";
  }
}
