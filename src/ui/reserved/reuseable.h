#pragma once
#include <vector>
#include "engine/object/callback.h"
#include "engine/scene/node.h"

// A placeholder that takes a child when it comes into view, and gives it up when it leaves. All placeholders take their
// children from one pool, whichever templates they were made from.
class UIReuseable : public engine::Component {
 public:
  using Fill = engine::Callback<void(engine::Ref<engine::Node>)>;
  void Init(engine::Ref<engine::Node> childTemplate, engine::Rect availableRect,
            Fill initChild);  // availableRect: the view, in world space
  static engine::Ref<engine::Node> GetReusedCell(engine::Ref<engine::Node> childTemplate,
                                                 engine::Ref<engine::Node> parent);
  static void ClearPool() { cellPoolList_.clear(); }  // doesn't destroy the nodes
  void OnPhysics(float delta) override;

 private:
  static inline std::vector<engine::Ref<engine::Node>> cellPoolList_;
  engine::Ref<engine::Node> childGameObject_, childTemplateGameObject_;
  engine::Rect availableRect_;
  Fill initChildCallback_;
  float delayCheckDelta_ = 0.1f;  // seconds until the lists around it have settled
  bool using_ = false;
};
