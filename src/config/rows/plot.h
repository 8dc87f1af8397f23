#pragma once
#include <cstdint>
#include <string>
#include <vector>

// The story game.

namespace Plot {
// Configs/Plot/chapter
struct Chapter {
  int32_t Id = 0;
  int32_t ResourceId = 0;  // of the chapter's folder
  std::string Icon;
  int32_t UnlockLevel = 0;     // unused
  int32_t UnlockLevel2 = 0;    // unused
  int32_t UnlockPreLevel = 0;  // unused
  int32_t ChapterRewardId = 0;
  int32_t ChapterRewardCnt = 0;
  int32_t Type = 0;  // 1 new style, 2 normal
  std::string BgmName;
};

// Configs/Plot/selection
struct Selection {
  int32_t Id = 0;
  std::vector<int32_t> SelectResult;  // above 0: right
  std::vector<std::string> SelectIcons;
};

// Configs/Plot/level
struct Level {
  int32_t Id = 0;
  int32_t MiniGameId = 0;     // its chapter
  int32_t LevelType = 0;      // 1 soothing scene, 2 choice, 3 direct
  int32_t SubLevelId = 0;     // Plot.Selection or Plot.AsmrLevelConfig
  int32_t UnlockLevelID = 0;  // main level
  int32_t RewardId = 0;
  int32_t RewardCount = 0;
  std::string Icon;
  int32_t UnlockGameCoinDemand = 0;  // mini-game coins to open it
};

// Configs/Plot/asmrlevelconfig: a soothing scene.
struct AsmrLevelConfig {
  int32_t Id = 0;
  int32_t ResId = 0;                          // of its sound folder
  std::vector<float> GroupIds;                // ids, though written as decimals
  std::vector<float> CameraSize_Enter;        // from, to
  std::vector<float> CameraSize_Finish;       // to, from
  std::vector<std::string> HidePaths_Finish;  // nodes
  std::vector<float> CameraInitPos;           // x, y
  std::string VideoName;                      // under Plot/ASMR/Videos/
  std::string BgMusic;
};

// Configs/Plot/asmrgroupconfig
struct AsmrGroupConfig {
  int32_t Id = 0;
  std::string Icon;
  int32_t FixedOrder = 0;  // 1 in this order, 2 the player picks
  std::vector<int32_t> StepIds;
};

// Configs/Plot/asmrstepconfig: one touch action; paths name nodes of the scene.
struct AsmrStepConfig {
  int32_t Id = 0;
  std::vector<int32_t> DependStepId;  // steps to do first
  int32_t ActionType = 0;             // 1 click, 2 drag, 3-4 swipe, 5 press, 6 erase, 7 paint
  float RequireValue = 0;             // seconds pressed, or share of the screen's width
  int32_t TipType = 0;                // hint: 0 none, 1 once, 2 again and again
  std::string Target;                 // what to touch or drop on
  std::string ToolPath;               // what is dragged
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
  std::vector<float> SoundDelay;           // for each sound
  std::vector<std::string> ToolsKeepPos;   // tools that stay when the next step begins
  bool DontUpdateFirstSpineFrame = false;  // leave animations at their frame
  std::vector<std::string> PlaySpineAnim_Enter;
  std::vector<std::string> PlaySpineAnimName_Enter;
  std::vector<std::string> ShowPaths_EnterPlaySpineFinish;
  std::vector<std::string> Hide_when_start_erase;
  std::vector<std::string> ShowPaths_SpinePlay;
  std::vector<std::string> HidePaths_EnterPlaySpineBegin;
  int32_t TransitionAnimationType = 0;  // overlay: 1 shown, 2 taken away
};
}  // namespace Plot
