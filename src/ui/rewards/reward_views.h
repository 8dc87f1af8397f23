#pragma once
#include <vector>
#include "engine/motion/animator.h"
#include "engine/ui/button.h"
#include "items/underway.h"
#include "ui/rewards/item_view.h"
#include "ui/view_system.h"

// What a reward window shows. The items are granted before it opens, so nothing is lost if it fails. A second window of
// the same class waits until the first one is closed.
struct UIGetRewardParam : UIViewParam {
  std::vector<ItemData> itemDatas;
  bool autoAddReward = false;            // also grants the items, as soon as the window is requested
  bool fly = true;                       // the items fly to their counters
  engine::Callback<void()> closeAction;  // called when it closes or can't open. Its owner must still exist then
  BiUtil::ItemChangeReasonArgs itemChangeReasonArgs;
  int32_t boxType = 0;  // the grade of the box (see boxes.h), which decides its colour; 0: the template's own

  void OnAsked() override;
  void OnNotOpened(const ViewKind& kind, const ViewParam& self) override;
  void Close();

 private:
  bool granted_ = false;  // true from OnAsked() to Close()
  Underway underway_;
};

// Shows what the player has got. If there is a box, the player opens it first. Then the items fly to their counters.
// This is the base of all reward windows. To show one:
//   auto param = std::make_shared<UIGetRewardParam>();
//   param->itemDatas = rewards;
//   param->itemChangeReasonArgs = {.reason = reason};
//   UIViewSystem::Instance()->Open<UIGetRewardNoLimitView>(param);
class UIGetRewardView : public UIView {
 public:
  static constexpr Address<UIGetRewardView> kAddress{"UICommon/UICommonReward"};
  static ViewParam Sample();
  bool TakesScreen() const override { return true; }
  void OnViewOpen(ViewParam param) override;
  engine::Task<> OnViewClose() override;
  virtual void ClaimOnClick();  // opens the box
  void ContinueOnClick();

 protected:
  virtual bool hasBox() const { return false; }
  virtual const char* rewardOpenSound() const { return "Yx_Reward_open"; }
  virtual void MakeCells();  // in the template's slots, or in a grid if there are too many for them

  const std::vector<ItemData>& Items() const;
  engine::Ref<UIItemView> AddCell(engine::Ref<engine::Node> on, const ItemData& item);
  // Returns inactive copies of the cell `pattern`, in centred rows of four, or in longer ones if there are many.
  std::vector<engine::Ref<engine::Node>> MakeGrid(const char* pattern, size_t count);
  static engine::Vec2 GridPlace(size_t index, size_t count, size_t columns);
  void ShowBox(int32_t grade);

  std::shared_ptr<UIGetRewardParam> paramData_;
  std::vector<engine::Ref<UIItemView>> itemViews_;
  bool collected_ = false;
  Bound<engine::Animator> animator_{this, "", kOptional};
  Bound<engine::Button> claimButton_{this, "ClaimButton", &UIGetRewardView::ClaimOnClick, kOptional};
  Bound<engine::Button> continueButton_{this, "ContinueButton", &UIGetRewardView::ContinueOnClick, kOptional};
  Bound<engine::Node> rewardRoot_{this, "Root/RewardGroup/Root"};
  Bound<engine::Image> gradeOff_{this, "GradeOff", kOptional};  // the closed box
  Bound<engine::Image> gradeOn_{this, "GradeOn", kOptional};    // the open box
};

// For the rewards for binding an account. Shown above other windows.
class UIGetBindRewardView : public UIGetRewardView {
 public:
  static constexpr Address<UIGetBindRewardView> kAddress{"UICommon/UICommonReward"};
  UIViewLayer ViewLayer() const override { return UIViewLayer::BindReward; }
};

class UIGuildPassGiftRewardView : public UIGetRewardView {
 public:
  static constexpr Address<UIGuildPassGiftRewardView> kAddress{"UICommon/UICommonGuildRoyalReward"};

 protected:
  bool hasBox() const override { return true; }
};

// The box of a round of the collecting events.
struct UIGetCoinCollectionRewardParam : UIGetRewardParam {
  int32_t level = 1;
};
struct UIGetDiamonsCollectionRewardParam : UIGetCoinCollectionRewardParam {};
class UIGetCoinCollectionRewardView : public UIGetRewardView {
 public:
  static constexpr Address<UIGetCoinCollectionRewardView> kAddress{"UICommon/UICommonCoinCollectionReward"};
  static ViewParam Sample();
  void OnViewOpen(ViewParam param) override;
};
class UIGetDiamonsCollectionRewardView : public UIGetCoinCollectionRewardView {
 public:
  static constexpr Address<UIGetDiamonsCollectionRewardView> kAddress{"UICommon/UICommonDiamondsCollectionReward"};
};

// Any number of items.
class UIGetRewardNoLimitView : public UIGetRewardView {
 public:
  static constexpr Address<UIGetRewardNoLimitView> kAddress{"UICommon/UICommonRewardNoLimit"};
  static ViewParam Sample();

 protected:
  void MakeCells() override;
};

// Items with the same key share a cell.
struct UIGetStackewardParam : UIGetRewardParam {
  std::vector<int32_t> itemDataGroups;  // a key for each item; if the number differs, no items share a cell
};
class UIGetRewardStackView : public UIGetRewardNoLimitView {
 public:
  static constexpr Address<UIGetRewardStackView> kAddress{"UICommon/UICommonRewardNoLimit"};

 protected:
  void MakeCells() override;
};

// The items come flying out of a box.
struct GradeRewardNoLimitViewParam : UIGetRewardParam {};
class UIGetGradeRewardNoLimitView : public UIGetRewardNoLimitView {
 public:
  void ClaimOnClick() override;

 protected:
  bool hasBox() const override { return true; }
  void MakeCells() override;

 private:
  void FlyOut(engine::Ref<engine::Node> cell);
  Bound<engine::Node> boxGroup_{this, "BoxGroup"};
};
class UIGetGradeRewardView : public UIGetGradeRewardNoLimitView {
 public:
  static constexpr Address<UIGetGradeRewardView> kAddress{"UICommon/UICommonGradeReward"};
};
class UIGetStarsRewardView : public UIGetGradeRewardNoLimitView {
 public:
  static constexpr Address<UIGetStarsRewardView> kAddress{"UICommon/UICommonStarsReward"};
};

// Shows items that were already granted when they were earned, so nothing is lost if the window fails.
//   ShowGranted<UIGetStarsRewardView>(items, {.reason = BiUtil::ItemChangeReason::StartBox});
// `then` is called afterwards in any case, even if there was nothing to show or no window could open.
template <class View = UIGetRewardNoLimitView>
void ShowGranted(std::vector<ItemData> items, BiUtil::ItemChangeReasonArgs reason, LobbyTurn turn = {},
                 int32_t boxType = 0, engine::Callback<void()> then = nullptr) {
  if (items.empty()) return void(then && (then(), true));
  auto param = std::make_shared<UIGetRewardParam>();
  param->itemDatas = std::move(items);
  param->itemChangeReasonArgs = std::move(reason);
  param->boxType = boxType;
  param->turn = std::move(turn);
  param->closeAction = std::move(then);
  UIViewSystem::Instance()->Open<View>(param);
}
