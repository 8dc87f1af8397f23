#include "pvp/duel/statistics.h"

#include <algorithm>
#include <string>

#include "core/services/analytics_service.h"
#include "engine/data/text.h"
#include "pvp/event/duel_event.h"

using namespace engine;

static bool anyPropUse = false;  // since the game was started

void PVPBiManager::AddPropUse(int32_t item) {
  anyPropUse = true;
  auto known = std::ranges::find(propUse, item, &std::pair<int32_t, int32_t>::first);
  known == propUse.end() ? void(propUse.emplace_back(item, 1)) : void(++known->second);
}
void PVPBiManager::Set(int32_t reason) {
  if (!resultType) resultType = reason;
}
void PVPBiManager::SetWinType(SystemMgrType cleared, PVPGameStatus own, PVPGameStatus other) {
  using enum PVPGameStatus;
  if (cleared == SystemMgrType::P2) return Set(own == Lose ? 4 : 3);
  if (other == Play || other == Lose) Set(other == Play ? 1 : 2);
}
void PVPBiManager::SetLoseType(PVPGameStatus other) { Set(other == PVPGameStatus::Lose ? 2 : 4); }
void PVPBiManager::SetUseTime(int32_t seconds) {
  if (useTime < 1) useTime = seconds;
}
void PVPBiManager::SendGameResult(bool won, bool otherWon) {
  if (std::exchange(isSendResult, true)) return;
  const auto& entry = PVPActivityController::Instance()->Entry();
  const char* result = won ? "win" : otherWon ? "fail" : "draw";
  std::string boosters;
  for (auto [item, times] : propUse) boosters += Format(R"({0}"{1}":{2})", boosters.empty() ? "" : ",", item, times);
  BiUtil::SendGameEvent(BiUtil::GameEventBattlePvpResult1, result, resultType, entry.opponent.playerId, entry.number);
  BiUtil::SendGameEvent(BiUtil::GameEventBattlePvpResult2, result, anyPropUse ? "{" + boosters + "}" : "null", useTime,
                        entry.number);
}
