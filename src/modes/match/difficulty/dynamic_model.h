#pragma once
#include "config/rows/t_match.h"
#include "core/enums/match.h"
#include "core/sub_system.h"

// Fits each try at a main level to how the player fares: who is stuck gets an easier pile, who wins all the time a
// fuller one. What it decided last can be read; what must last is in the save.
class DynamicModel : public GlobalSystem<DynamicModel>, public IInitable {
 public:
  bool NeedAddLayer = false;  // low targets lie higher
  TMatchDifficulty CurDifficulty = TMatchDifficulty::Normal;
  int32_t DynamicType = 0;              // 0 nothing, 1 harder, 2 the easier layout, 3 a hardest level left as it is
  int32_t DynamicCount = 0;             // toys added, or taken away
  bool IsReduceMoreDifficulty = false;  // more than by the layout alone

  TMatch::Layout GetCurrentDynamicLayout();  // a copy, for the try that begins now
  void HalfDifficultyFactor();               // a try begins
  void Win();                                // before the next level opens

 private:
  int32_t Coefficient();
  TMatch::Layout ChooseLayout();
  bool MakeHarder(TMatch::Layout& layout, int32_t coefficient);
  int32_t lastFactor_ = 0;
};
