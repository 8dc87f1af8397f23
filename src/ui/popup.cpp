#include "ui/popup.h"

#include <algorithm>

#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/told.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "ui/sound_player.h"
#include "ui/ui_root.h"
#include "ui/view_helpers.h"

using namespace engine;

GAME_COMPONENT(UIPopupBGClickHandler);

namespace {
constexpr float kDoubleTap = 0.5f, kSeveralTaps = 0.8f;  // seconds
constexpr float kNear = 60;                              // ScreenUnits between taps on the same button

// Where and when the latest popup was opened by a tap.
Vec2 opener;
double openedAt = -kSeveralTaps;
}  // namespace

void UIPopupBGClickHandler::OnClick(const Touch& touch) {
  // Several quick taps are all meant for the button that opened the popup.
  const bool repeats = Time().realNow - openedAt < kSeveralTaps && (touch.at - opener).Length() < kNear * ScreenUnit();
  if (touch.over == Ref<Node>(node()) && !repeats) handle();
}

Ref<engine::Animator> UIPopup::Animator() const { return SceneObject()->Get<engine::Animator>(); }

void UIPopup::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(std::move(param));
  if (!Touches::Down().empty()) opener = Touches::Down().back().at, openedAt = Time().realNow;
  // The second half of a double tap is still meant for what was there before.
  CallLater(kDoubleTap, {this, &UIPopup::RegistEmptyClose}, true);
  if (auto close = SceneObject()->Find<Button>("Root/CloseButton"); close && !close->Clicked.Count())
    close->Clicked.Add({this, &UIPopup::OnClose});
  if (*OpenAudio()) PlayUISound(OpenAudio());
  if (auto animator = Animator(); animator && *OpenAnimStateName()) {
    animator->Play(OpenAnimStateName());
    tweenDelay_ = CallLater(animator->ClipLength(OpenAnimStateName()), {this, &UIPopup::OnOpened}, true);
  }
  EventDispatcher::Instance().DispatchEvent(EventName::POPUP_OPEN);
}
void UIPopup::OnOpened() { OpenAnimComplete()(); }

Task<> UIPopup::OnViewClose() {
  UnRegistEmptyClose();
  tweenDelay_.Kill();
  EventDispatcher::Instance().DispatchEvent(EventName::POPUP_CLOSE);
  if (*CloseAudio()) PlayUISound(CloseAudio());
  if (auto animator = Animator(); animator && *CloseAnimStateName())
    co_await CommonUtils::PlayAnimationAsync(animator, CloseAnimStateName());
  co_await UIView::OnViewClose();
}

void UIPopup::RegistEmptyClose() {
  auto handler = SceneObject()->Get<UIPopupBGClickHandler>();
  if (auto action = EmptyCloseAction())
    SceneObject()->GetOrAdd<UIPopupBGClickHandler>()->handle = action;
  else if (handler && *handler->outside)  // same as the close button: nothing while that is hidden
    handler->handle = {this, [this] {
                         auto close = SceneObject()->Find<Button>("Root/CloseButton");
                         if (!close) return OnClose();
                         if (close->node()->Active()) close->Click();
                       }};
}
void UIPopup::UnRegistEmptyClose() {
  if (auto handler = SceneObject()->Get<UIPopupBGClickHandler>()) handler->handle = nullptr;
}

void UIPopup::FitFrame(Label& text, float leastRoom) {
  constexpr float kFree = 420;  // free space above and below, for what sticks out of the frame
  UIRect& frame = RectOf(SceneObject()->Find("Root"));
  const float rest = frame.Size().y - RectOf(text.node()).Size().y;
  const float wish = text.Block().Size().y, most = UIRoot::Instance().RootHeight() - kFree - rest;
  frame.SetSizeDelta({frame.SizeDelta().x, rest + std::clamp(wish, leastRoom, std::max(most, leastRoom))});
  if (wish <= most) return;
  // The text is too long for the screen, so it has to scroll.
  Node* own = text.node();
  UIRect& place = RectOf(own);
  auto view = Node::Make("Scroll", own->Parent());
  RectOf(view).Set(place.AnchorMin(), place.AnchorMax(), place.Pivot(), place.AnchoredPosition(), place.SizeDelta());
  view->SetIndex(own->Index());
  view->Add<RectMask>();
  auto content = Node::Make("Content", view);
  RectOf(content).Set({0, 1}, {1, 1}, {0.5f, 1}, {}, {0, wish});
  view->Add<ScrollView>();
  own->SetParent(content);
  place.Set({0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {});
}
