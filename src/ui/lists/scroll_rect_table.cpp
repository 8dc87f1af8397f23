#include "ui/lists/scroll_rect_table.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/template.h"

using namespace engine;

GAME_COMPONENT(ScrollRectTable);

void ScrollRectTable::OnCreated() {
  scroll_ = node()->GetAbove<ScrollView>();
  if (!scroll_) return;
  scroll_->Moved.Add({this, &ScrollRectTable::OnMoved});
  scroll_->Dragged.Add({this, &ScrollRectTable::OnDragged});
  scroll_->DragEnded.Add({this, &ScrollRectTable::OnDragEnded});
}
void ScrollRectTable::OnDestroyed() {
  pool_.clear();
  renders_.clear();
}

float ScrollRectTable::ViewHeight() const { return RectOf(node()->Parent()).Size().y; }
float ScrollRectTable::Scrolled() const {
  float at = Content().AnchoredPosition().y;
  return FromEnd() ? -at : at;
}

void ScrollRectTable::SetData(int32_t size) {
  const bool rests = Scrolled() < 1;
  const float base = baseIndex();
  ReleaseAll();
  size_ = std::max(size, 0);
  ends_.clear();
  float edge = FromEnd() ? 0 : 1;
  Content().Set({0, edge}, {1, edge}, {0.5f, edge}, {}, {0, 0});
  if (scroll_) scroll_->Stop();
  if (rests)
    Render();
  else
    SetIndex(base);
}
void ScrollRectTable::ReleaseAll() {
  while (!renders_.empty()) Release(renders_.begin());
}

// Rows are filled once to learn how high they are. There are always two views of them beyond what is seen.
void ScrollRectTable::MeasureTo(float distance) {
  while (Measured() < distance && ends_.size() < size_t(size_)) {
    size_t place = ends_.size();
    auto row = Show(RowAt(place));
    if (!row) return;
    ends_.push_back(Measured() + (place ? *m_Spacing : 0) + RectOf(row).Size().y);
  }
  float height = std::max(Measured(), ViewHeight());
  if (Content().SizeDelta().y != height) Content().SetSizeDelta({0, height});
}

void ScrollRectTable::Render() {
  if (!m_Item || rendering_) return;
  rendering_ = true;  // what is placed here tells the view that it moved
  float view = ViewHeight(), from = Scrolled();
  MeasureTo(from + 2 * view);
  // A short list begins at the top, wherever it rests.
  if (FromEnd()) from -= std::max(view - Measured(), 0.f);
  auto first = size_t(std::upper_bound(ends_.begin(), ends_.end(), from) - ends_.begin());
  auto last = size_t(std::lower_bound(ends_.begin(), ends_.end(), from + view) - ends_.begin());
  last = std::min(last + 1, ends_.size());
  for (auto at = renders_.begin(); at != renders_.end();) {
    auto place = size_t(FromEnd() ? size_ - 1 - at->first : at->first);
    auto next = std::next(at);
    if (place < first || place >= last) Release(at);
    at = next;
  }
  for (size_t place = first; place < last; ++place)
    if (auto row = Show(RowAt(place))) Place(*row, place);
  rendering_ = false;
}
void ScrollRectTable::Place(Node& row, size_t place) {
  UIRect& rect = *row.Rectangle();
  float height = rect.Size().y, middle = ends_[place] - height / 2;
  if (FromEnd()) middle += std::max(ViewHeight() - Measured(), 0.f);
  float edge = FromEnd() ? 0 : 1;
  rect.Set({0.5f, edge}, {0.5f, edge}, {0.5f, 0.5f}, {0, FromEnd() ? middle : -middle}, rect.Size());
}
Ref<Node> ScrollRectTable::Show(int32_t index) {
  if (auto known = renders_.find(index); known != renders_.end()) return known->second;
  std::erase_if(pool_, [](auto& row) { return !row; });
  Ref<Node> row;
  if (pool_.empty()) {
    row = Copy(m_Item, node());
  } else {
    row = pool_.back();
    pool_.pop_back();
  }
  if (!row) return nullptr;
  row->SetActive(true);
  renders_[index] = row;
  onRender(index, row);
  return row;
}
void ScrollRectTable::Release(std::map<int32_t, Ref<Node>>::iterator at) {
  auto [index, row] = *at;
  renders_.erase(at);
  if (!row) return;
  onRelease(index, row);
  row->SetActive(false);
  pool_.push_back(row);
}
Ref<Node> ScrollRectTable::GetCell(int32_t index) const {
  auto at = renders_.find(index);
  return at == renders_.end() ? nullptr : at->second;
}

void ScrollRectTable::SetIndex(float index) {
  if (size_ == 0 || !scroll_) return;
  index = std::clamp(index, 0.f, float(size_) - 0.001f);
  auto row = int32_t(index);
  float part = index - float(row), view = ViewHeight();
  auto place = size_t(FromEnd() ? size_ - 1 - row : row);
  rendering_ = true;
  for (size_t before = size_t(-1); ends_.size() <= place && ends_.size() != before;) {
    before = ends_.size();
    MeasureTo(Measured() + view);
    ReleaseAll();  // on the way only their heights matter
  }
  if (place < ends_.size()) MeasureTo(ends_[place] + 2 * view);  // room to scroll there
  rendering_ = false;
  if (place >= ends_.size()) return;
  float begin = place ? ends_[place - 1] : 0, end = ends_[place];
  float at = FromEnd() ? Lerp(end, begin, part) - view * (1 - *m_Anchor) : Lerp(begin, end, part) - view * *m_Anchor;
  scroll_->Stop();
  scroll_->ScrollTo({0, FromEnd() ? -at : at});
  Render();
}
float ScrollRectTable::IndexAt(float distance) const {
  if (ends_.empty()) return 0;
  auto place =
      std::min(size_t(std::lower_bound(ends_.begin(), ends_.end(), distance) - ends_.begin()), ends_.size() - 1);
  float begin = place ? ends_[place - 1] : 0, part = (distance - begin) / std::max(ends_[place] - begin, 1.f);
  if (FromEnd()) part = 1 - part;
  return float(RowAt(place)) + (part < 0.001f ? 0 : std::min(part, 0.999f));
}
float ScrollRectTable::startIndex() const { return IndexAt(Scrolled() + (FromEnd() ? ViewHeight() : 0)); }
float ScrollRectTable::baseIndex() const {
  return IndexAt(Scrolled() + ViewHeight() * (FromEnd() ? 1 - *m_Anchor : *m_Anchor));
}

// The view gives way less the further it is pulled; the finger's own way is about three times that.
void ScrollRectTable::OnDragged(const Touch&) {
  float view = ViewHeight(), limit = view * std::clamp(*m_Elastic, 0.f, 0.5f) / 3, from = Scrolled();
  float far = from + view - std::max(Measured(), view);
  bool whole = ends_.size() == size_t(size_);
  bool home = -from > limit, away = whole && far > limit;
  bool front = FromEnd() ? away : home, back = FromEnd() ? home : away;
  if (front && !pulledFront_) pulledFront_ = true, onDragFront();
  if (back && !pulledBack_) pulledBack_ = true, onDragBack();
}
void ScrollRectTable::OnDragEnded(const Touch&) {
  if (std::exchange(pulledFront_, false)) onEndDragFront();
  if (std::exchange(pulledBack_, false)) onEndDragBack();
}
