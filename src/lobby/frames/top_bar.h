#pragma once
#include "engine/ui/button.h"
#include "ui/view.h"

// The lobby's top bar: the player's portrait, the counters and the settings button. The counters are defined in the
// template.
class UILobbyTopView : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;

 private:
  void OnSettings();
  Bound<engine::Node> portrait_{this, "ButtonPortrait"};
  Bound<engine::Button> settings_{this, "ButtonSet", &UILobbyTopView::OnSettings};
};

class UILobbyPortrait : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  engine::Ref<engine::Node> GetTopView() const { return head_->Find("Icon"); }

 private:
  void Refresh();
  void OnTap();
  Bound<engine::Button> button_{this, "", &UILobbyPortrait::OnTap};
  Bound<engine::Node> head_{this, "HeadItem"};
  Bound<engine::Node> mark_{this, "Tag"};
};
