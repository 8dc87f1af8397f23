/*
 * Bare event names without a class; values would go by position.
 */
#pragma once
#include "core/enums/pvp.h"
#include "core/events.h"

// The duel.

namespace EventName {
inline constexpr char PVPClaimReward[] = "PVPClaimReward";
inline constexpr char PVPSaveWinstreak[] = "PVPSaveWinstreak";
}  // namespace EventName
