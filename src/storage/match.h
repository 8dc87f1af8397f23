#pragma once
#include "storage/record.h"

// Choices for the next level.
struct StorageLevelBoost : StorageBase {
  Stored<bool, Save::NextFrame> useLighting;
  Stored<bool, Save::NextFrame> useClock;
  Stored<bool> usedFreeLighting;
  Stored<bool> usedFreeClock;
  Stored<bool> checkedNew;                        // the free uses were checked once
  StorageList<int32_t> showedUnlockPropItemType;  // item types introduced
};

// How skilled the player is.
struct StorageEvaluation : StorageBase {
  StorageList<int32_t> handSpeedRecord;                           // scores
  StorageList<int32_t> eagleEyeRecord;                            // scores
  StorageList<int32_t> evaluationRecord;                          // at most two
  Stored<int32_t> curLevelEvaluationType;                         // 0: none
  Stored<bool> modifyLayout;                                      // the level's layout is changed for it
  StorageDictionary<int32_t, int32_t> levelEvaluationTypeRecord;  // type -> levels since the last evaluation
};

struct StorageTMatch : StorageBase {
  Stored<int32_t, Save::NextFrame> mainLevel;         // read through the model, which makes it at least 1
  Stored<int32_t, Save::NextFrame> mainLevelFailCnt;  // on the current level
  Stored<int32_t> currentCoefficient;                 // dynamic difficulty
  Stored<int32_t> lastCoefficient;                    // of the last win on the hardest difficulty
  Stored<int32_t> yestodayPassTimes;                  // levels won
  Stored<int32_t> yestodayEnterTimes;                 // levels entered
  Stored<int32_t> todayPassTimes;                     // levels won
  Stored<int32_t> todayEnterTimes;                    // levels entered
  Stored<int32_t> difficultyFactor;                   // halved before each level
  Stored<int32_t> cutTime;                            // seconds off the limit; 0 not known yet, -1 none
  Stored<int64_t> lastEnterTime;                      // device time
  Stored<int64_t> enterTime;                          // device time of the first try of this level
  Stored<uint64_t> closePrepareTime;                  // when the pre-level view was last closed
  StorageLevelBoost levelBoost;
  StorageEvaluation evaluation;
  StorageList<bool> noramlFirstPass;  // last ten: fewer than 2 failures
  StorageList<bool> hardFirstPass;    // last ten: fewer than 2 failures
  StorageList<bool> demonFirstPass;   // last ten: fewer than 2 failures
};
