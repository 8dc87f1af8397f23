#include "ui/notices/update_notice.h"

#include "core/services/analytics_service.h"
#include "engine/object/log.h"
#include "ui/global.h"

using namespace engine;

GAME_VIEW(UIUpdateNoticeView);

ViewParam UIUpdateNoticeView::Sample() {
  auto param = std::make_shared<UIUpdateNoticeParam>();
  param->text = "&key.UI_update_app_desc_text";
  return param;
}
void UIUpdateNoticeView::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  param_ = std::dynamic_pointer_cast<UIUpdateNoticeParam>(param);
  if (!param_) return;
  txtDesc_->SetKey(param_->text);
  FitFrame(*txtDesc_, 220);
  if (!param_->picture) return;
  imgBg_->SetSprite(MakeSprite(param_->picture));
  for (auto& drawn : imgBg_->node()->Children()) drawn->SetActive(false);  // the template's own picture
}
void UIUpdateNoticeView::onUpdateButtonClick() {
  BiUtil::SendGameEvent(BiUtil::GameEventCheckUpdateOpenStore);
  Global::OpenAppStore();
  DoViewClose();
}
Task<> UIUpdateNoticeView::OnViewClose() {
  if (param_) Guarded(Kind().name, [&] { param_->closed(); });
  co_await UIPopup::OnViewClose();
}
