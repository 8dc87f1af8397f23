#include "ui/rewards/reward_views.h"

#include <algorithm>
#include <utility>

#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "items/rewards.h"
#include "ui/rewards/boxes.h"
#include "ui/sound_player.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(UIGetRewardView);
GAME_VIEW(UIGetBindRewardView);
GAME_VIEW(UIGuildPassGiftRewardView);
GAME_VIEW(UIGetCoinCollectionRewardView);
GAME_VIEW(UIGetDiamonsCollectionRewardView);
GAME_VIEW(UIGetRewardNoLimitView);
GAME_VIEW(UIGetRewardStackView);
GAME_VIEW(UIGetGradeRewardView);
GAME_VIEW(UIGetStarsRewardView);

namespace {

constexpr size_t kRow = 4;
constexpr float kCell = 200;
constexpr float kInGrid = 0.88f;  // scale of a cell, so that it doesn't cover its neighbours
constexpr const char* kPattern = "UICommonItem";

template <class P>
std::shared_ptr<P> SampleRewards(std::initializer_list<ItemData> items) {
  auto param = std::make_shared<P>();
  param->itemDatas = items;
  return param;
}

}  // namespace

void UIGetRewardParam::OnNotOpened(const ViewKind& kind, const ViewParam& self) {
  auto views = UIViewSystem::Instance();
  views->Get(kind) ? views->OpenAfter(kind, self) : Close();
}
void UIGetRewardParam::OnAsked() {
  if (std::exchange(granted_, true)) return;
  if (autoAddReward) itemDatas = CommonUtils::AddRewards(itemDatas, itemChangeReasonArgs);
  underway_ = Underway(itemDatas);
}
void UIGetRewardParam::Close() {
  if (!std::exchange(granted_, false)) return;
  underway_ = {};
  closeAction();
}

// --- the common flow

ViewParam UIGetRewardView::Sample() { return SampleRewards<UIGetRewardParam>({{1, 500}, {101, 2}, {11, 3}}); }

void UIGetRewardView::OnViewOpen(ViewParam param) {
  if (hasBox()) PlayUISound("Yx_Reward");
  paramData_ = std::dynamic_pointer_cast<UIGetRewardParam>(param);
  MakeCells();
  if (!paramData_) return;
  if (paramData_->boxType > 0) ShowBox(paramData_->boxType);
}
void UIGetRewardView::ShowBox(int32_t grade) {
  if (gradeOff_) gradeOff_->SetSprite(BoxPicture(grade));
  if (gradeOn_) gradeOn_->SetSprite(BoxPicture(grade, true));
}
const std::vector<ItemData>& UIGetRewardView::Items() const {
  static const std::vector<ItemData> none;
  return paramData_ ? paramData_->itemDatas : none;
}
Ref<UIItemView> UIGetRewardView::AddCell(Ref<Node> on, const ItemData& item) {
  if (!on) return nullptr;
  on->SetActive(true);
  return itemViews_.emplace_back(AddChildView<UIItemView>(on, std::make_shared<ItemViewParam>(item)));
}

void UIGetRewardView::MakeCells() {
  if (!rewardRoot_) return;
  Ref<Node> slots[5];
  for (int i = 0; i < 5; ++i)
    if ((slots[i] = rewardRoot_->Find(Format("UICommonItem{0}", i + 1)))) slots[i]->SetActive(false);
  auto& items = Items();
  constexpr int kShown[4][3] = {{}, {2}, {1, 3}, {0, 2, 4}};
  if (items.size() <= 3) {
    constexpr float kLarger[] = {1, 1.7f, 1.5f, 1.25f};
    if (!gradeOn_) rewardRoot_->SetScale(kLarger[items.size()]);
    for (size_t i = 0; i < items.size(); ++i) AddCell(slots[kShown[items.size()][i]], items[i]);
  } else {
    auto cells = MakeGrid("UICommonItem3", items.size());
    for (size_t i = 0; i < cells.size(); ++i) {
      cells[i]->SetScale(kInGrid);
      AddCell(cells[i], items[i]);
    }
  }
}
Vec2 UIGetRewardView::GridPlace(size_t index, size_t count, size_t columns) {
  size_t rows = (count + columns - 1) / columns, row = index / columns;
  size_t inRow = row + 1 < rows ? columns : (count - 1) % columns + 1;
  return {(float(index % columns) - float(inRow - 1) / 2) * kCell, (float(rows - 1) / 2 - float(row)) * kCell};
}
std::vector<Ref<Node>> UIGetRewardView::MakeGrid(const char* pattern, size_t count) {
  std::vector<Ref<Node>> cells;
  auto model = rewardRoot_ ? rewardRoot_->Find(pattern) : nullptr;
  if (!model) return cells;
  model->SetActive(false);
  // If there isn't enough room for all rows, they get longer and the cells smaller.
  const float high = gradeOn_ ? 3 : 4, wide = 5;
  size_t columns = kRow;
  auto rows = [&] { return float((count + columns - 1) / columns); };
  while (rows() / high > std::max(1.f, float(columns) / wide)) ++columns;
  const float largest = gradeOn_ ? 1 : 1.5f;  // a few items are enlarged to use the room
  const float longest = float(std::clamp<size_t>(count, 1, columns));
  rewardRoot_->SetScale(std::min({largest, high / std::max(rows(), 1.f), wide / longest}));
  for (size_t i = 0; i < count; ++i) {
    cells.push_back(Copy(model));
    RectOf(cells[i]).SetAnchoredPosition(GridPlace(i, count, columns));
  }
  return cells;
}

