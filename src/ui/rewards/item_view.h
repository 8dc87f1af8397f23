#pragma once
#include "config/table.h"
#include "core/item_data.h"
#include "core/item_types.h"
#include "core/scene/cell_container.h"
#include "core/services/analytics_service.h"
#include "engine/ui/label.h"
#include "ui/view.h"

namespace Game {
struct Item;
}

struct ItemViewParam : UIViewParam {
  ItemViewParam(ItemData data = {}, bool ignoreIcon = false) : data(data), ignoreIcon(ignoreIcon) {}
  ItemData data;
  bool ignoreIcon;  // the cell keeps the picture that it has
};

// One item of a reward, a cost or a shop: its picture with the amount, or the time that it lasts. It stands on the part
// Common/ItemCell.
class UIItemView : public UIView {
 public:
  static constexpr Address<UIItemView> kAddress{"UICommon/UICommonItem"};
  static ViewParam Sample();
  void OnViewOpen(ViewParam param) override;

  virtual void Refresh(const ItemViewParam& param);  // also in place, as often as need be
  const ItemData& Data() const { return itemData_; }
  bool IsWeeklyChallengeBuff() const { return isWeeklyChallengeBuff_; }
  RowRef<Game::Item> GetWeeklyChallengeShowItemConfig() const;  // what stands for the buff
  void HideNumberText();
  void ShowCount(std::string_view text);  // in place of the amount, until it is refreshed

  // To where the item is counted; the action comes when it has arrived.
  virtual void Fly(engine::Callback<void()> onFlyFinish = nullptr);
  void Fly_Flutter();  // up from where it is
  // Hands a card over to the album, or whatever else isn't counted on the screen to its feature. False: it flies.
  bool FlyCardAndOpen(const BiUtil::ItemChangeReasonArgs& reason);

 private:
  void Show(const Game::Item& row, bool ignoreIcon);
  void ShowBuff(const Game::Item& row);
  void ShowHead(const Game::Item& row);
  engine::Ref<engine::Node> CopyForFlight() const;
  ItemData itemData_;
  bool isWeeklyChallengeBuff_ = false;

  Bound<engine::Image> icon_{this, "Icon"};
  Bound<engine::Label> text_{this, "NumberText"};
  Bound<engine::Node> infiniteTag_{this, "InfiniteTag"};
  Bound<engine::Node> tagImage_{this, "TagImage"};
  Bound<engine::Label> infiniteText_{this, "TagImage/NumberText"};
  Bound<engine::Node> countLess_{this, "Countless"};
  Bound<engine::Node> coin_{this, "Coin", kMayMiss};
  Bound<engine::Label> coinNumberText_{this, "Coin/NumberText", kMayMiss};
  engine::Ref<engine::Node> head_;         // made for the first avatar or frame
  engine::Ref<engine::Node> doubleGroup_;  // and this for the first buff
};

// A cell in which several gains of one item add up.
class SlotGiftStackUIItemView : public UIItemView {
 public:
  void AddItem(const ItemViewParam& param);  // as many more
};

// Items side by side or in a grid, as copies of the first cell below the node:
//   items_ = AddChildView<ItemRow>(SceneObject()->Find("Root/Items"));
//   items_->Show(rewards);
class ItemRow : public UIView {
 public:
  void Show(const std::vector<ItemData>& items);
  void Fly();  // all that are shown, to where they are counted

 private:
  CellContainerWrapper<UIItemView> cells_;
  bool ready_ = false;
};

// An item on any node made of the part Common/ItemCell, where no screen holds a view for it: in cells of a long list,
// say. As often as need be.
void ShowItem(engine::Ref<engine::Node> cell, const ItemData& item);
