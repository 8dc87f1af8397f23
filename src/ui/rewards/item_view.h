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

// One item of a reward, a cost or a shop: its picture with the amount or, for items with a time limit, the duration.
// Belongs on the part Common/ItemCell.
class UIItemView : public UIView {
 public:
  static constexpr Address<UIItemView> kAddress{"UICommon/UICommonItem"};
  static ViewParam Sample();
  void OnViewOpen(ViewParam param) override;

  virtual void Refresh(const ItemViewParam& param);  // can be called again at any time
  const ItemData& Data() const { return itemData_; }
  bool IsWeeklyChallengeBuff() const { return isWeeklyChallengeBuff_; }
  RowRef<Game::Item> GetWeeklyChallengeShowItemConfig() const;  // the item that is shown for the buff
  void HideNumberText();
  void ShowCount(std::string_view text);  // replaces the amount until the next Refresh()

  // Flies to the counter of the item. The callback is called when it has arrived.
  virtual void Fly(engine::Callback<void()> onFlyFinish = nullptr);
  void Fly_Flutter();  // rises from its place and fades
  // Hands a card over to the album, and other items without a counter to their feature. Returns false if the item has
  // to fly instead.
  bool FlyCardAndOpen(const BiUtil::ItemChangeReasonArgs& reason, LobbyTurn turn);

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
  Bound<engine::Node> coin_{this, "Coin", kOptional};
  Bound<engine::Label> coinNumberText_{this, "Coin/NumberText", kOptional};
  engine::Ref<engine::Node> head_;         // created for the first avatar or frame
  engine::Ref<engine::Node> doubleGroup_;  // created for the first buff
};

// A cell that adds up several rewards of the same item.
class SlotGiftStackUIItemView : public UIItemView {
 public:
  void AddItem(const ItemViewParam& param);  // adds its amount
};

// Shows items side by side or in a grid, as copies of the first cell below the node:
//   items_ = AddChildView<ItemRow>(SceneObject()->Find("Root/Items"));
//   items_->Show(rewards);
class ItemRow : public UIView {
 public:
  void Show(const std::vector<ItemData>& items);
  void Fly();  // all shown items, to their counters

 private:
  CellContainerWrapper<UIItemView> cells_;
  bool ready_ = false;
};

// Shows an item on any node that is made from the part Common/ItemCell, if no screen keeps a view for it, for example
// in the cells of a long list. Can be called again at any time.
void ShowItem(engine::Ref<engine::Node> cell, const ItemData& item);
