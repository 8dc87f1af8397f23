#pragma once
#include <optional>
#include <vector>
#include "core/events.h"
#include "core/scene/cell_container.h"
#include "engine/ui/label.h"
#include "ui/rewards/item_view.h"

struct BasicBubbleViewParam : UIViewParam {
  bool Toggle = false;  // only one bubble of ToggleGroup shows at a time
  std::string ToggleGroup;
  float Seconds = 3;  // until it hides by itself
};

// A bubble of this group is about to show.
struct ShowToggleItemBubbleEvent : GameEvent<"ShowToggleItemBubble"> {
  std::string ToggleGroup;
};

// A small tip beside a button. It disappears after a while, or when the button is tapped again. A screen adds it to an
// inactive node of its own template:
//   auto param = std::make_shared<DescBubbleViewParam>();
//   param->Desc = text;
//   help_ = AddChildView<DescBubbleView>(SceneObject()->Find("HelpButton/Bubble"), param);
//   ... help_->CheckShow();
class BasicBubbleView : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  void OnViewUpdate(float delta) override;
  engine::Task<> OnViewClose() override;
  void CheckShow(bool autoClose = true);
  // For a bubble that several nodes share: shows it at this height above the node's pivot. It hides when the node
  // moves, for example because its list is scrolled, and when this is called for the same node again.
  void ShowAbove(engine::Ref<engine::Node> thing, float above);
  void Hide();

 protected:
  virtual float showTimeLength() const { return param_ ? param_->Seconds : BasicBubbleViewParam().Seconds; }
  virtual void InitUI() {}  // called before it shows

 private:
  engine::Task<> Show(bool autoClose);
  void KeepOnScreen();
  engine::Vec2 ThingAt() const;  // in the space of this bubble's parent
  void OnGroup(const ShowToggleItemBubbleEvent& event);
  engine::RunningTask corShow_;
  std::shared_ptr<BasicBubbleViewParam> param_;
  float aside_ = 0;  // horizontal offset from its place in the template
  engine::Ref<engine::Node> thing_;
  std::optional<engine::Vec2> thingAt_;
};

struct DescBubbleViewParam : BasicBubbleViewParam {
  std::string Desc;  // empty: the template's own text
};
class DescBubbleView : public BasicBubbleView {
 public:
  void OnViewOpen(ViewParam param) override;
  void SetText(std::string_view text) { txtDesc_->SetKey(text); }

 protected:
  void InitUI() override;

 private:
  std::string desc_;
  Bound<engine::Label> txtDesc_{this, "Text"};
};

struct ItemBubbleViewParam : BasicBubbleViewParam {
  std::vector<ItemData> ItemDatas;
};
class ItemBubbleView : public BasicBubbleView {
 public:
  void OnViewOpen(ViewParam param) override;
  void ResetItems(std::vector<ItemData> items);

 protected:
  void InitUI() override;

 private:
  std::vector<ItemData> items_;
  ViewContainerWrapper<UIItemView> cells_;
  bool changed_ = true;
  Bound<engine::Node> tempItem_{this, "UICommonItem"};
};
