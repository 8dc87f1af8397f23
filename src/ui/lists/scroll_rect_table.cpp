#include "ui/lists/scroll_rect_table.h"

#include <algorithm>
#include <cmath>

#include "engine/object/guard.h"
#include "engine/scene/template.h"

using namespace engine;

GAME_COMPONENT(ScrollRectTable);

namespace {
constexpr float kBelow = 0.001f;  // as an index, the end of a line is this much below the start of the next one
constexpr float kSame = 0.01f;    // positions that are closer than this count as equal
constexpr float kUnknown = 5;     // extra room to scroll where more lines follow, in lengths of the view
constexpr Vec2 kFaraway{1e5f, 1e5f};
constexpr Vec2 kMiddle{0.5f, 0.5f};
}  // namespace

void ScrollRectTable::OnCreated() {
  scroll_ = node()->GetAbove<ScrollView>();
  if (!scroll_) return;
  scroll_->Moved.Add({this, &ScrollRectTable::OnMoved});
  scroll_->DragEnded.Add({this, &ScrollRectTable::OnDragEnded});
  if (size_ > 0) SetData(size_);  // SetData was called while the list was inactive
}

Vec2 ScrollRectTable::Signs() const {
  const bool right = m_Corner == Corner::RightTop || m_Corner == Corner::RightBottom;
  const bool top = m_Corner == Corner::LeftTop || m_Corner == Corner::RightTop;
  return {right ? -1.f : 1.f, top ? -1.f : 1.f};
}
// The content is anchored at the focus, so that the focus stays in place when the view is resized.
float ScrollRectTable::PlaceAt(float anchor) const {
  return (anchor - m_Anchor) * View().x - Along(Content().AnchoredPosition());
}
size_t ScrollRectTable::EdgeBefore(float place) const {
  if (edges_.size() < 2) return 0;
  return size_t(std::upper_bound(edges_.begin() + 1, edges_.end() - 1, place + kSame) - edges_.begin()) - 1;
}
float ScrollRectTable::IndexAt(float anchor) const {
  if (edges_.size() < 2) return 0;
  const float place = PlaceAt(anchor), unit = float(Unit());
  const size_t i = EdgeBefore(place);
  const float past = place - edges_[i], length = std::max(edges_[i + 1] - edges_[i], kSame);
  return float(first_ + int32_t(i)) * unit + (past < kSame ? 0 : std::min(past / length * unit, unit - kBelow));
}

void ScrollRectTable::SetData(int32_t size) {
  const bool atEnd = m_Anchor >= 0.5f && (size_ == 0 || endIndex() > Indexes() - 2 * kBelow);
  const float base = baseIndex();
  ReleaseAllExcept(0, 0);
  size_ = std::max(size, 0);
  if (!scroll_) return;
  scroll_->horizontal = m_Axis == Axis::Horizontal;
  scroll_->vertical = m_Axis == Axis::Vertical;
  if (scrollbar) {
    scrollbar->Changed.Remove({this, &ScrollRectTable::OnBar});
    scrollbar->Changed.Add({this, &ScrollRectTable::OnBar});
  }
  ShowAt(atEnd ? Indexes() : base, m_Anchor);
}
void ScrollRectTable::SetIndex(float index) {
  ReleaseAllExcept(0, 0);
  ShowAt(index, m_Anchor);
}
void ScrollRectTable::Stop() {
  if (scroll_) scroll_->Stop();
}

// Doesn't move the content. Instead, the lines are laid out again so that the index is at the anchor.
void ScrollRectTable::ShowAt(float index, float anchor) {
  if (!scroll_ || !m_Item) return;
  const float lines = std::clamp(index, 0.f, Indexes()) / float(Unit());
  line_ = std::clamp(int32_t(lines), 0, std::max(Lines() - 1, 0));
  at_ = PlaceAt(anchor) - (lines - float(line_)) * Fill(line_).x;
  Stop();
  Render();
  // Scrolls back if this is beyond an end. Done twice, because the other end may turn up on the way back.
  for (int end = 0; end < 2; ++end) scroll_->ScrollTo(Content().AnchoredPosition());
}

