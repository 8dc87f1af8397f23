#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "config/rows/mini_games.h"

// The make-up game.

namespace MakeUp {
// Configs/MakeUp/level
struct Level : ::MiniGameLevel {
  int32_t GameId = 0;  // a MakeUp.Game
};
}  // namespace MakeUp

namespace Config::MakeUp {
// Configs/MakeUp/game. A story is told in the node Stories/<its name> of the level's template, which has a TalkRoot of
// its own, and lasts at least as long as its clip. Without such a node, it is told beside the doll.
struct Game {
  int32_t Id = 0;
  bool IsMakeUp = false;           // false: played as touch-interaction levels
  std::string StartStoryResource;  // empty: no opening story
  std::string StartStoryAudio;
  std::vector<int32_t> TalkIds;  // of the opening story
  std::string Resource;          // name of its templates in MakeUp/Levels/ and MakeUp/Touch/
  std::vector<int32_t> GroupIds;
  std::vector<int32_t> MainGroupIds;  // done one after another; after the last one the level is complete
  std::vector<int32_t> AsmrIds;       // FLG.Level for each group, if IsMakeUp is false
  std::string BaseSkin;               // layer of the look that shows; others named "base..." are hidden
  std::string DefaultAni;             // plays while something is left to do
  std::string CompleteAni;            // plays when everything is done
};

// Configs/MakeUp/group
struct Group {
  int32_t Id = 0;
  int32_t UIType = 0;  // unused: the scene decides where the bubble is
  std::string IconName;
  std::string NodeName;  // node where its bubble appears
  std::vector<int32_t> StepIds;
  int32_t UnlockLevel = 0;    // main level, if this is the game that the player chose first
  int32_t UnlockLevel2 = 0;   // main level, if the player chose another game first
  int32_t UnlockGroupId = 0;  // group to finish first
};
}  // namespace Config::MakeUp

namespace MakeUp {
// Configs/MakeUp/step
struct Step {
  int32_t Id = 0;
  std::string Target;  // node to touch
  std::string StartAni;
  std::string PlayAni;  // of the tool and the doll; plays when the camera has arrived
  std::string PlayAudio;
  float PlayAniLength = 0;  // seconds; 0: as long as the animation PlayAni
  std::string EndAni;
  std::string EndAudio;
  std::string StoryName;  // if set, the talks in TalkIds follow; only read for the last step of a group
  std::string StoryAudio;
  std::vector<int32_t> TalkIds;
  std::vector<float> CameraPos;  // x, y
  float CameraSize = 0;
  std::vector<std::string> DeleteSkin;  // parts of the look that the step removes
  std::string PlayfxName;               // effect that plays from the camera's arrival to the end of the step
  std::string FxName;                   // effect that is there until the step is done
};

// Configs/MakeUp/talk
struct Talk {
  int32_t Id = 0;
  float Time = 0;    // seconds after the start of the story; negative: skipped
  std::string Desc;  // text key
  std::string NodeName;
  int32_t Direction = 0;  // unused
  float IdleTime = 0;     // seconds after the opening story, while the help button waits; negative: not shown then
};
}  // namespace MakeUp
