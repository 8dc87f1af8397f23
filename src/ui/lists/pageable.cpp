#include "ui/lists/pageable.h"

#include <algorithm>
#include <cmath>

#include "engine/motion/tween.h"

using namespace engine;

GAME_COMPONENT(UIPageable);

namespace {
constexpr float kDragToChange = 0.3f;  // of a page
}

void UIPageable::OnCreated() {
  scrollRect_ = node()->Get<ScrollView>();
  if (!scrollRect_) return;
  scrollRect_->inertia = false;
  scrollRect_->DragBegun.Add({this, &UIPageable::OnDragBegun});
  scrollRect_->DragEnded.Add({this, &UIPageable::OnDragEnded});
  if (pages_) Put(PlaceOf(currentPageIndex_));  // Init() was called while the node was inactive
}
void UIPageable::Init(int32_t cellCount, int32_t initIndex) {
  pages_ = std::max(cellCount, 0);
  currentPageIndex_ = std::clamp(initIndex, 0, std::max(pages_ - 1, 0));
  Put(PlaceOf(currentPageIndex_));
}
void UIPageable::Put(float normalized) {
  if (scrollRect_) scrollRect_->SetNormalized({normalized, scrollRect_->Normalized().y});
}
void UIPageable::GotoPage(int32_t index, float seconds) {
  if (!scrollRect_ || pages_ == 0) return;
  index = std::clamp(index, 0, pages_ - 1);
  changes_ |= index != currentPageIndex_;
  currentPageIndex_ = index;
  KillTweens(this);
  dragging_ = false;
  gliding_ = true;
  Count(scrollRect_->Normalized().x, PlaceOf(index), seconds, {this, &UIPageable::Put})
      .SetTarget(this)
      .OnComplete({this, &UIPageable::Rest});
}
void UIPageable::Rest() {
  gliding_ = false;
  if (std::exchange(changes_, false)) DelegatePageChanged(currentPageIndex_);
}
void UIPageable::OnDragBegun(const Touch&) {
  KillTweens(this);
  dragging_ = true;
  startDragHorizontal_ = scrollRect_->Normalized().x;
  OnBeginDragDelegate();
}
void UIPageable::OnDragEnded(const Touch&) {
  OnEndDragDelegate();
  float way = scrollRect_->Normalized().x - startDragHorizontal_;
  bool far = std::abs(way) * float(pages_) >= kDragToChange;
  GotoPage(currentPageIndex_ + (far ? way >= 0 ? 1 : -1 : 0));
}
