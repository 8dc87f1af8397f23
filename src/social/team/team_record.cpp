/*
 * Answers what the screens ask of a team's record: the sum of its members' levels, a member by id,
 * whether a member is the player in the save, and a badge's sprite.
 */
#include "social/team/team_record.h"

#include <algorithm>
#include <numeric>

#include "storage/common.h"
#include "storage/storage_manager.h"

bool TeamMember::IsMe() const { return id == int64_t(*GetStorage<StorageCommon>().playerId); }
int32_t TeamRecord::Score() const {
  return std::accumulate(members.begin(), members.end(), 0, [](int32_t sum, auto& one) { return sum + one.level; });
}
// The result points into members, so it must not be kept across a change to that vector.
const TeamMember* TeamRecord::Find(int64_t member) const {
  auto at = std::ranges::find(members, member, &TeamMember::id);
  return at == members.end() ? nullptr : &*at;
}

// Ten emblems, each in four hues.
std::string TeamBadge(int32_t number) {
  constexpr const char* kEmblems[] = {"acorn", "sail", "mountain", "feather", "compass",
                                      "drum",  "kite", "anchor",   "owl",     "torch"};
  constexpr const char* kHues[] = {"blue", "red", "green", "purple"};
  // The emblem changes fastest: 12 gives index 11, so emblem 1 and hue 1, "sail_red". Numbers
  // above 40 give the last badge, "torch_purple".
  const auto index = size_t(std::clamp(number, 1, kTeamBadges) - 1);
  return std::string("GuildBadgeAtlas/") + kEmblems[index % std::size(kEmblems)] + "_" +
         kHues[index / std::size(kEmblems)];
}
