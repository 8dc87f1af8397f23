#pragma once
#include <cstdint>
#include <string>
#include <vector>

// What the mini-games have in common, and the puzzle games among them.

namespace LittleGameCommon {
// Configs/LittleGameCommon/droprule: the last row is for all further counts.
struct DropRule {
  int32_t GetTimes = 0;             // avatars won so far
  int32_t DayLimit = 0;             // drops per day
  std::vector<int32_t> DropWeigth;  // chance in percent, by number of tries since the last drop
};

// Configs/LittleGameCommon/littlegameorder
struct LittleGameOrder {
  int32_t GameType = 0;          // ELittleGameType
  int32_t Order = 0;             // the highest comes first
  int32_t FirstSelectGroup = 0;  // for players who chose it first: which columns of TMatch.Level apply, 1 to 3
};

// What the level tables of all mini-games share.
struct Level {
  int32_t SortId = 0;  // order in its tab
  int32_t Id = 0;
  int32_t ResourceId = 0;  // id of the level's files
  std::string ShowLevel;   // label of the cell
  int32_t LevelType = 0;   // ELittleGameTabType
  std::string Icon;
  std::vector<int32_t> UnlockAvatar;  // avatars that replays can win once this level is finished
  int32_t UnlockLevel = 0;            // main level, if this is the game that the player chose first
  int32_t UnlockLevel2 = 0;           // main level, if the player chose another game first
  int32_t UnlockPreLevel = 0;         // level to finish first, 0: none
  std::vector<int32_t> LevelRewards;
  std::vector<int32_t> LevelRewardsAmount;
};
}  // namespace LittleGameCommon
using MiniGameLevel = LittleGameCommon::Level;

namespace OneLine {
// Configs/OneLine/level
struct Level : ::MiniGameLevel {
  float TipAfterTime = 0;  // seconds to the hint; 0: no hint
};
}  // namespace OneLine

namespace FindFriend {
// Configs/FindFriend/level
struct Level : ::MiniGameLevel {};
}  // namespace FindFriend

namespace Pipe {
// Configs/Pipe/level
struct Level : ::MiniGameLevel {};
}  // namespace Pipe

namespace LineDianDian {
// Configs/LineDianDian/level
struct Level : ::MiniGameLevel {};
}  // namespace LineDianDian
