#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

#include "core/debug_options.h"
#include "core/item_types.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "liveops/framework/activity_model.h"
#include "storage/common.h"
#include "storage/match.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/wander/wanderer.h"
#include "ui/view_system.h"

namespace {

// How far somebody has come who plays every day.
struct Day {
  const char* name;
  int32_t number, level, screw_level;
  bool events = false;  // all of them run
  bool mix = false;     // his lobby is that of both games
};
constexpr Day kDays[] = {{"first", 0, 1, 1},
                         {"tenth", 9, 60, 12},
                         {"twentieth", 19, 150, 40, true},
                         {"hundredth", 99, 900, 240},
                         {"first, in both games", 0, 1, 1, false, true},
                         {"twentieth, in both games", 19, 60, 40, true, true}};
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

// What the makers hear of coins, beside those in the save.
struct Ledger : AnalyticsService {
  int64_t coins = Currency::Get().Amount(int32_t(ResourceId::Coin));
  void SendItemChangeEvent(BiUtil::Item item, int64_t change, int64_t, const BiUtil::ItemChangeReasonArgs&) override {
    if (item == BiUtil::Item::Coin) coins += change;
  }
  Service<AnalyticsService> service{this};
};

// ./test --wander MINUTES lets him go on for as long.
TEST(Wanderer, FindsNoFaultAndAWayOutOfEveryScreen) {
  const char* minutes = std::getenv("GAME_WANDER");
  const int rounds = minutes ? 1000000 : 1;
  const double seconds = minutes ? std::atof(minutes) * 60 : 0;
  const auto started = std::time(nullptr);
  for (int round = 0; round < rounds; ++round)
    for (auto& of : kDays) {
      if (round > 0 && double(std::time(nullptr) - started) > seconds) return;
      UIViewSystem::isMixGamePlayer = of.mix ? +[] { return true; } : nullptr;
      engine::Guard classic([] { UIViewSystem::isMixGamePlayer = nullptr; });
      SCOPED_TRACE(testing::Message() << "from a save of the " << of.name << " day, seed " << round + 1);
      Wanderer stranger(SaveOf(of), unsigned(round + 1));
      Ledger ledger;
      stranger.Wander(minutes ? 1200 : 200);
      EXPECT_EQ(ledger.coins, Currency::Get().Amount(int32_t(ResourceId::Coin)));
      for (auto& complaint : stranger.Complaints()) ADD_FAILURE() << complaint;
      if (!minutes) continue;
      std::printf("%4.0f min, %s day, seed %d: %zu screens, %zu complaints\n",
                  double(std::time(nullptr) - started) / 60, of.name, round + 1, stranger.Screens(),
                  stranger.Complaints().size());
      std::fflush(stdout);
    }
}

}  // namespace
