#pragma once
#include <string>
#include "core/sub_system.h"
#include "net/network_system.h"
#include "ui/notices/notice.h"
#include "ui/notices/waiting_view.h"

// Blocks the screen while the connection of a real-time session is lost, and shows a notice if it doesn't come back.
class DetectNetSystem : public GlobalSystem<DetectNetSystem>, public IInitable, public IUpdatable {
 public:
  void Init() override;
  void Release() override { Close(); }
  // If cancelText is set, the notice has a button to give up, which calls `cancel`.
  void Open(ESessionType type, std::string cancelText = "", engine::Callback<void()> cancel = nullptr);
  void Close();
  void Update(float delta) override;

 private:
  void OnSessionStateEvent(const SessionStateEvent& event);
  void ShowNotice();
  bool detecting_ = false, connected_ = false;
  ESessionType detectSessionType_ = ESessionType::EST_C2Match;
  float disTime_ = 0;  // seconds without a connection, up to kStep
  std::string cancelText_;
  engine::Callback<void()> cancel_;
};

// Blocks all taps on what is below it until the session is back.
class NetWaittingView : public WaittingView {
 public:
  static constexpr Address<NetWaittingView> kAddress{"UIWaiting/UIWaiting"};
  static void Open();
  static void Close();
};
class NetNoticeView : public NoticeController {
 public:
  static constexpr Address<NetNoticeView> kAddress{"UINotice/Notice"};
  UIViewLayer ViewLayer() const override { return UIViewLayer::NetNotice; }
};
