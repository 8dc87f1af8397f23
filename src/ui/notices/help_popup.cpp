#include "ui/notices/help_popup.h"

#include "engine/object/log.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(HelpPopup);

void HelpPopup::Show(std::string_view address, Callback<void()> then, LobbyTurn turn) {
  auto param = std::make_shared<HelpParam>();
  param->then = std::move(then);
  param->turn = std::move(turn);
  UIViewSystem::Instance()->Open<HelpPopup>(param, address);
}
void HelpPopup::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  param_ = std::dynamic_pointer_cast<HelpParam>(param);
  if (!param_) param_ = std::make_shared<HelpParam>();
  SceneObject()->GetOrAdd<TouchArea>()->Clicked.Add({this, &HelpPopup::OnTap});
  tap_->SetActive(false);
}
void HelpPopup::OnViewUpdate(float deltaTime) {
  UIPopup::OnViewUpdate(deltaTime);
  open_ += deltaTime;
  tap_->SetActive(open_ >= param_->seconds);
}
void HelpPopup::OnTap(const Touch&) {
  if (open_ >= param_->seconds) DoViewClose();
}
Task<> HelpPopup::OnViewClose() {
  co_await UIPopup::OnViewClose();
  Guarded(Kind().name, [&] { std::exchange(param_->then, nullptr)(); });
}
