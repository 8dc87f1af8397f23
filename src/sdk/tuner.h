#pragma once
#include "core/enums/sdk.h"
#include "engine/object/object.h"

// Measures on many devices how long the game takes to load, and where it is slow.
class Tuner : public engine::Object {
 public:
  virtual void Start() = 0;
  // Begins a recording of the loading state TuningLoadingState::InterLevel. Never returns 0.
  virtual uint64_t Begin(TuningState state, TuningWorld world) = 0;
  virtual void End(uint64_t recording) = 0;
};
