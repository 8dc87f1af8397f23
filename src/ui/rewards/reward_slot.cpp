#include "ui/rewards/reward_slot.h"

#include <utility>

#include "engine/motion/tween.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "engine/ui/scroll_view.h"
#include "items/rewards.h"
#include "ui/rewards/boxes.h"
#include "ui/view_helpers.h"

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
  if (shown_.state != RewardState::Claimed) shown_.items = CommonUtils::AsGranted(shown_.items);
  const bool picture = !shown_.picture.empty(), several = shown_.items.size() > 1;
  item_->SetActive(picture || shown_.items.size() == 1);
  box_->SetActive(several && !picture);
  if (!cell_) cell_ = AddChildView<UIItemView>(item_);
  if (item_->ActiveSelf()) cell_->Refresh({picture ? ItemData{1, 1} : shown_.items[0]});
  if (picture) {
    item_->Find("NumberText")->SetActive(false);
    item_->Find<Image>("Icon")->SetSprite(shown_.picture);
  }
  if (several && shown_.box) box_->Get<Image>()->SetSprite(BoxPicture(shown_.box));
  if ((several || picture) && content_) content_->ResetItems(shown_.items);
  SceneObject()->GetOrAdd<CanvasGroup>()->SetAlpha(shown_.state == RewardState::Claimed ? 0.7f : 1);
  claimMark_->SetActive(shown_.state == RewardState::Ready);
  lock_->SetActive(shown_.state == RewardState::Locked);
  check_->SetActive(shown_.state == RewardState::Claimed);
  if (std::exchange(claiming_, false) && check_->ActiveSelf()) CommonUtils::TweenOpen(check_);
}
void RewardSlot::OnTap() {
  if (shown_.state == RewardState::Locked) ShakeLock(lock_);
  claiming_ = shown_.state == RewardState::Ready;
  const auto answer = shown_.state == RewardState::Ready ? shown_.claim : shown_.tapped;  // copied: it may refresh this
  if (answer || shown_.state == RewardState::Ready) return answer();
  if (shown_.items.size() < 2 && shown_.picture.empty()) return;
  if (!content_) {
    auto param = std::make_shared<ItemBubbleViewParam>();
    param->ItemDatas = shown_.items;
    param->Toggle = true;
    param->ToggleGroup = "RewardSlot";
    param->Seconds = shown_.seconds;
    content_ = AddChildView<ItemBubbleView>(bubble_, param);
    // Moves the bubble out of the list, because that would clip it and its next rows would cover it.
    if (auto list = SceneObject()->GetAbove<ScrollView>()) bubble_->SetParent(list->node()->Parent(), Keep::World);
  }
  content_->ShowAbove(SceneObject(), RectOf(SceneObject()).Size().y / 2 + 10);
}

void ShakeLock(Ref<Node> lock) {
  KillTweens(lock);
  lock->SetAngles({});
  RotateTo(lock, {0, 0, 16}, 0.06f).SetLoops(6, true).OnComplete({lock.get(), [lock] { lock->SetAngles({}); }});
}
