#pragma once
#include "engine/scene/component.h"

// The device's back key does what a finger on the last window's way out would; a level pauses. Where there is none, at
// home or while the game loads, it asks whether to leave the game.
class BackKeyHandler : public engine::Component {
 public:
  void OnCreated() override;

 private:
  void OnBack();
};
