#pragma once
#include <cstdint>

// The triple match.

enum class TMatchDifficulty : int32_t {
  Normal = 1,  // tables contain these values, so keep them
  Hard = 2,
  Demon = 3,
};

enum class TMatchPlayType : int32_t { Normal, ActivityHappyFood, SpecialLevel };

enum class TMatchStateType : int32_t {
  Prepare,  // choose the items
  Create,   // drop the items into the scene
  Play,
  Finish,
  Destory,
};

enum class TMatchResultExecuteType : int32_t {
  Star,  // stars are booked first
  WeeklyChallenge,
  Last,  // everything else, once at the end
};

enum class TMatchReviveSystem : int32_t {
  NoSystem,  // no offer
  ReviveGiftPack,
  GoldenPass,  // offer of the season pass
};

enum class TMatchSpecialLevelModelStage : int32_t {
  Wait,     // counts main-level wins
  Opening,  // open until its end time
  Fail,     // time ran out; unavailable for a while
  FailMax,  // failed too often, until the next day
  Success,  // won, until the next day
};

enum class TMatchBaseItemOperStateType : int32_t {
  Scene,              // lies in the pile, can be tapped
  Exploed,            // struck by lightning
  SceneToCollectore,  // flies into the bar
  Collectore,         // lies in the bar
  Triple,             // matched, leaving the bar
};

enum class TMatchLevelRandomizerEShuffleType : int32_t {
  Num,      // thirtieths of the target items
  Percent,  // per cent of all items
};

namespace TMatch::EvaluationSystem {
enum class LevelEvaluationType : int32_t {
  None,
  HandSpeed_H,   // H: hard levels
  HandSpeed_VH,  // VH: demon levels
  EagleEye_H,
  EagleEye_VH,
};
}

namespace TMatch::EvaluationSystem {
enum class UserEvaluation : int32_t { Unrated, AllWeak, HandSpeed, EagleEye, AllRounder };
}
