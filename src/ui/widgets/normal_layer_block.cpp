#include "ui/widgets/normal_layer_block.h"

#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(NormalLayerBlock);

Guard NormalLayerBlock::Hold() {
  static Holds holds([](bool held) {
    auto views = UIViewSystem::Instance();
    if (!views) return;
    if (held)
      views->Open<NormalLayerBlock>();
    else
      views->Close<NormalLayerBlock>();
  });
  return holds.Take();
}
