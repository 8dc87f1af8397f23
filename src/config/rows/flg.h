#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "config/rows/scene.h"

// The touch-interaction game.

namespace FLG {
// Configs/FLG/level: touch-interaction levels.
struct Level : SceneView {
  int32_t Id = 0;
  int32_t LevelId = 0;
  int32_t SubID = 0;              // position in its tab; unique with LevelType
  bool NewLevel = false;          // true: made of groups of FLG.StepNew; false: of FLG.Step
  std::vector<int32_t> GroupIds;  // only for NewLevel
  std::string Icon;
  int32_t UnlockLevelID = 0;                    // main level
  int32_t UnlockPreLevel = 0;                   // level to finish first, 0: none
  std::vector<int32_t> LevelRewardsPercentage;  // unused
  std::vector<int32_t> LevelRewardIds;
  std::vector<int32_t> LevelRewardCnts;
  std::string ResName;                // template under FLG/Levels/
  std::vector<int32_t> UnlockAvatar;  // avatars that it adds to the pool
  int32_t LevelType = 0;              // tab: 1 normal, 2 VIP
};

// Configs/FLG/group, stepnew
struct Group : SceneGroup {};
struct StepNew : SceneStep {};

// Configs/FLG/step: step of a timeline level.
struct Step {
  int32_t Id = 0;
  int32_t LevelId = 0;
  int32_t FinishedCount = 0;    // number of ended timelines that completes the step
  int32_t StartTrigger = 0;     // timeline that plays at the start
  int32_t FinishedTrigger = 0;  // timeline that plays at the end
  std::string Icon;
};

// Configs/FLG/customertimeline
struct CustomerTimeLine {
  int32_t Id = 0;
  std::vector<int32_t> ExcuteStartTime;  // start of each action in ms
  std::vector<int32_t> ExcuteActionId;
  std::vector<int32_t> NeedWatingActionFinished;  // 1: wait until that action has ended
  bool IsEndTriggerStepCount = false;             // true: its end counts for FinishedCount of the step
  std::vector<int32_t> FinishedExcuteActionId;    // actions that run once at the end
};

// Configs/FLG/action
struct Action {
  int32_t Id = 0;
  int32_t Type = 0;                      // 1 show/hide, 4 animate, 5 skin, 7 move, 10 sound ...
  std::vector<int32_t> Parameters;       // numbers, by type
  std::vector<std::string> Parameters1;  // nodes under Root/, or the sound
  std::vector<std::string> Parameters2;  // animations or skins
  int32_t FinishedTrigger = 0;           // 1: a timeline may wait for its end; read only by the tables' test
};
}  // namespace FLG
