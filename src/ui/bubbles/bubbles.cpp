#include "ui/bubbles/bubbles.h"

#include "core/event_dispatcher.h"

using namespace engine;

void BasicBubbleView::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(param);
  param_ = std::dynamic_pointer_cast<BasicBubbleViewParam>(param);
  if (param_ && param_->Toggle) EventDispatcher::Instance().Listen(this, &BasicBubbleView::OnGroup);
}
Task<> BasicBubbleView::OnViewClose() {
  cor_show_.Stop();
  if (param_ && param_->Toggle) EventDispatcher::Instance().Unlisten(this, &BasicBubbleView::OnGroup);
  co_await UIView::OnViewClose();
}
void BasicBubbleView::OnGroup(const ShowToggleItemBubbleEvent& event) {
  if (event.ToggleGroup == param_->ToggleGroup) Hide();
}

void BasicBubbleView::Hide() {
  cor_show_.Stop();
  SceneObject()->SetActive(false);
}
void BasicBubbleView::CheckShow(bool autoClose) {
  if (SceneObject()->Active()) return Hide();
  cor_show_.Stop();
  if (param_ && param_->Toggle) {
    ShowToggleItemBubbleEvent event;
    event.ToggleGroup = param_->ToggleGroup;
    EventDispatcher::Instance().DispatchEventImmediately(event);
  }
  InitUI();
  cor_show_ = Show(autoClose).Forget();
}
Task<> BasicBubbleView::Show(bool autoClose) {
  SceneObject()->SetActive(true);
  if (!autoClose) co_return;
  co_await Seconds(showTimeLength());
  SceneObject()->SetActive(false);
}

void DescBubbleView::OnViewOpen(ViewParam param) {
  BasicBubbleView::OnViewOpen(param);
  if (auto* desc = dynamic_cast<DescBubbleViewParam*>(param.get())) desc_ = desc->Desc;
}
void DescBubbleView::InitUI() {
  if (!desc_.empty()) SetText(std::exchange(desc_, {}));  // once: SetText may have changed it since
}

void ItemBubbleView::OnViewOpen(ViewParam param) {
  BasicBubbleView::OnViewOpen(param);
  cells_ = {temp_item_, [this](Ref<Node> node) { return AddChildView<UIItemView>(node); }};
  if (auto* items = dynamic_cast<ItemBubbleViewParam*>(param.get())) items_ = items->ItemDatas;
}
void ItemBubbleView::ResetItems(std::vector<ItemData> items) {
  items_ = std::move(items);
  changed_ = true;
  if (SceneObject()->Active()) InitUI();
}
void ItemBubbleView::InitUI() {
  if (!std::exchange(changed_, false)) return;
  cells_.UpdateWith(items_, [](const ItemData& item, UIItemView& cell) { cell.Refresh(item); });
}
