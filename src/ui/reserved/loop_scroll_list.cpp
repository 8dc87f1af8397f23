#include "ui/reserved/loop_scroll_list.h"

#include <algorithm>
#include <cmath>

#include "engine/object/log.h"
#include "engine/scene/template.h"

using namespace engine;

GAME_COMPONENT(LoopScrollList);

void LoopScrollList::OnCreated() {
  scroll_ = node()->Get<ScrollView>();
  if (!scroll_ || !scroll_->Content())
    return Log("ScrollRect " + node()->Name() + " Has No Content, Please Check And Retry.");
  RectOf(scroll_->Content()).Set({0, 1}, {0, 1}, {0, 1}, {}, {});
  scroll_->Moved.Add({this, &LoopScrollList::OnMoved});
  if (auto pattern = *item) pattern->SetActive(false);
  SetChildCount(count_);  // may have been called while the list was inactive
}

Vec2 LoopScrollList::PlaceOf(int32_t index) const {
  int32_t inLine = std::max(*MaxPerLine, 1), line = index / inLine, slot = index % inLine;
  Vec2 step = size_ + *gap, view = RectOf(node()).Size();
  Vec2 own = step * float(inLine) - *gap;  // the size of a line, across the scroll direction
  auto start = [&](float room, float low, float high) {
    return *align == Align::Start ? low : *align == Align::End ? low + room - high : low + (room - low - high) / 2;
  };
  if (*Horizontal) return {*left + step.x * float(line), start(view.y - own.y, *top, *bottom) + step.y * float(slot)};
  return {start(view.x - own.x, *left, *right) + step.x * float(slot), *top + step.y * float(line)};
}

void LoopScrollList::SetItem(Ref<Node> pattern) {
  for (size_t i = 0; i < shown_.size(); ++i) {
    if (showing_[i] >= 0) onItemRelease(shown_[i]);
    shown_[i]->SetActive(false);
    Destroy(shown_[i]);
  }
  shown_.clear();
  showing_.clear();
  item = pattern;
  if (pattern) pattern->SetActive(false);
  SetChildCount(count_);
  BackTop();
}
void LoopScrollList::SetMaxPerLine(int32_t count) {
  MaxPerLine = count;
  SetChildCount(count_);
  BackTop();
}
void LoopScrollList::SetChildCount(int32_t count) {
  count_ = std::max(count, 0);
  if (!scroll_ || !*item) return;
  size_ = RectOf(*item).Size();
  Vec2 all = view_ = RectOf(node()).Size();
  if (count_ > 0) {
    Vec2 last = PlaceOf(count_ - 1) + size_;
    if (*Horizontal)
      all.x = last.x + *right;
    else
      all.y = last.y + *bottom;
  }
  UIRect& content = RectOf(scroll_->Content());
  content.SetSizeDelta(all);
  scroll_->ScrollTo(content.AnchoredPosition());  // back into range if it has become shorter
  Show(true);
}

void LoopScrollList::OnMoved(Vec2) {
  if (RectOf(node()).Size() == view_)
    Show(false);
  else
    SetChildCount(count_);
}
Vec2 LoopScrollList::Beyond() const {
  return scroll_ ? RectOf(scroll_->Content()).Size() - RectOf(node()).Size() : Vec2();
}
void LoopScrollList::Show(bool anew) {
  if (!scroll_ || size_.x <= 0 || size_.y <= 0) return;
  int32_t inLine = std::max(*MaxPerLine, 1);
  Vec2 view = RectOf(node()).Size(), at = RectOf(scroll_->Content()).AnchoredPosition(), step = size_ + *gap;
  float hidden = *Horizontal ? -at.x - *left : at.y - *top;
  float one = *Horizontal ? step.x : step.y, room = *Horizontal ? view.x : view.y;
  auto lines = int32_t(std::ceil(room / one)) + 1, first = std::max(int32_t(std::floor(hidden / one)), 0) * inLine;
  auto most = size_t(lines * inLine);
  while (shown_.size() < std::min(most, size_t(count_))) {
    auto made = Copy(*item, scroll_->Content());
    shown_.push_back(made);
    showing_.push_back(-1);
    anew = true;  // with more nodes, each shows another index
    OnItemCreate(made);
  }
  for (size_t i = 0; i < shown_.size(); ++i) {
    auto ring = int32_t(shown_.size());
    int32_t index = first + (int32_t(i) - first % ring + ring) % ring;
    if (index >= count_) index = -1;
    const int32_t before = std::exchange(showing_[i], index);
    if (before >= 0 && before != index) onItemRelease(shown_[i]);
    shown_[i]->SetActive(index >= 0);
    if (index < 0 || (!anew && before == index)) continue;
    Vec2 place = PlaceOf(index);
    RectOf(shown_[i]).Set({0, 1}, {0, 1}, {0, 1}, {place.x, -place.y}, size_);
    shown_[i]->SetName(std::to_string(index));
    onItemRender(index, shown_[i]);
  }
}
void LoopScrollList::ScrollTo(int32_t index) {
  if (!scroll_ || count_ == 0) return;
  Vec2 place = PlaceOf(std::clamp(index, 0, count_ - 1));
  scroll_->Stop();
  scroll_->ScrollTo(*Horizontal ? Vec2{*left - place.x, 0} : Vec2{0, place.y - *top});
  Show(false);
}
void LoopScrollList::ScrollToEnd(bool last) {
  if (!scroll_) return;
  scroll_->SetNormalized(*Horizontal ? Vec2{last ? 1.f : 0.f, 0} : Vec2{0, last ? 0.f : 1.f});
  Show(true);
}
