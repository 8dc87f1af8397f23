#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "config/rows/scene.h"

// The touch-interaction game.

namespace FLG {
// Configs/FLG/level
struct Level : SceneView {
  int32_t Id = 0;
  int32_t LevelId = 0;
  int32_t SubID = 0;              // number that the player sees
  bool NewLevel = false;          // true: made of groups of FLG.StepNew; false: of FLG.Step
  std::vector<int32_t> GroupIds;  // only for NewLevel
  std::string Icon;
  int32_t UnlockLevelID = 0;                    // main level
  int32_t UnlockPreLevel = 0;                   // level to finish first, 0: none
  std::vector<int32_t> LevelRewardsPercentage;  // unused
  std::vector<int32_t> LevelRewardIds;
  std::vector<int32_t> LevelRewardCnts;
  std::string ResName;                // template under FLG/Levels/, and folder for its own Audio/ and Videos/
  std::vector<int32_t> UnlockAvatar;  // avatars that replays can win once this level is finished
  int32_t LevelType = 0;              // ELittleGameTabType; None: a scene of the make-up game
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
  int32_t FinishedTrigger = 0;  // timeline that plays before the next step
  std::string Icon;
};

// Configs/FLG/customertimeline
struct CustomerTimeLine {
  int32_t Id = 0;
  std::vector<int32_t> ExcuteStartTime;  // start of each action in ms
  std::vector<int32_t> ExcuteActionId;
  std::vector<int32_t> NeedWatingActionFinished;  // 1: the timeline waits for this action to end
  bool IsEndTriggerStepCount = false;             // true: its end counts for FinishedCount of the step
  std::vector<int32_t> FinishedExcuteActionId;    // actions that run once at the end
};

// Configs/FLG/action
struct Action {
  int32_t Id = 0;
  int32_t Type = 0;                      // ActionType in timeline_scene.cpp
  std::vector<int32_t> Parameters;       // numbers, by type
  std::vector<std::string> Parameters1;  // nodes under Root/, or the sound
  std::vector<std::string> Parameters2;  // animations or skins
  int32_t FinishedTrigger = 0;           // 1: ends a timeline that waits for no action
};
}  // namespace FLG
