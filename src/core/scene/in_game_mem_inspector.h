#pragma once
#include "engine/scene/node.h"

namespace Framework {

// Shows over the game what fills its memory. Nothing in the game turns it on; tools do.
class InGameMemInspector {
 public:
  static bool On() { return bool(go_); }
  static void SetOn(bool on);

 private:
  static inline engine::Ref<engine::Node> go_;
};

}  // namespace Framework

// Its text: the memory in use, and of which components there are most.
class MBCodeMemInspector : public engine::Component {
 public:
  void OnCreated() override;
  void OnFrame(float) override;
  void OnDestroyed() override;

 private:
  engine::Ref<engine::Node> text_;
  double next_ = 0;
};
