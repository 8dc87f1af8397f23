#include <gtest/gtest.h>

#include "config/game_config_manager.h"
#include "core/device/sdk_events.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/economy.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"
#include "liveops/framework/activity_model.h"
#include "liveops/framework/ending_popup.h"
#include "liveops/framework/level_streak.h"
#include "net/protocol/activity.pb.h"
#include "progress/clock.h"
#include "progress/level_moments.h"
#include "storage/common.h"
#include "storage/event_passes.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "tests/scripted_platform.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr uint64_t kNow = 1767225600000, kHour = 3600'000;

struct Prize {
  int32_t Id = 0;
  int32_t Count = 0;
};
template <EActivityType kind>
struct Party : LiveEvent {
  Party() : LiveEvent(kind) {}
  int32_t UnlockLevel() const override { return 12; }
  int32_t PreviewLevel() const override { return 10; }
  bool AreTablesValid() const override { return prizes.First().Count > 0; }
  EventTable<Prize> prizes{*this, "prizes"};
  EventTable<Prize> extras{*this, "extras", 0};
};

ListedEvent Listed(EActivityType kind, std::string id, std::string prizes = R"([{"Id": 1, "Count": 5}])") {
  return {.kind = kind,
          .id = std::move(id),
          .tables = R"({"prizes": )" + prizes + R"(, "extras": null})",  // optional tables may be null
          .start = kNow - kHour,
          .end = kNow + kHour,
          .rewardEnd = kNow + 2 * kHour};
}
void ReachLevel(int32_t level) { GetStorage<StorageTMatch>().mainLevel = level; }

struct Events : testing::Test, Object {
  int questions = 0, updates = 0;
  bool offline = false;
  int32_t prize = 5;
  Player player{{.nowMs = int64_t(kNow),
                 .answers = {Answers<wire::CGetResActivities, wire::SGetResActivities>([this](auto&, auto& answer) {
                   ++questions;
                   if (offline) return 1;
                   auto* event = answer.add_activities();
                   event->set_activity_type("OPS_EVENT_TYPE_PERSIST");
                   event->set_activity_id("persist-3");
                   event->set_start_time(kNow - kHour);
                   event->set_end_time(kNow + kHour + uint64_t(prize));  // tables count only with new times
                   event->set_config(Format(R"({{"prizes": [{{"Id": 1, "Count": {0}}}]}})", prize));
                   answer.add_activities()->set_activity_type("OPS_EVENT_TYPE_FROM_THE_FUTURE");
                   return 0;
                 })},
                 .eventsKnown = false}};
  ActivityModel& model = ActivityModel::Instance();
  Events() {
    ReachLevel(12);
    EventDispatcher::Instance().AddEventListener(ActivityUpdateEvent::kName, {this, [this](auto&) { ++updates; }});
  }
};
constexpr auto kPersist = EActivityType::OPS_EVENT_TYPE_PERSIST;

}  // namespace

TEST_F(Events, OpenByTimeAndLevel) {
  Party<kPersist> party;
  struct {
    int32_t level;
    int64_t startsIn;  // hours
    bool preview, open, reward;
  } cases[] = {{9, -1, false, false, false},  {10, -1, true, false, false},  {12, -1, false, true, false},
               {12, 1, false, false, false},  {12, -2, false, false, false},  // that very moment belongs to neither
               {12, -3, false, false, false}, {12, 0, false, false, false}};
  for (auto& c : cases) {
    ReachLevel(c.level);
    auto run = Listed(kPersist, "a");
    run.start = kNow + c.startsIn * kHour;
    run.end = run.start + 2 * kHour;
    run.rewardEnd = run.end + kHour;
    const uint64_t lag = ServerTime::Get().NowMs() - kNow;  // the clock has gone on a little
    for (auto* time : {&run.start, &run.end, &run.rewardEnd}) *time += lag;
    model.Take({run});
    EXPECT_EQ(party.IsPreview(), c.preview) << c.level << " " << c.startsIn;
    EXPECT_EQ(party.IsOpen(), c.open) << c.level << " " << c.startsIn;
    EXPECT_EQ(party.InReward(), c.reward) << c.level << " " << c.startsIn;
  }
  ReachLevel(12);
  auto over = Listed(kPersist, "a");
  over.end = kNow - 1;
  model.Take({over});
  EXPECT_TRUE(party.InReward());
  over.manualEnd = true;
  model.Take({over});
  EXPECT_FALSE(party.InReward());
}

