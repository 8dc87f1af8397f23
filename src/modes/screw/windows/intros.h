#pragma once
#include <string>
#include "core/lobby_turn.h"
#include "modes/screw/play/boosters.h"

// Notices before a screw level begins. Each keeps the turn until it has closed.
void OpenNewBooster(const ScrewBoosters::Kind& kind, LobbyTurn turn);
void OpenNewFeature(GameFeatureType feature, LobbyTurn turn);
void OpenHardNotice(LobbyTurn turn);
void OpenClockNotice(LobbyTurn turn);

const char* FeatureIcon(GameFeatureType feature);
