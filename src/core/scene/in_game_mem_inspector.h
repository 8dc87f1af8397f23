#pragma once
#include "engine/scene/node.h"

namespace Framework {

// An overlay that shows what uses the game's memory. Only the debug window turns it on.
class InGameMemInspector {
 public:
  static bool On() { return bool(go_); }
  static void SetOn(bool on);

 private:
  static inline engine::Ref<engine::Node> go_;
};

}  // namespace Framework

// The overlay's text: the memory in use and the most frequent components.
class MBCodeMemInspector : public engine::Component {
 public:
  void OnCreated() override;
  void OnFrame(float) override;
  void OnDestroyed() override;

 private:
  engine::Ref<engine::Node> text_;
  double next_ = 0;
};
