#include "ui/notices/small_notices.h"

using namespace engine;

GAME_VIEW(NetworkErrorView);
GAME_VIEW(UiMsgBoxController);
GAME_VIEW(UiInDevelopingController);

void NetworkErrorView::OnRetry() {
  DoViewClose();
  if (Retry) Retry();
}

ViewParam UiMsgBoxController::Sample() {
  auto info = std::make_shared<PopupInfo>();
  info->title = COMMON_TITLE_MSG;
  info->content = UI_NEEDUPDATE_Msg;
  info->showCancel = true;
  return info;
}
void UiMsgBoxController::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  if (auto info = std::dynamic_pointer_cast<PopupInfo>(param)) info_ = info;
  title_->SetKey(info_->title.empty() ? COMMON_TITLE_MSG : info_->title);
  txtContent_->SetKey(info_->content);
  if (!info_->txtOk.empty()) txtOk_->SetKey(info_->txtOk);
  if (!info_->txtCancel.empty()) txtCancel_->SetKey(info_->txtCancel);
  cancel_->node()->SetActive(info_->showCancel);
  close_->node()->SetActive(info_->showClose);
}
