#pragma once
#include "storage/record.h"

struct StorageTeam : StorageBase {
  Stored<int64_t> teamId;  // 0: no team
  Stored<std::string> playerName;
  StorageList<int64_t> blockIds;   // players muted in the chat
  Stored<bool> showSystemMessage;  // unused
  Stored<bool> hasSetPlayerName;   // he has chosen a name of his own, and may choose others
  Stored<bool> hasShowGuide;
  Stored<int64_t> passGiftClaimTime;
  Stored<int32_t> passGiftClaimCount;  // on the day of passGiftClaimTime
  Stored<int32_t> lifeGiftClaimCount;  // today
  Stored<bool> showedLeaderBoardHelp;
};