void ScrollRectTable::Render() {
  if (!m_Item || rendering_) return;
  moved_ = rendering_ = true;
  const Guard done([this] { rendering_ = false; });
  FindLines(PlaceAt(0) - kSame, PlaceAt(1) + kSame);
  SizeContent();
  ReleaseAllExcept(first_, EndLine());
  for (int32_t line = first_; line < EndLine(); ++line) Place(line, edges_[size_t(line - first_)]);
  const size_t focus = EdgeBefore(PlaceAt(m_Anchor));
  line_ = first_ + int32_t(focus);
  at_ = edges_[focus];
  ShowOnBar();
}
// Finds the visible lines, from the one in focus in both directions. After a jump, that one may be out of sight; then
// the lines on the way are dropped again.
void ScrollRectTable::FindLines(float from, float to) {
  first_ = line_;
  edges_.assign(1, at_);
  auto room = [this] { return int32_t(edges_.size()) * Unit() <= maxRenderNumber; };
  while (EndLine() < Lines() && edges_.back() <= to && room()) {
    edges_.push_back(edges_.back() + Fill(EndLine()).x);
    if (edges_[1] < from) edges_.pop_front(), ++first_;
  }
  while (first_ > 0 && edges_.front() >= from && room()) {
    edges_.push_front(edges_.front() - Fill(--first_).x);
    if (edges_[edges_.size() - 2] > to) edges_.pop_back();
  }
}
void ScrollRectTable::SizeContent() {
  const float view = std::max(View().x, 1.f), more = kUnknown * view;
  const bool starts = first_ == 0, ends = EndLine() == Lines();
  const float from = edges_.front() - (starts ? 0 : more),
              to = std::max(edges_.back() + (ends ? 0 : more), from + view);
  const bool fits = starts && ends && edges_.back() - edges_.front() <= view + kSame;
  const Vec2 hold = kMiddle + OnScreen({m_Anchor - 0.5f, 0}), breadth = Swapped({0, 0.5f});
  const Vec2 pivot = kMiddle - OnScreen({(from + to) / 2 / (to - from), 0});  // the origin of the positions of lines
  Content().Set(hold - breadth, hold + breadth, pivot, OnScreen({-PlaceAt(m_Anchor), 0}), Swapped({to - from, 0}));
  scroll_->give = fits && m_Fixed ? 0 : std::clamp(m_Elastic, 0.f, 0.5f);
}
// Shows the cells of a line and returns its size.
Vec2 ScrollRectTable::Fill(int32_t line) {
  Vec2 all;
  for (int32_t index = line * Unit(); index < std::min((line + 1) * Unit(), size_); ++index)
    if (auto cell = Show(index)) {
      const Vec2 size = Swapped(RectOf(cell).Size() + m_Spacing);
      all = {std::max(all.x, size.x), all.y + size.y};
    }
  return all;
}
void ScrollRectTable::Place(int32_t line, float at) {
  const Vec2 all = Fill(line), pivot = Content().Pivot();
  float side = -(m_Center ? all.y : View().y) / 2;
  for (int32_t index = line * Unit(); index < std::min((line + 1) * Unit(), size_); ++index)
    if (auto cell = GetCell(index)) {
      UIRect& rect = RectOf(cell);
      const Vec2 size = Swapped(rect.Size() + m_Spacing);
      const float from = at + std::clamp(m_Align, 0.f, 1.f) * (all.x - size.x);
      rect.Set(pivot, pivot, kMiddle, OnScreen(Vec2{from, side} + size / 2), rect.Size());
      side += size.y;
    }
}

Ref<Node> ScrollRectTable::Show(int32_t index) {
  if (auto known = GetCell(index)) return known;
  Ref<Node> cell;
  while (!cell && !pool_.empty()) {
    cell = pool_.back();
    pool_.pop_back();
  }
  if (!cell) cell = Copy(m_Item, node());
  if (!cell) return nullptr;
  cell->SetActive(true);
  renders_[index] = cell;
  onRender(index, cell);
  return cell;
}
void ScrollRectTable::ReleaseAllExcept(int32_t first, int32_t end) {
  for (auto at = renders_.begin(); at != renders_.end();) {
    auto [index, cell] = *at;
    if (index / Unit() < first || index / Unit() >= end) {
      renders_.erase(at);
      if (cell) {
        onRelease(index, cell);
        RectOf(cell).SetAnchoredPosition(kFaraway);
        pool_.push_back(cell);
      }
    }
    at = renders_.upper_bound(index);
  }
}
Ref<Node> ScrollRectTable::GetCell(int32_t index) const {
  auto at = renders_.find(index);
  return at == renders_.end() ? nullptr : at->second;
}

float ScrollRectTable::Hidden() const {
  return size_ ? std::max(Indexes() - kBelow - (endIndex() - startIndex()), 0.f) : 0;
}
float ScrollRectTable::scrollbarValue() const {
  const float hidden = Hidden();
  return hidden > 0 ? FromCorner(std::min(startIndex() / hidden, 1.f)) : 1;
}
void ScrollRectTable::ShowOnBar() {
  if (!scrollbar) return;
  scrollbar->SetPart(1 - Hidden() / std::max(Indexes(), 1.f));
  scrollbar->SetValue(scrollbarValue());
}
void ScrollRectTable::OnBar(float value) {
  // How many indexes are hidden is known only after scrolling there, so this approaches the value in steps.
  for (int i = 0; i < 5 && !moving && std::abs(value - scrollbarValue()) > 1e-5f; ++i)
    ShowAt(Hidden() * FromCorner(value), 0);
}

void ScrollRectTable::OnAfterFrame(float) {
  if (dragging()) {
    const float pull = Along(scroll_->Pull()), most = std::clamp(m_Elastic, 0.f, 0.5f) * View().x + kSame;
    pulled_ = pull > most ? 1 : pull < -most ? -1 : 0;
    if (pulled_ > 0 && !std::exchange(toldFront_, true)) onDragFront();
    if (pulled_ < 0 && !std::exchange(toldBack_, true)) onDragBack();
  }
  // Unused cells are deactivated only while the list is at rest. Otherwise scrolling would switch them on and off all
  // the time.
  if (std::exchange(moved_, false)) return;
  for (auto& cell : pool_)
    if (cell) cell->SetActive(false);
}
void ScrollRectTable::OnDragEnded(const Touch&) {
  toldFront_ = toldBack_ = false;
  const int pulled = std::exchange(pulled_, 0);
  if (pulled > 0) onEndDragFront();
  if (pulled < 0) onEndDragBack();
}
