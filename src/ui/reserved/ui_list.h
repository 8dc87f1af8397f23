#pragma once
#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <vector>
#include "ui/bound.h"
#include "ui/reserved/loop_scroll_list.h"

// Base of the items of a UIList. An item fills its node through Bound members and is reused for other data.
template <class T>
class UIListItem : public engine::Object, public Binds {
 public:
  virtual void InitUI(engine::Ref<engine::Node> /*node*/) {}  // called once, after the members were bound
  virtual void OnBindData(const T& data) = 0;
  virtual void OnDispose() {}  // the item no longer shows its data
  virtual void OnSelected(bool) {}
  // Called with 1 in the middle of the view, and with 0.5 at a distance of the list's width. For items that grow near
  // the middle.
  virtual void OnDistancePercentFromViewCenter(float) {}
  int32_t Index() const { return index_; }  // -1: it has no data
  engine::Ref<engine::Node> GetGameObject() const { return gameObject_; }

 protected:
  template <class Owner>
  engine::Ref<Owner> Context() const {  // as passed to the constructor of the list
    return dynamic_cast<Owner*>(context_.get());
  }

 private:
  template <class, class>
  friend class UIList;
  int32_t index_ = -1;
  engine::Ref<engine::Node> gameObject_;
  engine::Ref<engine::Object> context_;
};

// Shows a list of data on a LoopScrollList, each by an item of the same class. At most one is selected.
//   UIList<Avatar, AvatarItem> avatars_{list};
//   avatars_.SetDatas(all);
template <class TData, class TItem>
class UIList : public engine::Object {
 public:
  // The context, such as the screen, is available to all items.
  explicit UIList(engine::Ref<LoopScrollList> list, engine::Ref<engine::Object> context = nullptr)
      : list_(list), context_(context) {
    list->onItemRender = {this, &UIList::Fill};
    list->onItemRelease = {this, &UIList::Release};
    if (auto view = list->node()->Get<engine::ScrollView>()) view->Moved.Add({this, &UIList::TellDistances});
  }
  void SetDatas(std::vector<TData> datas) {
    datas_ = std::move(datas);
    ApplyData();
  }
  void ClearDatas() { SetDatas({}); }
  void ApplyData() { list_->SetChildCount(int32_t(datas_.size())); }  // call this after changing Datas()
  std::vector<TData>& Datas() { return datas_; }

  void ScrollTo(int32_t index) { list_->ScrollTo(index); }
  void Select(int32_t index) {  // -1: none
    currentSelect_ = index;
    for (auto& [node, item] : items_)
      if (item->index_ >= 0) item->OnSelected(item->index_ == currentSelect_);
  }
  engine::Ref<TItem> GetItem(int32_t index) const {  // null if it isn't visible
    for (auto& [node, item] : items_)
      if (index >= 0 && item->index_ == index) return item;
    return nullptr;
  }
  const TData* GetSelectedData() const {
    return currentSelect_ >= 0 && size_t(currentSelect_) < datas_.size() ? &datas_[size_t(currentSelect_)] : nullptr;
  }

 private:
  void Fill(int32_t index, engine::Ref<engine::Node> node) {
    auto& item = items_[node.get()];
    if (!item || !item->gameObject_) {  // a new node may have the address of a destroyed one
      item = engine::New<TItem>();
      item->gameObject_ = node;
      item->context_ = context_;
      item->BindTo(node);
      item->InitUI(node);
    }
    item->index_ = index;
    item->OnBindData(datas_[size_t(index)]);
    item->OnSelected(index == currentSelect_);
    TellDistance(*node, *item);
  }
  void Release(engine::Ref<engine::Node> node) {
    auto& item = *items_[node.get()];
    item.index_ = -1;
    item.OnDispose();
  }
  void TellDistances(engine::Vec2) {
    for (auto& [node, item] : items_)
      if (item->index_ >= 0) TellDistance(*node, *item);
  }
  void TellDistance(engine::Node& node, TItem& item) {
    const engine::UIRect& view = engine::RectOf(list_->node());
    const engine::Vec2 middle = node.Rectangle()->Area().Center();
    const engine::Vec2 away = list_->node()->ToLocal(node.ToWorld(engine::Vec3(middle))).xy() - view.Area().Center();
    const float distance = std::abs(*list_->Horizontal ? away.x : away.y);
    item.OnDistancePercentFromViewCenter(1 - 0.5f * distance / std::max(view.Size().x, 1.f));
  }
  engine::Ref<LoopScrollList> list_;
  engine::Ref<engine::Object> context_;
  std::vector<TData> datas_;
  std::unordered_map<engine::Node*, engine::Own<TItem>> items_;
  int32_t currentSelect_ = -1;
};
