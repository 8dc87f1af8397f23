/*
 * Implements the lookups for leaderboard seasons and for the names and badges of robots. Random
 * choices go through Chance, and the time comes from ServerTime.
 */
#include "config/game_system_config_manager.h"

#include <numeric>

#include "core/composition.h"
#include "core/services/server_time_service.h"
#include "engine/data/random.h"
#include "engine/data/text.h"

using namespace engine;

GAME_SYSTEM(GameSystemConfigManager);

std::vector<RowRef<GameSystem::ABTest>> GameSystemConfigManager::GetAbTestConfig(std::string_view abTestName) {
  return abTest_.AllIf([&](auto& row) { return row.AbName == abTestName; });
}

RowRef<LeaderBoardSeasonRewards> GameSystemConfigManager::GetLeaderBoardSeasonRewardsConfig(
    std::string_view seasonKey) {
  // Some servers add the season's last month, as in "2026_10_12".
  const auto begin = [](std::string_view key) { return key.substr(0, key.find('_', key.find('_') + 1)); };
  // Cuts the key before its second underscore, so "2026_10_12" and "2026_10" both become "2026_10"
  // and match. A key with fewer underscores stays whole.
  return leaderBoardSeasonRewards_.FindIf([&](auto& row) { return begin(row.SeasonKey) == begin(seasonKey); });
}
int32_t GameSystemConfigManager::GetBadgeIdByRank(const LeaderBoardSeasonRewards& cfg, int rank) {
  // Ranks count from 1. BadgeId[i] goes to the ranks from Rank[i] up to the one before Rank[i + 1].
  size_t bands = std::min(cfg.Rank.size(), cfg.BadgeId.size() + 1);
  // The first test also keeps back from being called on an empty list. The last bound is
  // exclusive: with ranks 1, 4, 11 and two badges, rank 3 gets the first badge, rank 4 the second
  // and rank 11 none.
  if (bands < 2 || rank >= cfg.Rank.back()) return 0;
  for (size_t i = 0; i + 1 < bands; ++i)
    if (cfg.Rank[i] <= rank && rank < cfg.Rank[i + 1]) return cfg.BadgeId[i];
  // Reached when Rank has more bounds than the badges need. With bounds 1, 4, 11, 21 and two
  // badges, rank 15 gets the second badge.
  return cfg.BadgeId[bands - 2];
}
std::vector<int32_t> GameSystemConfigManager::GetRobotCanUseBadges() {
  std::vector<int32_t> badges;
  uint64_t now = ServerTime::Get().NowMs(), end = 0;
  for (auto& season : LeaderBoardSeasonRewardsList())
    if (ParseNumber(season.EndTimestamp, end) && end < now)
      badges.insert(badges.end(), season.BadgeId.begin(), season.BadgeId.end());
  return badges;
}

std::string GameSystemConfigManager::GetOneRandomName() {
  auto name = nameLibrary_.At(size_t(Chance().Range(0, int32_t(NameLibraryList().size()))));
  return name->Name;
}
std::vector<std::string> GameSystemConfigManager::GetRandomNames(int cnt) {
  std::vector<size_t> places(NameLibraryList().size());
  if (cnt < 0 || size_t(cnt) > places.size())
    throw std::out_of_range("there are no " + std::to_string(cnt) + " names for robots");
  // Shuffling the positions instead of drawing them one by one means that no row is picked twice.
  std::iota(places.begin(), places.end(), 0);
  Chance().Shuffle(places);
  std::vector<std::string> names;
  for (int i = 0; i < cnt; ++i) names.push_back(nameLibrary_.At(places[size_t(i)])->Name);
  return names;
}
