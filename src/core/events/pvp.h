#pragma once
#include "core/enums/pvp.h"
#include "core/events.h"

// The duel.

namespace EventName {
inline constexpr char PVP_COUNTDOWN_END[] = "PVP_COUNTDOWN_END";
inline constexpr char PVP_FIGHT_CONNECTED[] = "PVP_FIGHT_CONNECTED";
inline constexpr char PVP_FIGHT_DISCONNECT[] = "PVP_FIGHT_DISCONNECT";
inline constexpr char PVP_FIGHT_RESCONNECT[] = "PVP_FIGHT_RESCONNECT";
inline constexpr char PVP_OTHER_OFFLINE[] = "PVP_OTHER_OFFLINE";
inline constexpr char PVP_OTHER_ONLINE[] = "PVP_OTHER_ONLINE";
inline constexpr char PVP_WIN[] = "PVP_WIN";
inline constexpr char PVPClaimReward[] = "PVPClaimReward";
inline constexpr char PVPSaveWinstreak[] = "PVPSaveWinstreak";
}  // namespace EventName
