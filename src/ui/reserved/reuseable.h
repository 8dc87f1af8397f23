#pragma once
#include <vector>
#include "engine/object/callback.h"
#include "engine/scene/node.h"

// A place that has its child only while it lies in view. All such places take their children from one pool, whatever
// they were made of.
class UIReuseable : public engine::Component {
 public:
  using Fill = engine::Callback<void(engine::Ref<engine::Node>)>;
  void Init(engine::Ref<engine::Node> childTemplate, engine::Rect availableRect,
            Fill initChild);  // a part of the world
  static engine::Ref<engine::Node> GetReusedCell(engine::Ref<engine::Node> childTemplate,
                                                 engine::Ref<engine::Node> parent);
  static void ClearPool() { cellPoolList_.clear(); }  // its nodes stay where they are
  void OnPhysics(float delta) override;

 private:
  static inline std::vector<engine::Ref<engine::Node>> cellPoolList_;
  engine::Ref<engine::Node> childGameObject_, childTemplateGameObject_;
  engine::Rect availableRect_;
  Fill initChildCallback_;
  float delayCheckDelta_ = 0.1f;  // seconds until the lists around it have settled
  bool using_ = false;
};
