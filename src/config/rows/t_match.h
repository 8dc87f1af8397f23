#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Levels of the triple match, how they are generated, and how their difficulty adapts to the player.

namespace TMatch {
// Configs/TMatchConfig/global: one row.
struct Global {
  int32_t NameLength = 0;                       // unused
  std::vector<int32_t> MatchLevelWinStartRate;  // percent of time left, ascending
  std::vector<int32_t> MatchLevelWinStartCnt;   // stars for each rate
  int32_t MatchLevelWarningTime = 0;            // seconds left
  int32_t MatchLevelBoosterLightningUnlock = 0;
  int32_t MatchLevelBoosterClockUnlock = 0;
  int32_t MatchLevelGoldenHatterUnlock = 0;
  int32_t MatchLevelBoosterUnlock1 = 0;       // magnet
  int32_t MatchLevelBoosterUnlock2 = 0;       // broom
  int32_t MatchLevelBoosterUnlock3 = 0;       // windmill
  int32_t MatchLevelBoosterUnlock4 = 0;       // frozen
  int32_t MatchLeveReduceGradeThreshold = 0;  // unused
  int32_t BoosterBuyLimit = 0;                // boosters in one purchase
  int32_t AutoShowPrepareViewLevel = 0;       // main level
  int32_t AutoShowPrepareViewLevelCD = 0;     // seconds
  int32_t LevelBoostTipsUnlock = 0;
  std::vector<int32_t> MagnetTipArgs;    // suggest a magnet: most targets left, most seconds left
  std::vector<int32_t> BroomTipArgs;     // suggest a broom: items in the bar
  std::vector<int32_t> WindmillTipArgs;  // suggest a windmill: most seconds left, seconds without a move
  std::vector<int32_t> FrozenTipArgs;    // suggest freezing: most seconds left
  bool NewLayerDropOpen = false;         // true: levels can begin in layers, with the targets on top
};

// Configs/TMatchConfig/level: one row for each main level and player group.
struct Level {
  int32_t Id = 0;
  int32_t LevelId = 0;         // main level
  int32_t LevelUserGroup = 0;  // player group
  int32_t LayoutId = 0;
  int32_t ReduceGradeThreshold = 0;  // difficulty coefficient from which the easier layout is used
  int32_t EasierLayoutId = 0;
  // For players whose first mini-game has FirstSelectGroup 2 or 3. A 0 stands for the column without a number.
  int32_t LayoutId2 = 0;
  int32_t ReduceGradeThreshold2 = 0;
  int32_t EasierLayoutId2 = 0;
  int32_t LayoutId3 = 0;
  int32_t ReduceGradeThreshold3 = 0;
  int32_t EasierLayoutId3 = 0;
};

// Configs/TMatchConfig/item: what can lie in a level.
struct Item {
  int32_t Id = 0;
  bool Forbid = false;       // true: never in generated levels
  int32_t Layer = 0;         // height at the start, from 1, the lowest
  std::string PrefabName;    // name of the model and the icon
  std::string LayRot;        // angles at rest: "x,y,z"
  int32_t BoosterId = 0;     // Game.Item that it carries
  std::string ScalingRatio;  // "x,y,z"
  std::string EffectName;
  int32_t ThemeId = 0;  // generated levels combine items of one theme
  int32_t IsRed = 0;    // 1: yes; only the first colour that is set counts
  int32_t IsPurple = 0;
  int32_t IsWhite = 0;
  int32_t IsOrange = 0;
  int32_t IsYellow = 0;
  int32_t IsGreen = 0;
  int32_t IsBrown = 0;
  int32_t IsBlue = 0;
  int32_t IsBlack = 0;
  int32_t IsPink = 0;
};

// Configs/TMatchConfig/layout, Configs/TMatchActivityConfig/layoutactivity, Configs/PVPConfig/layoutpvp: the items of a
// level. All counts are multiples of three.
struct Layout {
  int32_t Id = 0;
  int32_t LevelType = 0;                  // 2: with random items
  int32_t LevelTimes = 0;                 // seconds
  int32_t DesignDifficulty = 0;           // unused
  int32_t DifficultyMark = 0;             // TMatchDifficulty
  int32_t SpecialType = 0;                // 1: may also replace a generated level
  std::vector<int32_t> SpecialUserGroup;  // player groups for which it may do so
  int32_t SpecialEasierLayoutId = 0;
  std::vector<int32_t> TargetItemId;
  std::vector<int32_t> TargetItemCnt;
  std::vector<int32_t> NormalItemId;
  std::vector<int32_t> NormalItemCnt;
  std::vector<int32_t> RandomItemId;
  std::vector<int32_t> RandomItemCnt;
  std::vector<int32_t> RandomItemCntRange;  // added to the count in half of all plays
  std::vector<int32_t> RandomItemMustHold;  // 1: always included
  int32_t RandomItemIdCntMin = 0;           // number of random items in a play
  int32_t RandomItemIdCntMax = 0;
};

// Configs/TMatchConfig/layoutdesign: how levels are generated, by range of main levels.
struct LayoutDesign {
  int32_t LevelMin = 0;
  int32_t LevelMax = 0;
  int32_t SpecialRatio = 0;              // chance of a special layout, in percent; none follows a demon level
  std::vector<int32_t> DifficultyValue;  // normal levels before each hard one: least, most
  int32_t TargetCntMin = 0;              // number of each target
  int32_t TargetCntMax = 0;
  std::vector<int32_t> TargetTypeNormal;  // targets besides the first two: least, most
  std::vector<int32_t> TargetTypeHard;
  std::vector<int32_t> TargetTypeDemon;
  std::vector<int32_t> UntargetTypeNormal;  // kinds of other items: least, most
  std::vector<int32_t> UntargetTypeHard;
  std::vector<int32_t> UntargetTypeDemon;
  std::vector<int32_t> UntargetCntNormal;  // number of other items: least, most
  std::vector<int32_t> UntargetCntHard;
  std::vector<int32_t> UntargetCntDemon;
  float UntargetNormalLower = 0;  // share of the other items that the easier layout has
  float UntargetHardLower = 0;
  float UntargetDemonLower = 0;
  float TimeNormal = 0;  // seconds per item
  float TimeHard = 0;    // seconds per item
  float TimeDemon = 0;   // seconds per item
  int32_t ReduceGradeThreshold = 0;
};

// Configs/TMatchConfig/layoutgroupdesign: how levels are generated, by player group.
struct LayoutGroupDesign {
  int32_t LevelUserGroup = 0;
  float UntargetCntValue = 0;   // factor for the number of other items
  float GarbleNormalValue = 0;  // share of the other kinds that have a target's colour
  float GarbleHardValue = 0;
  float GarbleDemonValue = 0;
};

// Configs/TMatchConfig/targetdesign
struct TargetDesign {
  int32_t Difficulty = 0;                 // 1 to 3
  std::vector<int32_t> FirstTargetLayer;  // possible layers of the first target
};

// Configs/TMatchConfig/revive: sorted by Times within each type.
struct Revive {
  int32_t Id = 0;
  int32_t Type = 0;        // 1 time out, 2 bar full
  int32_t Times = 0;       // number of times that the level has been continued already
  int32_t ReviveCost = 0;  // coins
  std::vector<int32_t> RewardID;
  std::vector<int32_t> RewardCnt;
  std::vector<int32_t> AdRewardID;  // rewards for continuing with an ad
  std::vector<int32_t> AdRewardCnt;
};
}  // namespace TMatch

