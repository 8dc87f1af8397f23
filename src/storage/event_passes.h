#pragma once
#include "storage/record.h"

// Season passes.

// A season pass.
struct StorageActivityGoldenPass : StorageBase {
  Stored<int32_t> collectPoint;
  Stored<bool> isBuy;
  Stored<bool> isShare;                      // announced to the team
  StorageList<int32_t> freeRecord;           // levels claimed
  StorageList<int32_t> payRecord;            // levels claimed
  Stored<int32_t> cyclicPointRecord;         // points up to which repeating rewards were claimed
  Stored<int32_t> lastShowPoint;             // last shown by the main view
  Stored<std::string> lastPopupTime;         // ms as text
  Stored<std::string> lastReviveShowTime;    // ms as text; when its offer in a lost level was last tapped
  Stored<bool> canAddPoint;                  // the running level counts
  Stored<int32_t> gameDifficult;             // of the running level, from 1; 0 earns nothing
  Stored<std::string> firstGetActitityTime;  // ms as text; when the player first took part
  Stored<bool> isBuySvip;                    // the higher tier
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
