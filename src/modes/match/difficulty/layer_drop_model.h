#pragma once
#include "core/enums/match.h"
#include "core/sub_system.h"

class FsmParamTMatch;

// In a certain range of levels, toys are laid in layers, with the targets more or less deep below the others: deeper in
// hard levels and for players who win at the first try, less deep the more tries they need.
class LayerDropModel : public GlobalSystem<LayerDropModel>, public IInitable {
 public:
  int32_t ShuffleNumber = 0;  // how deep the targets of the latest main level lie; 0: without layers
  bool IsOpen() const;
  void TryToUseNewLayerDrop(FsmParamTMatch& param);

 private:
  int32_t GetShuffleNumber() const;
  int32_t AdjustByWins(TMatchDifficulty difficulty) const;
};