namespace Dynamic {
// Configs/TMatchDynamic/pausecoefficient
struct PauseCoefficient {
  std::vector<int32_t> Day;  // days since the first try of the level: one number, or from and to
  int32_t Coefficient = 0;   // added to the difficulty coefficient on demon levels
};

// Configs/TMatchDynamic/reservecoefficient
struct ReserveCoefficient {
  std::vector<int32_t> Last;  // coefficient of the last demon level: one number, or from and to
  int32_t Reserve = 0;        // added to the coefficient of the next one
  int32_t ReserveType = 0;    // 1: the last coefficient is added, too
};

// Configs/TMatchDynamic/targetpool
struct TargetPool {
  int32_t MatchId = 0;  // item that may be added to a layout
};
}  // namespace Dynamic

namespace EvaluationSystem {
// Configs/TMatchEvaluation/global: one row.
struct Global {
  int32_t AllWeakThreshold = 0;     // the player is weak if the sum of the scores is below this
  int32_t AllRounderThreshold = 0;  // the player is an all-rounder if the scores differ by less
};

// Configs/TMatchEvaluation/leveltype
struct LevelType {
  int32_t Id = 0;
  int32_t EvaluationTypeMark = 0;
  int32_t FailTimes = 0;            // defeats after which the row no longer applies
  int32_t ModelChange = 0;          // kinds of other items that are replaced by more of the rest
  int32_t ModelAdd = 0;             // kinds of other items that are added
  int32_t TimeChange = 0;           // added to the level's seconds
  std::vector<int32_t> LevelRange;  // main levels: from, to
};

// Configs/TMatchEvaluation/initiallevel: one row.
struct InitialLevel {
  std::vector<int32_t> InitialLevelRange;           // main levels: from, to
  std::vector<int32_t> InitialLevelEvaluationType;  // for each of these levels
};
}  // namespace EvaluationSystem
