#pragma once
#include "storage/record.h"

// Boosters chosen for the next level.
struct StorageLevelBoost : StorageBase {
  Stored<bool, Save::NextFrame> useLighting;
  Stored<bool, Save::NextFrame> useClock;
  Stored<bool> usedFreeLighting;
  Stored<bool> usedFreeClock;
  Stored<bool> checkedNew;                        // the free uses have been checked, which is done once
  StorageList<int32_t> showedUnlockPropItemType;  // item types that have been introduced
};

// How skilled the player is.
struct StorageEvaluation : StorageBase {
  StorageList<int32_t> handSpeedRecord;                           // one entry per test: 1 passed, 0 failed
  StorageList<int32_t> eagleEyeRecord;                            // one entry per test: 1 passed, 0 failed
  StorageList<int32_t> evaluationRecord;                          // skills that were found; at most two
  Stored<int32_t> curLevelEvaluationType;                         // 0: none
  Stored<bool> modifyLayout;                                      // true: the test counts; usually changes the layout
  StorageDictionary<int32_t, int32_t> levelEvaluationTypeRecord;  // type -> levels since the last evaluation
};

struct StorageTMatch : StorageBase {
  Stored<int32_t, Save::NextFrame> mainLevel;         // read it through the model, which returns at least 1
  Stored<int32_t, Save::NextFrame> mainLevelFailCnt;  // tries at the current level, including one being played
  Stored<int32_t> currentCoefficient;                 // coefficient of the dynamic difficulty
  Stored<int32_t> lastCoefficient;                    // coefficient of the last demon level that was won
  Stored<int32_t> yestodayPassTimes;                  // levels won
  Stored<int32_t> yestodayEnterTimes;                 // levels entered
  Stored<int32_t> todayPassTimes;                     // levels won
  Stored<int32_t> todayEnterTimes;                    // levels entered
  Stored<int32_t> difficultyFactor;   // halved for each try; a win sets it to one less than before the try
  Stored<int32_t> cutTime;            // seconds taken off the time limit; 0 not known yet, -1 none
  Stored<int64_t> lastEnterTime;      // device time
  Stored<int64_t> enterTime;          // device time of the first try of this level
  Stored<uint64_t> closePrepareTime;  // when an offer of the next level was last declined
  StorageLevelBoost levelBoost;
  StorageEvaluation evaluation;
  StorageList<bool> noramlFirstPass;  // last ten levels; true: won at the first try
  StorageList<bool> hardFirstPass;    // last ten levels; true: won at the first try
  StorageList<bool> demonFirstPass;   // last ten levels; true: won at the first try
};
