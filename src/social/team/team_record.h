#pragma once
#include <cstdint>
#include <string>
#include <vector>

struct TeamMember {
  int64_t id = 0;
  std::string name, look;  // the look is read by DeserializePlayerExtraInfo
  int32_t level = 0, weeklyHelps = 0;
  bool IsMe() const;
};

// A team as the screens show it. In lists of teams, `members` is empty, but memberCount is known.
struct TeamRecord {
  int64_t id = 0, leader = 0;
  std::string name, desc;
  int32_t badge = 0, requireLevel = 0, weeklyHelps = 0;
  int32_t memberCount = 0;
  std::vector<TeamMember> members;
  int32_t Score() const;
  const TeamMember* Find(int64_t id) const;
};

// The limits of the server's configuration. These defaults apply until it has arrived.
struct TeamRules {
  static constexpr int32_t kDescMax = 100;
  int32_t unlockLevel = 20, createCoins = 50, memberMax = 50;
  int32_t teamNameMin = 3, teamNameMax = 32, playerNameMin = 3, playerNameMax = 32;  // widths by GetStringLength
};

std::string TeamBadge(int32_t number);  // the sprite of a badge from 1 to kTeamBadges; 0 counts as 1
inline constexpr int32_t kTeamBadges = 40;
