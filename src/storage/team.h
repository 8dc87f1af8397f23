#pragma once
#include "storage/record.h"

struct StorageTeam : StorageBase {
  Stored<int64_t> teamId;  // 0: no team
  Stored<std::string> playerName;
  StorageList<int64_t> blockIds;   // players who are muted in the chat
  Stored<bool> showSystemMessage;  // unused
  Stored<bool> hasSetPlayerName;   // the player has chosen a name, and can change it later
  Stored<bool> hasShowGuide;
  Stored<int64_t> passGiftClaimTime;
  Stored<int32_t> passGiftClaimCount;  // on the day of passGiftClaimTime
  Stored<int32_t> lifeGiftClaimCount;  // today
  Stored<bool> showedLeaderBoardHelp;
};
