#include "ui/bubbles/bubbles.h"

#include <algorithm>
#include <utility>

#include "core/event_dispatcher.h"
#include "engine/ui/ui_rect.h"
#include "ui/ui_root.h"

using namespace engine;

namespace {

// Sets the horizontal offset of the bubble and moves its tail the other way, so that the tail stays in place.
void MoveAside(Ref<Node> bubble, float& aside, float to) {
  const Vec2 by{to - std::exchange(aside, to), 0};
  UIRect& rect = RectOf(bubble);
  rect.SetAnchoredPosition(rect.AnchoredPosition() + by);
  if (auto tail = bubble->Find("Tail")) RectOf(tail).SetAnchoredPosition(RectOf(tail).AnchoredPosition() - by);
}

}  // namespace

void BasicBubbleView::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(param);
  param_ = std::dynamic_pointer_cast<BasicBubbleViewParam>(param);
  if (param_ && param_->Toggle) EventDispatcher::Instance().Listen(this, &BasicBubbleView::OnGroup);
}
Task<> BasicBubbleView::OnViewClose() {
  corShow_.Stop();
  if (param_ && param_->Toggle) EventDispatcher::Instance().Unlisten(this, &BasicBubbleView::OnGroup);
  co_await UIView::OnViewClose();
}
void BasicBubbleView::OnGroup(const ShowToggleItemBubbleEvent& event) {
  if (event.ToggleGroup == param_->ToggleGroup) Hide();
}

void BasicBubbleView::OnViewUpdate(float delta) {
  UIView::OnViewUpdate(delta);
  constexpr float kMoved = 8;
  if (!thingAt_ || !SceneObject()->Active()) return;
  if (!thing_ || !thing_->Active() || (ThingAt() - *thingAt_).Length() > kMoved) Hide();
}

void BasicBubbleView::Hide() {
  corShow_.Stop();
  MoveAside(SceneObject(), aside_, 0);  // it may be placed elsewhere before it shows again
  SceneObject()->SetActive(false);
}
void BasicBubbleView::CheckShow(bool autoClose) {
  if (SceneObject()->Active()) return Hide();
  corShow_.Stop();
  if (param_ && param_->Toggle) {
    ShowToggleItemBubbleEvent event;
    event.ToggleGroup = param_->ToggleGroup;
    EventDispatcher::Instance().DispatchEventImmediately(event);
  }
  InitUI();
  corShow_ = Show(autoClose).Detach();
}
Vec2 BasicBubbleView::ThingAt() const { return SceneObject()->Parent()->ToLocal(thing_->WorldPosition()).xy(); }
void BasicBubbleView::ShowAbove(Ref<Node> thing, float above) {
  const bool again = SceneObject()->Active() && thing == thing_;
  Hide();
  if (again) return;
  thing_ = thing;
  thingAt_ = ThingAt();
  SceneObject()->SetWorldPosition(thing->ToWorld({0, above, 0}));
  CheckShow();
}
Task<> BasicBubbleView::Show(bool autoClose) {
  SceneObject()->SetActive(true);
  // It takes some frames until the bubble is as wide as its content.
  for (int32_t frame = 0; frame < 5; ++frame) {
    KeepOnScreen();
    co_await NextFrame();
    if (!SceneObject()) co_return;  // its window is gone
  }
  if (!autoClose) co_return;
  co_await Seconds(showTimeLength());
  MoveAside(SceneObject(), aside_, 0);
  SceneObject()->SetActive(false);
}

// Near an edge of the screen, the bubble moves inwards, but its tail keeps pointing at the same place.
void BasicBubbleView::KeepOnScreen() {
  constexpr float kMargin = 16, kCorner = 60;
  auto own = SceneObject();
  auto* above = own->Parent();
  const Rect area = RectOf(own).Area();  // around its pivot, which may be a corner
  const float at = own->Position().x - aside_, half = area.width / 2;
  const float left = above->ToWorld({at + area.x, 0, 0}).x, right = above->ToWorld({at + area.Right(), 0, 0}).x;
  const float edge = std::max(UIRoot::Instance().RootWidth() / 2 - kMargin, (right - left) / 2);
  const float scale = (right - left) / std::max(1.f, area.width);
  const float needed = std::max(0.f, -edge - left) - std::max(0.f, right - edge);
  const float most = std::max(0.f, half - kCorner);
  MoveAside(own, aside_, scale > 0 ? std::clamp(needed / scale, -most, most) : 0);
}

void DescBubbleView::OnViewOpen(ViewParam param) {
  BasicBubbleView::OnViewOpen(param);
  if (auto* desc = dynamic_cast<DescBubbleViewParam*>(param.get())) desc_ = desc->Desc;
}
void DescBubbleView::InitUI() {
  if (!desc_.empty()) SetText(std::exchange(desc_, {}));  // only once, because SetText may change the text later
}

void ItemBubbleView::OnViewOpen(ViewParam param) {
  BasicBubbleView::OnViewOpen(param);
  cells_ = {tempItem_, [this](Ref<Node> node) { return AddChildView<UIItemView>(node); }};
  if (auto* items = dynamic_cast<ItemBubbleViewParam*>(param.get())) items_ = items->ItemDatas;
}
void ItemBubbleView::ResetItems(std::vector<ItemData> items) {
  items_ = std::move(items);
  changed_ = true;
  if (SceneObject()->Active()) InitUI();
}
void ItemBubbleView::InitUI() {
  if (!std::exchange(changed_, false)) return;
  // If there are many items, they are shrunk so that all of them fit on the screen.
  constexpr float kEdges = 50, kGap = 10;
  const float room = UIRoot::Instance().RootWidth() / SceneObject()->Parent()->WorldScale().x - kEdges;
  const float wide = room / float(std::max<size_t>(1, items_.size())) - kGap;
  const Vec2 whole = RectOf(tempItem_).Size(), size = whole * std::min(1.f, wide / whole.x);
  cells_.UpdateWith(items_, [size](const ItemData& item, UIItemView& cell) {
    RectOf(cell.SceneObject()).SetSizeDelta(size);
    cell.Refresh(item);
  });
}
