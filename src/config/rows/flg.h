#pragma once
#include <cstdint>
#include <string>
#include <vector>

// The touch-interaction game.

namespace FLG {
// Configs/FLG/level: touch-interaction levels.
struct Level {
  int32_t Id = 0;
  int32_t LevelId = 0;
  int32_t SubID = 0;                          // place in its tab; unique with LevelType
  bool NewLevel = false;                      // true: groups of FLG.StepNew; false: FLG.Step
  std::vector<int32_t> GroupIds;              // only for NewLevel
  std::vector<float> CameraSize_Enter;        // from, to
  std::vector<float> CameraSize_Finish;       // to, from
  std::vector<std::string> HidePaths_Finish;  // nodes
  std::vector<float> CameraInitPos;           // x, y
  std::string VideoName;
  std::string Icon;
  int32_t UnlockLevelID = 0;                    // main level
  int32_t UnlockPreLevel = 0;                   // level to pass first, 0: none
  std::vector<int32_t> LevelRewardsPercentage;  // completion for each reward
  std::vector<int32_t> LevelRewardIds;
  std::vector<int32_t> LevelRewardCnts;
  std::string ResName;                // bundle and folder under FLG/Levels/
  std::vector<int32_t> UnlockAvatar;  // avatars it adds to the pool
  int32_t LevelType = 0;              // tab: 1 normal, 2 VIP
};

// Configs/FLG/group
struct Group {
  int32_t Id = 0;
  std::string Icon;
  int32_t FixedOrder = 0;        // 2: the player picks among open steps
  std::vector<int32_t> StepIds;  // of FLG.StepNew
};

// Configs/FLG/stepnew: one touch action; paths name nodes of the scene.
struct StepNew {
  int32_t Id = 0;
  std::vector<int32_t> Unlock;  // steps to do first
  int32_t ActionType = 0;       // 1 click, 2 drag, 3-4 swipe, 5 long press
  float RequireValue = 0;       // seconds pressed, or share of the screen's width
  int32_t TipType = 0;          // hint: 0 none, 1 once, 2 again and again
  std::string Target;           // what to touch or drop on
  std::string ToolPath;         // what is dragged
  std::vector<std::string> SpinePath;
  std::vector<std::string> SpineAnimName;
  std::string AnimatorPath;  // node whose animation a click plays
  std::string AnimatorName;
  std::vector<std::string> HidePaths_Enter;
  std::vector<std::string> HidePaths_Exit;
  std::vector<std::string> ShowPaths_Enter;
  std::vector<std::string> HidePaths_Player_with_Delay;  // seconds as text, then nodes
  std::vector<float> CameraPos;                          // x, y
  float CameraSize = 0;
  std::vector<float> TipPos;
  float TipSize = 0;
  float VideoFrame = 0;  // seconds
  std::vector<std::string> Sound;
  std::vector<float> SoundDelay;          // for each sound
  std::vector<std::string> ToolsKeepPos;  // tools that stay when the next step begins
  bool ToolResetScale = false;
  bool ToolResetRotation = false;
  int32_t ToolLayer = 0;       // drawing order; 0: unchanged
  std::string ToolAttachPath;  // empty: not attached
  bool AutoAttachTool = false;
  int32_t Vib_time_type = 0;                   // unused
  std::vector<int32_t> Vib_Player_with_Delay;  // unused
  std::string HandTipAnim;                     // unused
};

// Configs/FLG/step: step of a timeline level.
struct Step {
  int32_t Id = 0;
  int32_t LevelId = 0;
  int32_t FinishedCount = 0;    // ended timelines that finish it
  int32_t StartTrigger = 0;     // timeline at the start
  int32_t FinishedTrigger = 0;  // timeline at the end
  std::string Icon;
};

// Configs/FLG/customertimeline
struct CustomerTimeLine {
  int32_t Id = 0;
  std::vector<int32_t> ExcuteStartTime;  // ms for each action
  std::vector<int32_t> ExcuteActionId;
  std::vector<int32_t> NeedWatingActionFinished;  // 1: wait for that action
  bool IsEndTriggerStepCount = false;             // its end counts for the step
  std::vector<int32_t> FinishedExcuteActionId;    // run once at the end
};

// Configs/FLG/action
struct Action {
  int32_t Id = 0;
  int32_t Type = 0;                      // 1 show/hide, 4 animate, 5 skin, 7 move, 10 sound ...
  std::vector<int32_t> Parameters;       // numbers, by type
  std::vector<std::string> Parameters1;  // nodes under Root/, or the sound
  std::vector<std::string> Parameters2;  // animations or skins
  int32_t FinishedTrigger = 0;           // 1: reports its end, in a loop each time
};
}  // namespace FLG
