#pragma once
#include "config/rows/t_match.h"
#include "core/enums/match.h"
#include "core/sub_system.h"

// Adapts each try at a main level to how well the player does: those who are stuck get an easier pile, those who always
// win a fuller one. The members tell what it decided last; whatever must last is in the save.
class DynamicModel : public GlobalSystem<DynamicModel>, public IInitable {
 public:
  bool NeedAddLayer = false;  // targets of the lowest layer lie higher
  TMatchDifficulty CurDifficulty = TMatchDifficulty::Normal;
  int32_t DynamicType = 0;              // 0: nothing, 1: harder, 2: the easier layout, 3: a Demon level left as it is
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
