#include "launch/detect_net_system.h"

#include <limits>

#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "ui/view_system.h"

GAME_SYSTEM(DetectNetSystem);
GAME_VIEW(NetWaittingView);
GAME_VIEW(NetNoticeView);

constexpr float kStep = 5;  // seconds without a session before the wait, and then the notice, is shown

void NetWaittingView::Open() { Request(kViewKind<NetWaittingView>, std::numeric_limits<float>::max(), nullptr, 0); }
void NetWaittingView::Close() { UIViewSystem::Instance()->Close<NetWaittingView>(); }

void DetectNetSystem::Init() { EventDispatcher::Instance().Listen(this, &DetectNetSystem::OnSessionStateEvent); }
void DetectNetSystem::Open(ESessionType type, std::string cancelText, engine::Callback<void()> cancel) {
  if (detecting_) return engine::LogFault(engine::Format("Detecting : {0}", int32_t(detectSessionType_)));
  detecting_ = true;
  connected_ = false;
  disTime_ = 0;
  detectSessionType_ = type;
  cancelText_ = std::move(cancelText);
  cancel_ = std::move(cancel);
}
void DetectNetSystem::Close() {
  detecting_ = false;
  if (!UIViewSystem::Instance()) return;
  UIViewSystem::Instance()->Close<NetNoticeView>();
  NetWaittingView::Close();
}
void DetectNetSystem::Update(float delta) {
  auto views = UIViewSystem::Instance();
  if (!detecting_ || connected_ || views->Get<NetNoticeView>()) return;
  if ((disTime_ += delta) <= kStep) return;
  disTime_ = 0;
  views->Get<NetWaittingView>() ? ShowNotice() : NetWaittingView::Open();
}
void DetectNetSystem::ShowNotice() {
  auto notice = std::make_shared<NoticeUIData>();
  notice->DescString = "&key.UI_download_resources_error";
  notice->HasCloseButton = false;
  notice->OKButtonText = "&key.UI_download_fail_button";
  notice->HasCancelButton = !cancelText_.empty();
  notice->CancelButtonText = cancelText_;
  notice->CancelCallback = cancel_;
  notice->IsLockSystemBack = notice->HasCancelButton;  // otherwise the back key would give up the session
  UIViewSystem::Instance()->Open<NetNoticeView>(notice);
}
void DetectNetSystem::OnSessionStateEvent(const SessionStateEvent& event) {
  if (!detecting_ || event.SessionType != detectSessionType_) return;
  if (event.SessionState == ESessionState::ESS_Connected && !connected_) {
    Close();
    detecting_ = connected_ = true;
    disTime_ = 0;
  } else if (event.SessionState == ESessionState::ESS_DisConnected && connected_) {
    connected_ = false;
    disTime_ = 0;
    NetWaittingView::Open();
  }
}
