#pragma once
#include "engine/scene/component.h"

// Handles the device's back key. It presses the close button of the topmost window that has one, or pauses a level. If
// there is nothing to press and no popup is open, it asks whether to quit the game.
class BackKeyHandler : public engine::Component {
 public:
  void OnCreated() override;

 private:
  void OnBack();
};
