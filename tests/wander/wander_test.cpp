#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "core/debug_options.h"
#include "core/item_types.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "engine/data/text.h"
#include "liveops/framework/activity_model.h"
#include "storage/common.h"
#include "storage/match.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/wander/wanderer.h"
#include "ui/view_system.h"

namespace {

// How far players get who play every day.
struct Day {
  const char* name;
  int32_t number, level, screw_level;
  bool events = false;  // all of them run
  bool mix = false;     // the lobby is that of both games
};
constexpr Day kDays[] = {{"first day", 0, 1, 1},
                         {"tenth day", 9, 60, 12},
                         {"twentieth day", 19, 150, 40, true},
                         {"hundredth day", 99, 900, 240},
                         {"first day, in both games", 0, 1, 1, false, true},
                         {"twentieth day, in both games", 19, 60, 40, true, true}};
const Day* day = nullptr;

Scenario SaveOf(const Day& of) {
  day = &of;
  return {.save = [] {
    PressDebugOption("SetInstallAtIsDaysBefore", std::to_string(day->number));
    GetStorage<StorageTMatch>().mainLevel = day->level;
    GetStorage<StorageScrew>().mainLevel = day->screw_level;
    if (!day->events) return;
    std::vector<ListedEvent> events;
    for (auto& name : CalendarNames()) events.push_back(FromCalendar(name));
    ActivityModel::Instance().Take(events);
  }};
}

// Adds up the coins that the game reports to statistics, for comparison with those in the save.
struct Ledger : AnalyticsService {
  int64_t coins = Currency::Get().Amount(int32_t(ResourceId::Coin));
  void SendItemChangeEvent(BiUtil::Item item, int64_t change, int64_t, const BiUtil::ItemChangeReasonArgs&) override {
    if (item == BiUtil::Item::Coin) coins += change;
  }
  Service<AnalyticsService> service{this};
};

// With ./test --wander, playing offline and online each get half of the time. In other tests, each gets a short try.
class Plays {
 public:
  bool Long() const { return asked_; }
  bool GoOn() const { return asked_ && Minutes() < std::atof(asked_) / 2; }
  unsigned FirstSeed() const {
    const char* seed = std::getenv("GAME_SEED");
    return seed ? unsigned(std::atoi(seed)) : 1;
  }
  void Tell(const std::string& of, const Wanderer& stranger) const {
    for (auto& complaint : stranger.Complaints()) ADD_FAILURE() << complaint;
    if (!asked_) return;
    std::printf("%4.0f min, %s: %zu screens, %zu complaints\n", Minutes(), of.c_str(), stranger.Screens(),
                stranger.Complaints().size());
    std::fflush(stdout);
  }

 private:
  double Minutes() const { return double(std::time(nullptr) - began_) / 60; }
  const char* asked_ = std::getenv("GAME_WANDER");
  std::time_t began_ = std::time(nullptr);
};

TEST(Wanderer, FindsNoFaultAndCanLeaveEveryScreen) {
  const Plays plays;
  for (unsigned seed = plays.FirstSeed(); seed == plays.FirstSeed() || plays.GoOn(); ++seed)
    for (auto& of : kDays) {
      if (seed != plays.FirstSeed() && !plays.GoOn()) return;
      UIViewSystem::isMixGamePlayer = of.mix ? +[] { return true; } : nullptr;
      engine::Guard classic([] { UIViewSystem::isMixGamePlayer = nullptr; });
      const std::string name = engine::Format("{0}, seed {1}", of.name, seed);
      SCOPED_TRACE(name);
      Wanderer stranger(SaveOf(of), seed);
      Ledger ledger;
      stranger.Wander(plays.Long() ? 1200 : 200);
      EXPECT_EQ(ledger.coins, Currency::Get().Amount(int32_t(ResourceId::Coin)));
      plays.Tell(name, stranger);
    }
}

// Plays the whole app with its server, and with everything that can happen to a phone. In between, the app is ended and
// started again.
TEST(Wanderer, PlaysOnlineDespiteFailuresAndRestarts) {
  constexpr double kPace = 12;  // with the sanitizers, a busy machine can't keep up with more
  constexpr int64_t kFirstDay = 1798000000000, kDay = 24 * 3600'000;  // ms since 1970
  if (!GameServer::HasNode()) GTEST_SKIP() << "node is missing, so there would be no server";
  const Plays plays;
  const std::string save = engine::Format("{0}wanderer_{1}", testing::TempDir(), getpid());
  for (unsigned seed = plays.FirstSeed(); seed == plays.FirstSeed() || plays.GoOn(); ++seed) {
    engine::Random chance(seed);
    World world(kFirstDay + chance.Range(0, 330) * kDay, kPace);
    const auto& of = kDays[size_t(chance.Range(0, 4))];
    Scenario scenario = SaveOf(of);
    scenario.online = &world.Line();
    scenario.eventsKnown = false;
    scenario.preferences = save;
    bool known = false;
    for (int start = 1; start <= 3; ++start) {
      const std::string name = engine::Format("{0}, online, seed {1}, start {2}", of.name, seed, start);
      SCOPED_TRACE(name);
      scenario.nowMs = world.NowMs();
      Wanderer stranger(scenario, seed * 10 + unsigned(start), &world);
      scenario.save = nullptr;
      stranger.Wander(plays.Long() ? 400 : 60);
      plays.Tell(name, stranger);
      known |= *GetStorage<StorageCommon>().playerId != 0;
    }
    EXPECT_TRUE(known) << "the player must have been logged in to the server";
    std::filesystem::remove(save);
  }
}

}  // namespace
