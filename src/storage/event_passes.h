#pragma once
#include "storage/record.h"

// Season passes.

struct StorageActivityGoldenPass : StorageBase {
  Stored<int32_t> collectPoint;
  Stored<bool> isBuy;
  Stored<bool> isShare;                      // true: the team has been told
  StorageList<int32_t> freeRecord;           // levels claimed
  StorageList<int32_t> payRecord;            // levels claimed
  Stored<int32_t> cyclicPointRecord;         // points up to which repeating rewards were claimed
  Stored<int32_t> lastShowPoint;             // points that the main view showed last
  Stored<std::string> lastPopupTime;         // ms as text
  Stored<std::string> lastReviveShowTime;    // ms as text; last tap on its offer in a lost level
  Stored<bool> canAddPoint;                  // true: the level being played earns points
  Stored<int32_t> gameDifficult;             // difficulty of the level being played, from 1; 0 earns nothing
  Stored<std::string> firstGetActitityTime;  // ms as text; when the player first took part
  Stored<bool> isBuySvip;                    // true: bought in the higher tier
};
StorageDictionary<std::string, StorageActivityGoldenPass>& GoldenPassRecords();

// Unused.
struct StorageActivityGoldenPass2 : StorageBase {
  Stored<int32_t> collectPoint;
  Stored<bool> isBuy;
  Stored<bool> isShare;
  StorageList<int32_t> freeRecord;
  StorageList<int32_t> payRecord;
  Stored<int32_t> cyclicPointRecord;
  Stored<int32_t> lastShowPoint;
  Stored<std::string> lastPopupTime;
  Stored<std::string> lastReviveShowTime;
  Stored<bool> canAddPoint;
  Stored<int32_t> gameDifficult;
  Stored<std::string> firstGetActitityTime;
};

struct StorageActivityGoldenPass3 : StorageActivityGoldenPass2 {};

struct StorageActivityGoldenPass4 : StorageActivityGoldenPass2 {};
