#pragma once
#include <memory>
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/popup.h"

struct UIUpdateNoticeParam : UIViewParam {
  std::string text;
  std::shared_ptr<engine::Texture> picture;  // null: the template's own
  engine::Callback<void()> closed;           // called before it closes, however that happens
  void OnNotOpened(const ViewKind&, const ViewParam&) override { closed(); }
};
// Shows an announcement of the server that there is a new version in the store.
class UIUpdateNoticeView : public UIPopup {
 public:
  static constexpr Address<UIUpdateNoticeView> kAddress{"UINotice/UIUpdateNotice"};
  static ViewParam Sample();
  UIViewLayer ViewLayer() const override { return UIViewLayer::Notice; }
  void OnViewOpen(ViewParam param) override;
  engine::Task<> OnViewClose() override;

 private:
  void onUpdateButtonClick();
  void onCloseButtonClick() { DoViewClose(); }
  std::shared_ptr<UIUpdateNoticeParam> param_;
  Bound<engine::Label> txtDesc_{this, "DecText"};
  Bound<engine::Image> imgBg_{this, "Root/InsideGroup/BG"};
  Bound<engine::Button> btnOk_{this, "OKButton", &UIUpdateNoticeView::onUpdateButtonClick};
  Bound<engine::Button> btnClose_{this, "CloseButton", &UIUpdateNoticeView::onCloseButtonClick};
};
