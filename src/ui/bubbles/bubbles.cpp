#include "ui/bubbles/bubbles.h"

#include "core/event_dispatcher.h"
#include "engine/scene/template.h"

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
  temp_item_->SetActive(false);
  if (auto* items = dynamic_cast<ItemBubbleViewParam*>(param.get())) items_ = items->ItemDatas;
}
void ItemBubbleView::ResetItems(std::vector<ItemData> items) {
  items_ = std::move(items);
  changed_ = true;
  if (SceneObject()->Active()) InitUI();
}
void ItemBubbleView::InitUI() {
  if (!std::exchange(changed_, false)) return;
  while (cells_.size() < items_.size()) cells_.push_back(AddChildView<UIItemView>(Copy(temp_item_)));
  for (size_t i = 0; i < cells_.size(); ++i) {
    cells_[i]->SceneObject()->SetActive(i < items_.size());
    if (i < items_.size()) cells_[i]->Refresh(items_[i]);
  }
}
