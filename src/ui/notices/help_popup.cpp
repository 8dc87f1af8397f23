#include "ui/notices/help_popup.h"

#include "engine/object/log.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(HelpPopup);

void HelpPopup::Show(std::string_view address, Callback<void()> then, LobbyTurn turn) {
  if (UIViewSystem::Instance()->Get<HelpPopup>()) return then();  // one at a time
  auto param = std::make_shared<HelpParam>();
  param->then = std::move(then);
  param->turn = std::move(turn);
  UIViewSystem::Instance()->Open<HelpPopup>(param, address);
}
void HelpPopup::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  param_ = std::dynamic_pointer_cast<HelpParam>(param);
  if (!param_) param_ = std::make_shared<HelpParam>();
  tap_->SetActive(false);
  reading_ = CallLater(param_->seconds, {this, &HelpPopup::OnReadable}, true);
}
void HelpPopup::OnReadable() { tap_->SetActive(true); }
void HelpPopup::OnTap() {
  if (tap_->ActiveSelf()) DoViewClose();
}
Task<> HelpPopup::OnViewClose() {
  reading_.Kill();
  co_await UIPopup::OnViewClose();
  Guarded(Kind().name, [&] { std::exchange(param_->then, nullptr)(); });
}
