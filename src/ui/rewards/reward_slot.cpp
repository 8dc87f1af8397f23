#include "ui/rewards/reward_slot.h"

using namespace engine;

GAME_VIEW(RewardSlot);

ViewParam RewardSlot::Sample() {
  auto param = std::make_shared<RewardSlotParam>();
  param->items = {{1, 500}, {1, 100}};
  return param;
}
void RewardSlot::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(param);
  if (auto* slot = dynamic_cast<RewardSlotParam*>(param.get())) Refresh(*slot);
}
void RewardSlot::Refresh(const RewardSlotParam& param) {
  shown_ = param;
  const bool several = shown_.items.size() > 1;
  item_->SetActive(shown_.items.size() == 1);
  box_->SetActive(several);
  if (shown_.items.size() == 1) {
    if (itemView_)
      itemView_->Refresh({shown_.items[0]});
    else
      itemView_ = AddChildView<UIItemView>(item_, std::make_shared<ItemViewParam>(shown_.items[0]));
  }
  if (several && content_) content_->ResetItems(shown_.items);
  claimMark_->SetActive(shown_.state == RewardState::Ready);
  lock_->SetActive(shown_.state == RewardState::Locked);
  check_->SetActive(shown_.state == RewardState::Claimed);
}
void RewardSlot::OnTap() {
  if (shown_.state == RewardState::Ready) return shown_.claim();
  if (shown_.items.size() < 2) return;
  if (!content_) {
    auto param = std::make_shared<ItemBubbleViewParam>();
    param->ItemDatas = shown_.items;
    content_ = AddChildView<ItemBubbleView>(bubble_, param);
  }
  content_->CheckShow();
}
