#pragma once
#include "engine/ui/button.h"

// Keeps its node at a relative position on a bar, from 0 to 1, however long the bar is:
//   <ProgressBar><Image name="Gift" add="Mark" place="0.4" …/></ProgressBar>
class Mark : public engine::Component {
 public:
  engine::Setting<float> place{0};
  void PlaceAt(float at);
  void OnCreated() override { PlaceAt(place); }
};
