#pragma once
#include <vector>
#include "engine/ui/layout.h"
#include "engine/ui/scroll_view.h"

// A grid of any number of equal things that keeps only those in sight. It stands on a scroll view.
class LoopScrollList : public engine::Component {
 public:
  engine::Setting<bool> Horizontal{false};  // lines are columns, one beside the other
  engine::Setting<int32_t> MaxPerLine{1};
  engine::Setting<engine::Vec2> gap;
  engine::Setting<engine::Align> align{engine::Align::Start};  // of the lines, across the way
  engine::Setting<float> left{0}, right{0}, top{0}, bottom{0};
  engine::Setting<engine::Ref<engine::Node>> item;                          // the pattern; it sleeps
  engine::Callback<void(int32_t, engine::Ref<engine::Node>)> onItemRender;  // fills one
  engine::Callback<void(engine::Ref<engine::Node>)> OnItemCreate;
  engine::Callback<void(engine::Ref<engine::Node>)> onItemRelease;  // it shows that one no more

  // These two begin at the top again.
  void SetItem(engine::Ref<engine::Node> pattern);
  void SetMaxPerLine(int32_t count);
  void SetChildCount(int32_t count);  // those in sight are filled anew
  int32_t ChildCount() const { return count_; }
  void AddChild() { SetChildCount(count_ + 1); }
  void RemoveChild() { SetChildCount(count_ - 1); }
  void RefreshViewItem() { Show(true); }
  void ScrollTo(int32_t index);  // its line comes first, as far as the end allows
  void BackTop() { ScrollToEnd(false); }
  void BackBottom() { ScrollToEnd(true); }
  bool HScrollingNeeded() const { return Beyond().x > 0.01f; }  // there is more than the view shows
  bool VScrollingNeeded() const { return Beyond().y > 0.01f; }
  void OnCreated() override;

 private:
  engine::Vec2 PlaceOf(int32_t index) const;  // its upper left corner, y downwards
  engine::Vec2 Beyond() const;                // by how much the content is larger than the view
  void OnMoved(engine::Vec2);
  void ScrollToEnd(bool last);
  void Show(bool anew);
  engine::Ref<engine::ScrollView> scroll_;
  engine::Vec2 size_;                             // of one
  engine::Vec2 view_;                             // for which all was laid out
  std::vector<engine::Ref<engine::Node>> shown_;  // by index, round and round
  std::vector<int32_t> showing_;                  // what each shows
  int32_t count_ = 0;
};
