#pragma once
#include "config/rows/t_match.h"
#include "core/enums/match.h"
#include "core/sub_system.h"

// Adapts each try at a main level to how well the player does: those who are stuck get an easier pile, those who always
// win a fuller one. The members hold its latest decision.
class DynamicModel : public GlobalSystem<DynamicModel>, public IInitable {
 public:
  bool NeedAddLayer = false;  // targets of the lowest layer lie higher
  TMatchDifficulty CurDifficulty = TMatchDifficulty::Normal;
  // 0: unchanged, 1: harder, 2: the easier layout, 3: an unchanged Demon level of a player who hasn't paid for a while
  int32_t DynamicType = 0;
  int32_t DynamicCount = 0;             // toys added; below 0: taken away
  bool IsReduceMoreDifficulty = false;  // even easier than the easier layout

  TMatch::Layout GetCurrentDynamicLayout();  // a copy, for the try that begins now
  void HalfDifficultyFactor();               // called when a try begins
  void Win();                                // called before the next level opens

 private:
  int32_t Coefficient();
  TMatch::Layout ChooseLayout();
  bool MakeHarder(TMatch::Layout& layout, int32_t coefficient);
  int32_t lastFactor_ = 0;
};
