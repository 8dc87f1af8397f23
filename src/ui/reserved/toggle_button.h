#pragma once
#include <string>
#include "core/reserved/game_object_wrapper.h"

// A switch with two states on a node of a screen. Its knob moves between two places, and each state shows its own
// child.
class UIToggleButton : public engine::Object, public UIGameObjectWrapper {
 public:
  struct InitInfo {  // paths below the node; either of the states' children may be missing
    std::string btnName, goStateOnName, goStateOffName, goAnimName, goPosOff, goPosOn;
    engine::Callback<void(bool)> onToggle;
    bool isOn = false;
    float animDuration = 0.2f;
  };
  UIToggleButton(engine::Ref<engine::Node> gameObject, InitInfo info);
  void Toggle(bool isOn);  // calls onToggle if the state changes
  bool On() const { return on_; }

 private:
  void OnClick() { Toggle(!on_); }
  void Show(float seconds);
  InitInfo info_;
  bool on_;
};
