#pragma once
#include "engine/scene/node.h"

// A shield that is full or empty: the part UITMatchMain/Shield.
class ShieldItemController : public engine::Component {
 public:
  void PlayGetShieldAnim();
  void PlayLoseShieldAnim();
  void PlayOverflowShieldAnim();  // one more than there is room for
  void SetNormalState(bool isActive);
  bool IsEmpty() const { return empty_; }
  void OnEnabled() override;

 private:
  void Show(bool full);
  engine::Ref<engine::Node> full_;
  bool empty_ = true;
};
