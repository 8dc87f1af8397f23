#pragma once
#include <string_view>
#include "engine/motion/animator.h"

// Calls a callback by name when a clip calls OnAnimationEvent with that name. Each name has one callback in the whole
// game. Only animators on a node with this component are listened to.
class AnimationEventReceiver : public engine::Component {
 public:
  static void AddCallback(std::string_view name, engine::Callback<void()> callback);  // replaces an earlier one
  static void RemoveCallback(std::string_view name);
  void OnCreated() override;

 private:
  void OnCalled(std::string_view call, std::string_view text);
};
