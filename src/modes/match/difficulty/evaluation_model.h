#pragma once
#include "config/rows/t_match.h"
#include "core/enums/match.h"
#include "core/sub_system.h"

// Finds out what a player is good at. Some hard levels are changed so that they need quick hands or sharp eyes, and how
// the player does there decides how later ones are changed.
class EvaluationSystemModel : public GlobalSystem<EvaluationSystemModel>, public IInitable {
 public:
  using Test = TMatch::EvaluationSystem::LevelEvaluationType;
  using Skill = TMatch::EvaluationSystem::UserEvaluation;

  int32_t AddCnt = 0;                      // number of kinds of toys that the last layout has added
  TMatch::Layout GetCurrentLevelLayout();  // a copy, for the try that begins now
  void Win(int32_t stars);                 // called before the next level opens
  Skill GetUserEvaluation() const;

 private:
  void ChooseTest(TMatchDifficulty difficulty);
  void RecordTest(Test test);
  void Evaluate();
};
