#pragma once
#include <string_view>
#include "engine/motion/animator.h"

// Events of clips that call OnAnimationEvent reach whoever asked for their text. One name, one callback in the whole
// game; it hears those of animators whose node has this component.
class AnimationEventReceiver : public engine::Component {
 public:
  static void AddCallback(std::string_view name, engine::Callback<void()> callback);  // in place of the one before
  static void RemoveCallback(std::string_view name);
  void OnCreated() override;

 private:
  void OnCalled(std::string_view call, std::string_view text);
};
