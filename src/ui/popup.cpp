#include "ui/popup.h"

#include "assets/helpers/view_helpers.h"
#include "core/event_dispatcher.h"
#include "engine/object/log.h"
#include "ui/sound_player.h"

using namespace engine;

GAME_COMPONENT(UIPopupBGClickHandler);

void UIPopupBGClickHandler::OnClick(const Touch& touch) {
  if (touch.over == Ref<Node>(node())) handle();
}

Ref<engine::Animator> UIPopup::Animator() const { return SceneObject()->Get<engine::Animator>(); }

void UIPopup::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(std::move(param));
  RegistEmptyClose();
  if (*OpenAudio()) PlayUISound(OpenAudio());
  if (auto animator = Animator(); animator && *OpenAnimStateName()) {
    animator->Play(OpenAnimStateName());
    animator->Advance(0);  // never a frame of the whole window before it appears
    tweenDelay_ = CallLater(animator->ClipLength(OpenAnimStateName()), {this, &UIPopup::OnOpened}, true);
  }
  EventDispatcher::Instance().DispatchEvent("POPUP_OPEN");
}
void UIPopup::OnOpened() { OpenAnimComplete()(); }

Task<> UIPopup::OnViewClose() {
  UnRegistEmptyClose();
  tweenDelay_.Kill();
  EventDispatcher::Instance().DispatchEvent("POPUP_CLOSE");
  if (*CloseAudio()) PlayUISound(CloseAudio());
  if (auto animator = Animator(); animator && *CloseAnimStateName())
    co_await CommonUtils::PlayAnimationAsync(animator, CloseAnimStateName());
  co_await UIView::OnViewClose();
}

void UIPopup::RegistEmptyClose() {
  if (auto action = EmptyCloseAction()) SceneObject()->GetOrAdd<UIPopupBGClickHandler>()->handle = action;
}
void UIPopup::UnRegistEmptyClose() {
  if (auto handler = SceneObject()->Get<UIPopupBGClickHandler>()) handler->handle = nullptr;
}
