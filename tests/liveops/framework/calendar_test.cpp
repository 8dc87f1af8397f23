#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <map>
#include <set>

#include "config/game_system_config_manager.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "tests/liveops/calendar.h"
#include "tests/play/player.h"

using namespace engine;

namespace {

struct Plan {
  std::string type;
  int64_t every = 0, from = 0, hours = 0, reward = 0, level = 0;
  bool Plays(int64_t hour) const { return (hour - from % every + every) % every < hours; }
  bool Lasts(int64_t hour) const { return (hour - from % every + every) % every < hours + reward; }
  bool Sells() const {
    return std::ranges::any_of(std::initializer_list<const char*>{"GIFT", "PACK", "PIGGY", "REBATE", "WHEEL"},
                               [&](const char* word) { return type.find(word) != type.npos; });
  }
  bool OfScrews() const { return type.find("SCREW") != type.npos; }
};

std::vector<Plan> Calendar() {
  std::vector<Plan> plans;
  FILE* node = popen(
      "node -e \"const c = require('./server/src/calendar');"
      "for (const f of require('fs').readdirSync('server/calendar')) if (f.endsWith('.json')) {"
      "const e = c.read(f.slice(0, -5)), base = (e.config.base || [{}])[0];"
      "const level = base.OpenLevel || base.UnlockLevel || (base.OpenTypeParam || [0])[0];"
      "console.log(e.type, e.everyHours, e.startHour || 0, e.hours, e.rewardHours || 0, level) }\"",
      "r");
  char type[80];
  Plan plan;
  long long every, from, hours, reward, level;
  while (fscanf(node, "%79s %lld %lld %lld %lld %lld", type, &every, &from, &hours, &reward, &level) == 6)
    plans.push_back({type, every, from, hours, reward, level});
  pclose(node);
  return plans;
}

}  // namespace

// Only a few events run at a time, and they keep changing, because nobody enjoys fifty at once.
TEST(Calendar, NeverCrowdsTheLobby) {
  Player player;
  const auto plans = Calendar();
  ASSERT_GT(plans.size(), 10u);
  std::map<std::string, int32_t> groups;
  for (auto& row : GameSystemConfigManager::Instance()->ActivityMutuallyExclusiveList())
    groups[row.ActivityType] = row.GroupId;
  constexpr int64_t kRound = 24 * 7 * 24;  // after which all but the season passes come again
  for (int64_t hour = 0; hour < kRound; ++hour)
    for (bool screws : {false, true}) {
      int32_t events = 0, offers = 0;
      std::set<int32_t> taken;
      for (auto& plan : plans) {
        if (plan.OfScrews() != screws) continue;
        if (plan.Plays(hour)) ++(plan.Sells() ? offers : events);
        if (auto group = groups.find(plan.type); group != groups.end() && plan.Lasts(hour))
          EXPECT_TRUE(taken.insert(group->second).second) << plan.type << " collides with another at hour " << hour;
      }
      ASSERT_LE(events, 8) << "at hour " << hour;
      ASSERT_LE(offers, 3) << "at hour " << hour;
    }
}
TEST(Calendar, UnlocksOneEventEveryFewLevels) {
  std::map<int64_t, std::string> opening;
  for (auto& plan : Calendar()) {
    const bool twin = plan.type == "OPS_EVENT_TYPE_SMASH_EGG2";
    if (plan.Sells() || plan.OfScrews() || twin || plan.type.find("GOLDEN_PASS") != plan.type.npos) continue;
    auto& other = opening[plan.level];
    EXPECT_TRUE(other.empty()) << plan.type << " is unlocked together with " << other;
    other = plan.type;
  }
  int64_t last = opening.begin()->first;
  for (auto& [level, type] : opening) {
    EXPECT_LE(level - last, 4) << "too many levels without anything new before " << type;
    last = level;
  }
}
// Players who come once a day must find what they won the day before.
TEST(Calendar, KeepsRewardsForADay) {
  for (auto& plan : Calendar())
    if (!plan.Sells() && plan.reward > 0) EXPECT_GE(plan.reward, 24) << plan.type;
}
// Only one run of each event is listed. If the last run's rewards could be claimed until the next one begins, that one
// couldn't be listed ahead, and would begin late for everybody.
TEST(Calendar, LeavesTimeToListTheNextRun) {
  for (auto& plan : Calendar()) EXPECT_LT(plan.hours + plan.reward, plan.every) << plan.type;
}
// Weeks begin on a Thursday. Players who have time at the weekend shouldn't spend it on a board that is nearly over.
TEST(Calendar, BeginsBoardsOnSaturdays) {
  for (auto& plan : Calendar())
    for (auto* board : {"_MONOPOLY", "_MARBLES", "_PARTNER"})
      if (plan.type.ends_with(board)) EXPECT_EQ(plan.from % 168, 48) << plan.type;
}
