#pragma once
#include "engine/ui/scroll_view.h"

// Makes a horizontal scroll view come to rest only at whole pages. Belongs on the same node.
class UIPageable : public engine::Component {
 public:
  engine::Callback<void()> OnBeginDragDelegate, OnEndDragDelegate;
  engine::Callback<void(int32_t)> DelegatePageChanged;  // when another page has come to rest

  void Init(int32_t cellCount, int32_t initIndex = 0);
  void GotoPage(int32_t index, float seconds = 0.25f);
  int32_t CurrentPage() const { return currentPageIndex_; }
  bool Moving() const { return dragging_ || gliding_; }

  void OnCreated() override;

 private:
  void OnDragBegun(const engine::Touch&);
  void OnDragEnded(const engine::Touch&);
  float PlaceOf(int32_t page) const { return pages_ > 1 ? float(page) / float(pages_ - 1) : 0; }
  void Put(float normalized);
  void Rest();
  engine::Ref<engine::ScrollView> scrollRect_;
  int32_t pages_ = 0, currentPageIndex_ = 0;
  float startDragHorizontal_ = 0;
  bool dragging_ = false, gliding_ = false, changes_ = false;
};