TEST_F(Events, DamagedTablesCloseNewRunsButNotRunningOnes) {
  Party<kPersist> party;
  model.Take({Listed(kPersist, "a", "[]")});
  EXPECT_FALSE(party.IsOpen());
  model.Take({Listed(kPersist, "a")});  // repaired: the same run is tried again
  EXPECT_TRUE(party.IsOpen());
  const Prize& first = party.prizes.First();

  auto longer = Listed(kPersist, "a", R"([{"Id": 1, "Count": 0}])");
  longer.end += kHour;
  model.Take({longer});
  EXPECT_TRUE(party.IsOpen());
  EXPECT_EQ(party.prizes.First().Count, 5);
  EXPECT_EQ(party.LeftMs() > int64_t(kHour), true);

  model.Take({Listed(kPersist, "b", R"([{"Id": 2, "Count": 7}])")});
  EXPECT_EQ(party.prizes.First().Count, 7);
  EXPECT_EQ(first.Count, 5);  // still valid for code that shows it
  model.Take({Listed(kPersist, "c", "[")});
  EXPECT_FALSE(party.IsOpen());
  EXPECT_EQ(player.TakeFaults(), 3);
}

TEST_F(Events, AnUnchangedListSendsNoUpdate) {
  Party<kPersist> party;
  model.Take({Listed(kPersist, "a")});
  player.Play(0.1);
  EXPECT_EQ(updates, 1);
  ListedEvent corrected = Listed(kPersist, "a", R"([{"Id": 1, "Count": 6}])");
  model.Take({corrected});
  player.Play(0.1);
  EXPECT_EQ(updates, 1);
  EXPECT_EQ(party.prizes.First().Count, 5) << "a running event keeps the prizes that it began with";
  ++corrected.end;
  model.Take({corrected});
  EXPECT_EQ(party.prizes.First().Count, 6);
  model.Take({Listed(kPersist, "a"), Listed(kPersist, "b")});  // of two runs of one kind, the last counts
  EXPECT_EQ(party.Run().id, "b");
}

TEST_F(Events, ThatExcludeEachOtherTakeTurns) {
  constexpr auto kCoin = EActivityType::OPS_EVENT_TYPE_COLLECT_COIN, kDig = EActivityType::OPS_EVENT_TYPE_DIG_TREASURE;
  Party<kCoin> coin;
  Party<kDig> dig;
  ReachLevel(17);
  model.Take({Listed(kCoin, "coin-1")});
  EXPECT_TRUE(coin.IsOpen());
  // The event that runs stays, even though the other one suits the player's level better by now.
  ReachLevel(30);
  model.Take({Listed(kCoin, "coin-1"), Listed(kDig, "dig-1")});
  EXPECT_TRUE(coin.IsOpen());
  EXPECT_FALSE(dig.IsOpen());
  // Once the running event is no longer listed, the other one opens.
  model.Take({Listed(kDig, "dig-1")});
  EXPECT_TRUE(dig.IsOpen());
  GetStorage<StorageGlobal>().activityMutuallyExclusive.Clear();
  model.Take({Listed(kCoin, "coin-1"), Listed(kDig, "dig-1")});
  EXPECT_TRUE(dig.IsOpen());
  EXPECT_FALSE(coin.IsOpen());
  auto ended = Listed(kDig, "dig-1");
  ended.manualEnd = true;
  model.Take({Listed(kCoin, "coin-1"), ended});
  EXPECT_TRUE(coin.IsOpen()) << "the other event was ended by hand";
}

