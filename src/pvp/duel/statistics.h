#pragma once
#include <cstdint>
#include <map>
#include <utility>
#include <vector>
#include "core/enums/pvp.h"

// Collects statistics about one duel: why it ended, how long the player was busy, and which boosters they used.
class PVPBiManager {
 public:
  void AddPropUse(int32_t item);
  void SetWinType(SystemMgrType cleared, PVPGameStatus own, PVPGameStatus other);
  void SetLoseType(PVPGameStatus other);  // the player's bar is full, or they leave
  void SetLoseTimeOut() { Set(5); }
  void SetUseTime(int32_t seconds);
  void SendGameResult(bool won, bool otherWon);  // only the first call counts

 private:
  void Set(int32_t reason);  // only the first reason counts
  int32_t resultType = 0, useTime = 0;
  std::vector<std::pair<int32_t, int32_t>> propUse;  // item id and count, in the order of their first use
  bool isSendResult = false;
};
