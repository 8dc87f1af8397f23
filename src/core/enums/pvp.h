#pragma once
#include <cstdint>

// The duel.

enum class PVPGameStatus : int32_t {
  Create,  // board not built
  Prepared,
  Countdown,
  Play,
  WaitServer,  // board cleared, server decides
  Win,
  Lose,
  Offline,  // never entered
};

enum class SystemMgrType : int32_t {
  P1,  // the player
  P2,  // the opponent or robot
};

enum class PVPBaseItemOperStateType : int32_t {
  Scene,
  Exploed,  // not used in the duel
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
  CEliminate,  // look at the last tap
  CMagnet,
  UMagnet,    // use a magnet
  WBoost,     // back to preparing
  RdClick_S,  // random tap, single picks
  Windmill_S,
};