TEST(EventsInTwoGroups, WaitIfOneOfThemHoldsThemBack) {
  constexpr auto kCoin = EActivityType::OPS_EVENT_TYPE_COLLECT_COIN, kDig = EActivityType::OPS_EVENT_TYPE_DIG_TREASURE;
  Player player{{.nowMs = int64_t(kNow),
                 .save = [] { ReachLevel(30); },
                 .tables = {{"Configs/GameSystem/activitymutuallyexclusive",
                             R"([{"ActivityType": "OPS_EVENT_TYPE_COLLECT_COIN", "OpenLevel": 16, "GroupId": 1},
                       {"ActivityType": "OPS_EVENT_TYPE_DIG_TREASURE", "OpenLevel": 12, "GroupId": 1},
                       {"ActivityType": "OPS_EVENT_TYPE_DIG_TREASURE", "OpenLevel": 12, "GroupId": 2}])"}}}};
  Party<kCoin> coin;
  Party<kDig> dig;
  ActivityModel::Instance().Take({Listed(kCoin, "coin-1"), Listed(kDig, "dig-1")});
  EXPECT_TRUE(coin.IsOpen());
  EXPECT_FALSE(dig.IsOpen());
}

TEST_F(Events, BeginAsSoonAsAnExclusiveEventIsOver) {
  constexpr auto kCoin = EActivityType::OPS_EVENT_TYPE_COLLECT_COIN, kDig = EActivityType::OPS_EVENT_TYPE_DIG_TREASURE;
  Party<kCoin> coin;
  Party<kDig> dig;
  ReachLevel(30);
  auto over = Listed(kDig, "dig-1"), next = Listed(kCoin, "coin-1");
  over.end = kNow - kHour / 2;
  over.rewardEnd = next.start = kNow + 3000;
  model.Take({over, next});
  player.Play(1);
  EXPECT_FALSE(coin.IsOpen());
  player.Play(4);
  EXPECT_TRUE(coin.IsOpen());
}

TEST_F(Events, KeepTheirTurnWhenTheyAreExtended) {
  constexpr auto kCoin = EActivityType::OPS_EVENT_TYPE_COLLECT_COIN, kDig = EActivityType::OPS_EVENT_TYPE_DIG_TREASURE;
  Party<kCoin> coin;
  Party<kDig> dig;
  ReachLevel(30);
  auto longer = Listed(kCoin, "coin-1"), other = Listed(kDig, "dig-1");
  model.Take({longer});
  for (auto* run : {&longer, &other}) run->end += 24 * kHour, run->rewardEnd += 24 * kHour;
  model.Take({longer, other});
  auto turn = GetStorage<StorageGlobal>().activityMutuallyExclusive.At(0).second;
  EXPECT_EQ(*turn->endTime, longer.rewardEnd);
  EXPECT_TRUE(coin.IsOpen());
}

TEST_F(Events, WaitForTheirFiles) {
  Party<kPersist> party;
  auto run = Listed(kPersist, "a");
  run.resources = {"activities_party_v1_0123456789abcdef0123456789abcdef.ab"};
  model.Take({run});
  EXPECT_FALSE(party.IsOpen());
}

TEST_F(Events, ComeFromTheServerAndAreKeptOffline) {
  Party<kPersist> party;
  offline = true;
  model.RequestActivityInfosFromServer();
  EXPECT_TRUE(player.Waits([&] { return model.Answered().IsSet(); }));
  EXPECT_FALSE(model.Listed().IsSet()) << "an error doesn't count as a list";
  offline = false;
  model.RequestActivityInfosFromServer();
  model.RequestActivityInfosFromServer();
  EXPECT_TRUE(player.Waits([&] { return party.IsOpen(); }));
  EXPECT_EQ(party.Run().id, "persist-3");
  model.RequestActivityInfosFromServer();
  player.Play(1);
  EXPECT_EQ(questions, 2) << "a recent list isn't requested again";
  offline = true;
  Party<kPersist> nextTime;
  model.RequestActivityInfosFromServer();
  EXPECT_TRUE(player.Waits([&] { return nextTime.IsOpen(); })) << "without a network, the last list is used";
}

// An old phone takes over the save of a newer one, and then the network fails.
TEST_F(Events, AnOldListDeletesNothingFromAReplacedSave) {
  struct Season : Party<kPersist> {
    void OnListed() override {
      RecordIn(GoldenPassRecords(), [](auto&) {});
    }
  };
  Season season;
  model.RequestActivityInfosFromServer();
  ASSERT_TRUE(player.Waits([&] { return season.IsOpen(); }));
  const std::string bought = EventKey("persist-4");
  GoldenPassRecords().Clear();
  GoldenPassRecords().GetOrAdd(bought)->isBuy = true;
  EventManager::Instance().Trigger(SDKEvents::ProfileReplacedEvent{});
  offline = true;
  model.RequestActivityInfosFromServer();
  player.Play(1);
  EXPECT_TRUE(GoldenPassRecords().ContainsKey(bought));
}

TEST_F(Events, AreRequestedAgainAfterALongSleep) {
  Party<kPersist> party;
  auto& phone = static_cast<ScriptedPlatform&>(Platform::Get());
  const auto after = [&](int64_t minutes) {
    phone.Sleep(minutes * 60'000);
    player.Play(1);
    return questions;
  };
  offline = true;
  model.RequestActivityInfosFromServer();
  player.Play(15);
  const int before = questions;
  EXPECT_EQ(after(1), before) << "a short pause, such as a video, requests nothing";
  offline = false;
  EXPECT_EQ(after(8 * 60), before + 1);
  EXPECT_EQ(after(1), before + 1);
  offline = true;  // the network wakes later than the phone
  EXPECT_EQ(after(8 * 60), before + 2);
  offline = false;
  player.Play(15);
  EXPECT_EQ(questions, before + 3);
}

// An operator corrects the tables during a night in which the player has left a window open.
TEST_F(Events, KeepTheirTablesWhileAWindowIsOpen) {
  struct Daily : Party<kPersist> {
    void OnNewDay() override { ++days; }
    int days = 0;
  } party;
  CrossDaysModel::Instance()->StartUp();
  model.RequestActivityInfosFromServer();
  ASSERT_TRUE(player.Waits([&] { return party.IsOpen(); }));
  struct Window : EndingPopup {
    void Refresh() override { ++refreshes; }
    int refreshes = 0;
  };
  auto views = UIViewSystem::Instance();
  const auto window = views->Open<Window>(nullptr, "UINotice/Notice");
  prize = 7;
  static_cast<ScriptedPlatform&>(Platform::Get()).Sleep(24 * int64_t(kHour));
  player.Play(3);
  EXPECT_EQ(questions, 2);
  EXPECT_EQ(party.prizes.First().Count, 5);
  EXPECT_EQ(party.days, 2) << "the new day begins nevertheless";
  const int refreshes = window->refreshes;
  views->Close(window);
  player.Play(0.1);
  EXPECT_EQ(party.prizes.First().Count, 7);
  ASSERT_TRUE(window);
  EXPECT_EQ(window->refreshes, refreshes) << "while it closes, it still shows the old tables";
}

TEST_F(Events, OpenOnlyIfTheirConditionsAreMet) {
  auto& me = GetStorage<StorageCommon>();
  me.installedAt = kNow - 100'000;
  struct {
    std::vector<int32_t> conditions, values;
    bool holds;
  } cases[] = {{{}, {}, true},     {{1}, {12}, true},   {{1}, {13}, false},       {{5}, {13}, true},
               {{5}, {12}, false}, {{2}, {1}, false},   {{2}, {2}, true},         {{2}, {3}, true},
               {{3}, {90}, true},  {{3}, {200}, false}, {{4}, {90}, false},       {{4}, {200}, true},
               {{77}, {1}, true},  {{-1}, {1}, true},   {{1, 2}, {12, 1}, false}, {{1, 5}, {12}, true}};
  for (auto& c : cases) EXPECT_EQ(ActivityModel::CheckOpenType(c.conditions, c.values), c.holds) << c.conditions.size();
}

// --- what events hear

namespace {
struct Ear : LiveEvent {
  explicit Ear(EActivityType kind, LevelsOf levels = LevelsOf::Heaps) : LiveEvent(kind, levels) {}
  void OnLevelBegins(const PlayedLevel&) override {
    heard += "begins ";
    if (breaks) throw std::runtime_error("torn");
  }
  void OnLevelWon(const PlayedLevel&) override {
    heard += "won" + std::to_string(streak.Current()) + " ";
    streak.AddWin(3);
  }
  void OnLevelLeft() override { heard += "left "; }
  void OnSold(const IAPSuccessEvent&) override { heard += "sold "; }
  void OnNewDay() override { heard += "day "; }
  std::string heard;
  bool breaks = false;
  Stored<int32_t> wins;
  LevelStreak streak{*this, [this] { return &wins; }};
  EventTable<Prize> prizes{*this, "prizes"};
};
constexpr auto kDice = EActivityType::OPS_EVENT_TYPE_MONOPOLY, kDuel = EActivityType::OPS_EVENT_TYPE_SCREW_WAVE_DUEL;
}  // namespace

TEST_F(Events, AreNotifiedOnlyOfTheirOwnGamesLevels) {
  Ear heaps(kPersist), broken(kDice), screws(kDuel, LevelsOf::Screws);
  broken.breaks = true;
  model.Take({Listed(kPersist, "a"), Listed(kDice, "b"), Listed(kDuel, "c")});
  PlayLevel();
  PlayLevel({}, false);
  EXPECT_EQ(heaps.heard, "begins won0 begins left ");
  EXPECT_EQ(broken.heard, heaps.heard) << "an event that throws stops neither itself nor others";
  EXPECT_EQ(player.TakeFaults(), 2);
  EXPECT_EQ(screws.heard, "");
  PlayScrewLevel();
  LevelMoments::Begin({.special = true});
  LevelMoments::Win({.special = true});
  LevelMoments::Leave({.special = true}, true);
  EXPECT_EQ(screws.heard, "begins won0 ");
  EXPECT_EQ(heaps.heard, "begins won0 begins left ");

  broken.breaks = false;
  heaps.heard.clear();
  auto& clock = static_cast<ScriptedPlatform&>(Platform::Get());
  clock.startMs += int64_t(kHour);  // the event is over, but its rewards can still be claimed
  const auto late = BeginLevel();
  clock.startMs += int64_t(kHour);
  EndLevel(late, {}, false);
  PlayLevel();
  EXPECT_EQ(heaps.heard, "begins left ") << "an event that saw the level begin also sees it lost";
}

TEST_F(Events, LoseTheirStreakUnlessTheLevelIsWon) {
  Ear event(kPersist);
  model.Take({Listed(kPersist, "a")});
  event.wins = 2;
  const auto level = BeginLevel();
  EXPECT_EQ(event.wins, 0) << "the streak is lost if the game ends during the level";
  EXPECT_EQ(event.streak.Current(), 2) << "the level's windows still show the streak";
  EndLevel(level);
  EXPECT_EQ(event.heard, "begins won2 ");
  EXPECT_EQ(event.wins, 3);
  EXPECT_EQ(event.streak.Before(), 2);
  PlayLevel();
  EXPECT_EQ(event.wins, 3) << "the streak counts up to three";
  PlayLevel({}, false);
  EXPECT_EQ(event.wins, 0);
  EXPECT_EQ(event.streak.Current(), 0);
}
TEST_F(Events, KeepTheirStreakWhenTheyBeginDuringALevel) {
  Ear event(kPersist);
  event.wins = 2;
  const auto level = BeginLevel();
  model.Take({Listed(kPersist, "a")});
  EndLevel(level);
  EXPECT_EQ(event.wins, 3);
}

TEST_F(Events, DoNotPassTheirStreakToTheNextRun) {
  Ear event(kPersist);
  model.Take({Listed(kPersist, "a")});
  event.wins = 2;
  const auto level = BeginLevel();
  model.Take({Listed(kPersist, "b")});
  EndLevel(level);
  EXPECT_EQ(event.heard, "begins won0 ");
  EXPECT_EQ(event.wins, 1);
}

TEST_F(Events, DoNotRepeatTheDailyResetAfterAnUpdate) {
  Ear event(kPersist);
  GetStorage<StorageGlobal>().extension.Set("DayReset_Persist", std::to_string(kNow / (24 * kHour)));
  model.Take({Listed(kPersist, "a")});
  CrossDaysModel::Instance()->StartUp();
  player.Play(3);
  EXPECT_EQ(event.heard, "");
}

TEST_F(Events, AnnounceTheirEndOnlyInAnOpenWindow) {
  for (bool closed : {false, true}) {
    auto run = FromCalendar("collect_coin");
    run.id += closed ? "closed" : "open";
    run.start = ServerTime::Get().NowMs() - kHour;
    run.end = run.rewardEnd = run.start + 2 * kHour;
    ReachLevel(100);
    model.Take({run});
    auto views = UIViewSystem::Instance();
    auto window = views->Open("CollectCoinView");
    ASSERT_TRUE(window);
    player.Play(1);
    if (closed) views->Close(window);
    static_cast<ScriptedPlatform&>(Platform::Get()).startMs += int64_t(2 * kHour);
    EventDispatcher::Instance().DispatchEventImmediately(ActivityUpdateEvent());
    player.Play(0.2);
    EXPECT_EQ(player.Sees("The event is over."), !closed);
    player.Play(5);
  }
}

TEST_F(Events, UpdateTheCountdownWhenTheirEndChanges) {
  auto run = FromCalendar("collect_coin");
  run.start = ServerTime::Get().NowMs() - kHour;
  run.end = run.rewardEnd = run.start + 2 * kHour;
  ReachLevel(100);
  model.Take({run});
  ASSERT_TRUE(UIViewSystem::Instance()->Open("CollectCoinView"));
  player.Play(1);
  for (uint64_t hours : {5, 3}) {
    run.end = run.rewardEnd = run.start + hours * kHour;
    model.Take({run});
    player.Play(0.2);
    EXPECT_EQ(player.Text("Root/Countdown/Time"), std::to_string(hours - 2) + "h 59m");
  }
}

TEST_F(Events, AreNotifiedOnceOfSalesAndNewDays) {
  Ear event(kPersist);
  model.Take({Listed(kPersist, "a")});
  auto sell = [](const char* run, SaleRoad road) {
    IAPSuccessEvent sale;
    sale.shop = &GameConfigManager::Instance()->ShopList().front();
    sale.run = run;
    sale.road = road;
    EventDispatcher::Instance().DispatchEventImmediately(std::move(sale));
  };
  sell("a", SaleRoad::Live);
  sell("", SaleRoad::Late);
  EXPECT_EQ(event.heard, "sold sold ");
  sell("the one before", SaleRoad::Late);
  sell("a", SaleRoad::Video);
  EXPECT_EQ(event.heard, "sold sold ");
  event.heard.clear();
  player.Play(1.1);
  EXPECT_EQ(event.heard, "") << "the save may still be another player's";
  CrossDaysModel::Instance()->StartUp();
  player.Play(3);
  EXPECT_EQ(event.heard, "day ");
}

TEST_F(Events, AreNotifiedOfTheNewDayBeforeTheyInvite) {
  Ear event(kPersist);
  CrossDaysModel::Instance()->StartUp();
  model.Take({Listed(kPersist, "a")});
  EXPECT_EQ(event.heard, "day ");
}
