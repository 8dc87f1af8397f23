#pragma once
#include <cstdint>

// The duel.

enum class PVPGameStatus : int32_t {
  Create,  // the board isn't built yet
  Prepared,
  Countdown,
  Play,
  WaitServer,  // the board is cleared; waits for the server's decision
  Win,
  Lose,
  Offline,  // unused
};

enum class SystemMgrType : int32_t {
  P1,  // the player
  P2,  // the opponent or robot
};

enum class PVPBaseItemOperStateType : int32_t {
  Scene,
  Exploed,
  SceneToCollectore,
  Collectore,
  Triple,
};

enum class PVPAIStateType : int32_t { Prepare, Strategy, Three, Single, Fall };

enum class PVPAIPickStateOpStage : int32_t {
  None,
  BClick,
  RdClick,
  SClick,
  CEliminate,
  CMagnet,
  UMagnet,
  WBoost,
  RdClick_S,
  Windmill_S,
};
