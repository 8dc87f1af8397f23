#pragma once
#include "core/enums/match.h"
#include "core/sub_system.h"

class FsmParamTMatch;

// From some level on toys are laid in layers, and the targets more or less below the others: deeper in hard levels and
// for who wins at the first try, less deep with every try.
class LayerDropModel : public GlobalSystem<LayerDropModel>, public IInitable {
 public:
  int32_t ShuffleNumber = 0;  // of the latest main level; 0: without layers
  bool IsOpen() const;
  void TryToUseNewLayerDrop(FsmParamTMatch& param);

 private:
  int32_t GetShuffleNumber() const;
  int32_t AdjustByWins(TMatchDifficulty difficulty) const;
};
