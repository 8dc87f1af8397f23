#pragma once
#include <vector>
#include "engine/ui/layout.h"
#include "engine/ui/scroll_view.h"

// A grid of any number of items of the same size that keeps only the visible ones. Belongs on a scroll view.
class LoopScrollList : public engine::Component {
 public:
  engine::Setting<bool> Horizontal{false};  // lines are columns, side by side
  engine::Setting<int32_t> MaxPerLine{1};
  engine::Setting<engine::Vec2> gap;
  engine::Setting<engine::Align> align{engine::Align::Start};  // of the lines, across the scroll direction
  engine::Setting<float> left{0}, right{0}, top{0}, bottom{0};
  engine::Setting<engine::Ref<engine::Node>> item;                          // the node that is copied; inactive
  engine::Callback<void(int32_t, engine::Ref<engine::Node>)> onItemRender;  // fills an item
  engine::Callback<void(engine::Ref<engine::Node>)> OnItemCreate;
  engine::Callback<void(engine::Ref<engine::Node>)> onItemRelease;  // the node no longer shows its item

  // These two scroll back to the start.
  void SetItem(engine::Ref<engine::Node> pattern);
  void SetMaxPerLine(int32_t count);
  void SetChildCount(int32_t count);  // fills the visible items again
  int32_t ChildCount() const { return count_; }
  void AddChild() { SetChildCount(count_ + 1); }
  void RemoveChild() { SetChildCount(count_ - 1); }
  void RefreshViewItem() { Show(true); }
  void ScrollTo(int32_t index);  // scrolls its line to the start, as far as the end allows
  void BackTop() { ScrollToEnd(false); }
  void BackBottom() { ScrollToEnd(true); }
  bool HScrollingNeeded() const { return Beyond().x > 0.01f; }  // the content doesn't fit into the view
  bool VScrollingNeeded() const { return Beyond().y > 0.01f; }
  void OnCreated() override;

 private:
  engine::Vec2 PlaceOf(int32_t index) const;  // its upper left corner, y downwards
  engine::Vec2 Beyond() const;                // by how much the content is larger than the view
  void OnMoved(engine::Vec2);
  void ScrollToEnd(bool last);
  void Show(bool anew);
  engine::Ref<engine::ScrollView> scroll_;
  engine::Vec2 size_;                             // of an item
  engine::Vec2 view_;                             // the size of the view at the last layout
  std::vector<engine::Ref<engine::Node>> shown_;  // used in turn: index i is on node i % size
  std::vector<int32_t> showing_;                  // the index that each node shows; -1: none
  int32_t count_ = 0;
};
