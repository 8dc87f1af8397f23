#pragma once
#include "config/rows/t_match.h"
#include "core/enums/match.h"
#include "core/sub_system.h"

// Finds out what a player is good at: some hard levels are changed so that they ask for quick hands or for sharp eyes,
// and how he does there decides on what later ones are like.
class EvaluationSystemModel : public GlobalSystem<EvaluationSystemModel>, public IInitable {
 public:
  using Test = TMatch::EvaluationSystem::LevelEvaluationType;
  using Skill = TMatch::EvaluationSystem::UserEvaluation;

  int32_t AddCnt = 0;                      // kinds of toys added by the last layout
  TMatch::Layout GetCurrentLevelLayout();  // a copy, for the try that begins now
  void Win(int32_t stars);                 // before the next level opens
  Skill GetUserEvaluation() const;

 private:
  void ChooseTest(TMatchDifficulty difficulty);
  void RecordTest(Test test);
  void Evaluate();
};
