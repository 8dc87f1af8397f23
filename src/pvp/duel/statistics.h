#pragma once
#include <cstdint>
#include <map>
#include <utility>
#include <vector>
#include "core/enums/pvp.h"

// What the makers of the game learn of one duel: why it ended, how long the player was busy and with which boosters.
class PVPBiManager {
 public:
  void AddPropUse(int32_t item);
  void SetWinType(SystemMgrType cleared, PVPGameStatus own, PVPGameStatus other);
  void SetLoseType(PVPGameStatus other);  // the bar is full, or the player leaves
  void SetLoseTimeOut() { Set(5); }
  void SetUseTime(int32_t seconds);
  void SendGameResult(bool won, bool otherWon);  // once

 private:
  void Set(int32_t reason);  // the first one stays
  int32_t resultType = 0, useTime = 0;
  std::vector<std::pair<int32_t, int32_t>> propUse;  // item and how often, in the order of their first use
  bool isSendResult = false;
};
