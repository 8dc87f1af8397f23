#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Scenes that are played by touch, step by step. Paths are names of nodes in the scene. If the table of a game lacks a
// column, it stays empty and has no effect.

struct SceneStep {
  int32_t Id = 0;
  std::vector<int32_t> DependStepId, Unlock;  // steps to do first
  int32_t ActionType = 0;                     // AsmrTypes
  float RequireValue = 0;                     // seconds pressed, or share of the screen's width
  int32_t TipType = 0;                        // for taps: 1 shows the pictures of the targets themselves, 2 the hand
  std::string Target;                         // node to touch, or to drop something on; shown while it waits for that
  std::string ToolPath;                       // node to drag; shown from this step on
  std::vector<std::string> SpinePath;         // nodes that the step animates
  std::vector<std::string> SpineAnimName;     // clips for each of them, joined by "-"
  std::string AnimatorPath;                   // node whose animation plays after a click or drag
  std::string AnimatorName;
  std::vector<std::string> HidePaths_Enter;
  std::vector<std::string> HidePaths_Exit;
  std::vector<std::string> ShowPaths_Enter;
  std::vector<std::string> HidePaths_Player_with_Delay;  // delay in seconds as text, then the nodes
  std::vector<float> CameraPos;                          // x, y
  float CameraSize = 0;
  std::vector<float> TipPos;  // x, y of the hand, except for taps and drags; empty: at the target
  float TipSize = 0;          // scale of the hand; 0: 1
  float VideoFrame = 0;       // second of the scene's film at which the step ends; 0: at the film's end
  std::vector<std::string> Sound;
  std::vector<float> SoundDelay;           // seconds until the first sound; progress at which the second one plays
  std::vector<std::string> ToolsKeepPos;   // tools that don't return to their place after the step
  bool DontUpdateFirstSpineFrame = false;  // its figures stay as they are until the player begins
  std::vector<std::string> PlaySpineAnim_Enter;
  std::vector<std::string> PlaySpineAnimName_Enter;
  std::vector<std::string> ShowPaths_EnterPlaySpineFinish;
  std::vector<std::string> Hide_when_start_erase;
  std::vector<std::string> ShowPaths_SpinePlay;
  std::vector<std::string> HidePaths_EnterPlaySpineBegin;
  int32_t TransitionAnimationType = 0;         // overlay: 1 show it, 2 remove it
  bool ToolResetScale = false;                 // when it is attached
  bool ToolResetRotation = false;              // when it is attached
  int32_t ToolLayer = 0;                       // above 0: its place among its siblings while the figures move
  std::string ToolAttachPath;                  // node that the tool moves with while the figures move
  bool AutoAttachTool = false;                 // attaches it as soon as the step begins
  int32_t Vib_time_type = 0;                   // unused
  std::vector<int32_t> Vib_Player_with_Delay;  // unused
  std::string HandTipAnim;                     // unused
};

struct SceneGroup {
  int32_t Id = 0;
  std::string Icon;
  int32_t FixedOrder = 0;  // AsmrStepOrderType
  std::vector<int32_t> StepIds;
};

// How a scene begins and ends.
struct SceneView {
  std::vector<float> CameraSize_Enter;        // from, to
  std::vector<float> CameraSize_Finish;       // the first number is the final size; the second is unused
  std::vector<std::string> HidePaths_Finish;  // nodes that are missing when the end shows how the scene looked before
  std::vector<float> CameraInitPos;           // x, y
  std::string VideoName;  // film for the node "video"; each tap lets it run on, with the sound of the same name
};
