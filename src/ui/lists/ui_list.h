#pragma once
#include <unordered_map>
#include <vector>
#include "ui/lists/loop_scroll_list.h"

// What fills one thing of a UIList. It is used again for other data.
template <class T>
class UIListItem : public engine::Object {
 public:
  virtual void InitUI(engine::Ref<engine::Node> /*node*/) {}  // once
  virtual void OnBindData(const T& data) = 0;
  virtual void OnSelected(bool) {}
  int32_t Index() const { return index_; }

 private:
  template <class, class>
  friend class UIList;
  int32_t index_ = -1;
};

// A list of data on a LoopScrollList, each shown by an item of one class; at most one is selected.
//   UIList<Avatar, AvatarItem> avatars_{list};
//   avatars_.SetDatas(all);
template <class TData, class TItem>
class UIList : public engine::Object {
 public:
  explicit UIList(engine::Ref<LoopScrollList> list) : list_(list) { list->onItemRender = {this, &UIList::Fill}; }
  void SetDatas(std::vector<TData> datas) {
    datas_ = std::move(datas);
    list_->SetChildCount(int32_t(datas_.size()));
  }
  void ClearDatas() { SetDatas({}); }
  void ApplyData() { list_->RefreshViewItem(); }  // after the data were changed in place
  std::vector<TData>& Datas() { return datas_; }

  void ScrollTo(int32_t index) { list_->ScrollTo(index); }
  void Select(int32_t index) {  // -1: none
    currentSelect_ = index;
    for (auto& [node, item] : items_) item->OnSelected(item->index_ == currentSelect_);
  }
  const TData* GetSelectedData() const {
    return currentSelect_ >= 0 && size_t(currentSelect_) < datas_.size() ? &datas_[size_t(currentSelect_)] : nullptr;
  }

 private:
  void Fill(int32_t index, engine::Ref<engine::Node> node) {
    auto& item = items_[node.get()];
    if (!item) {
      item = engine::New<TItem>();
      item->InitUI(node);
    }
    item->index_ = index;
    item->OnBindData(datas_[size_t(index)]);
    item->OnSelected(index == currentSelect_);
  }
  engine::Ref<LoopScrollList> list_;
  std::vector<TData> datas_;
  std::unordered_map<engine::Node*, engine::Own<TItem>> items_;
  int32_t currentSelect_ = -1;
};
