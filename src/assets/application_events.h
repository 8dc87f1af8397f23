#pragma once
#include "engine/scene/component.h"

// What the game does when it leaves the front, comes back, quits or runs out of memory. The root object carries it for
// the whole run.
class ApplicationEventHandler : public engine::Component {
 public:
  void OnCreated() override;
  void OnPause(bool paused) override;
  void OnFocus(bool focused) override;

 private:
  void OnQuit();
  void OnLowMemory();
};