void UIGetRewardView::ClaimOnClick() {
  if (claimButton_) claimButton_->node()->GetOrAdd<CanvasGroup>()->touchable = false;
  if (animator_) animator_->Play("claim");
  PlayUISound(rewardOpenSound());
}
void UIGetRewardView::ContinueOnClick() {
  if (collected_) return;
  collected_ = true;
  if (paramData_ && paramData_->fly)
    for (auto& cell : itemViews_)
      if (cell && !cell->FlyCardAndOpen(paramData_->itemChangeReasonArgs, turn_)) cell->Fly();
  DoViewClose();
}
Task<> UIGetRewardView::OnViewClose() {
  if (paramData_) Guarded(Kind().name, [&] { paramData_->Close(); });
  if (animator_ && animator_->Has("disappear")) co_await CommonUtils::PlayAnimationAsync(animator_, "disappear");
  co_await UIView::OnViewClose();
}

// --- boxes of the collecting events

ViewParam UIGetCoinCollectionRewardView::Sample() {
  auto param = SampleRewards<UIGetCoinCollectionRewardParam>({{1, 500}, {11, 1}});
  param->level = 2;
  return param;
}
void UIGetCoinCollectionRewardView::OnViewOpen(ViewParam param) {
  UIGetRewardView::OnViewOpen(param);
  auto* round = dynamic_cast<UIGetCoinCollectionRewardParam*>(param.get());
  ShowBox(round ? round->level : 1);
}

// --- any number of items

ViewParam UIGetRewardNoLimitView::Sample() {
  return SampleRewards<UIGetRewardParam>({{1, 500}, {101, 2}, {11, 3}, {12, 1}, {13, 1}, {3, 5}, {1001, 1}});
}
void UIGetRewardNoLimitView::MakeCells() {
  auto& items = Items();
  auto cells = MakeGrid(kPattern, items.size());
  for (size_t i = 0; i < cells.size(); ++i) AddCell(cells[i], items[i]);
}

void UIGetRewardStackView::MakeCells() {
  auto* stacks = dynamic_cast<UIGetStackewardParam*>(paramData_.get());
  auto& items = Items();
  if (!stacks || stacks->itemDataGroups.size() != items.size()) return UIGetRewardNoLimitView::MakeCells();
  std::vector<int32_t> keys;  // in the order in which they first occur
  for (int32_t key : stacks->itemDataGroups)
    if (std::find(keys.begin(), keys.end(), key) == keys.end()) keys.push_back(key);
  auto cells = MakeGrid(kPattern, keys.size());
  for (size_t i = 0; i < cells.size(); ++i) {
    cells[i]->SetActive(true);
    Ref<SlotGiftStackUIItemView> stack;
    for (size_t k = 0; k < items.size(); ++k) {
      if (stacks->itemDataGroups[k] != keys[i]) continue;
      if (stack)
        stack->AddItem(items[k]);
      else
        stack = AddChildView<SlotGiftStackUIItemView>(cells[i], std::make_shared<ItemViewParam>(items[k]));
    }
    itemViews_.push_back(stack);
  }
}

// --- out of a box

void UIGetGradeRewardNoLimitView::MakeCells() {
  UIGetRewardNoLimitView::MakeCells();
  for (auto& cell : itemViews_) cell->SceneObject()->SetActive(false);
}
void UIGetGradeRewardNoLimitView::ClaimOnClick() {
  UIGetRewardNoLimitView::ClaimOnClick();
  for (size_t i = 0; i < itemViews_.size(); ++i) {
    auto cell = itemViews_[i]->SceneObject();
    cell->SetActive(true);
    cell->GetOrAdd<CanvasGroup>()->SetAlpha(0);
    CallLater(0.65f + 0.05f * float(i), {this, [this, cell] { FlyOut(cell); }});
  }
}
void UIGetGradeRewardNoLimitView::FlyOut(Ref<Node> cell) {
  constexpr float kOut = 13.f / 60, kGrow = 22.f / 60, kSize = 0.8f;
  Vec3 goal = cell->Position();
  if (boxGroup_) cell->SetWorldPosition(boxGroup_->WorldPosition() + Vec3{0, RectOf(boxGroup_).Size().y / 2, 0});
  MoveTo(cell, goal, kOut);
  Change(cell->Get<CanvasGroup>(), &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 1, kOut);
  ScaleTo(cell, kSize, kGrow);
}
