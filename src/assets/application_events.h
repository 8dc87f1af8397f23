#pragma once
#include "engine/scene/component.h"

// Handles the app's going to the background, returning, quitting and running out of memory. It is a component of the
// root object, so it exists as long as the game runs.
class ApplicationEventHandler : public engine::Component {
 public:
  void OnCreated() override;
  void OnPause(bool paused) override;
  void OnFocus(bool focused) override;

 private:
  void OnQuit();
  void OnLowMemory();
};
