#pragma once
#include <string>
#include "ui/view.h"

// Short messages that rise and vanish, several at a time:   FlyNoticeView::Open(text);
class FlyNoticeView : public UIView {
 public:
  static constexpr Address<FlyNoticeView> kAddress{"UINotice/FlyNotice"};
  struct Word : UIViewParam {
    std::string msg;
  };
  static ViewParam Sample();
  static void Open(std::string msg);
  UIViewLayer ViewLayer() const override { return UIViewLayer::Notice; }
  void OnViewOpen(ViewParam param) override;
  engine::Task<> AddNotice(std::string msg);

 private:
  void MakeRoom(engine::Ref<engine::Node> added);
  Bound<engine::Node> root_{this, "Root"};
  Bound<engine::Node> item_{this, "Item"};  // copied for each message, which lives as long as its first clip
};
