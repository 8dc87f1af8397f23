#include "ui/lists/table_view.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/object/guard.h"
#include "engine/object/loop.h"
#include "engine/ui/layout.h"

using namespace engine;

GAME_COMPONENT(TableViewCell);
GAME_COMPONENT(TableView);

namespace {

constexpr float kMovingCheck = 0.2f;  // seconds between checks whether the list still moves
constexpr float kPageDrag = 0.3f;     // of a page: shorter drags don't change the page
constexpr float kPageSmoothing = 4;

// The duration of a slide over this many cells. `far`: seconds per cell for long slides.
float SlideSeconds(int32_t steps, float far) { return float(steps) * (steps <= 3 ? 0.3f : steps <= 6 ? 0.2f : far); }

}  // namespace

void TableView::Bind() {
  if (scroll_) return;
  scroll_ = node()->Get<ScrollView>();
  vertical_ = scroll_->vertical;
  Node* content = scroll_->Content();
  UIRect& rect = RectOf(content);
  // If the content is stretched across the scroll direction, it keeps its margins.
  const Vec2 size = rect.Size(), spans = rect.AnchorMax() - rect.AnchorMin(), margins = rect.SizeDelta() * spans;
  if (vertical_)
    rect.Set({0, 1}, {1, 1}, {0.5f, 1}, {}, {margins.x, size.y});
  else
    rect.Set({0, 0}, {0, 1}, {0, 0.5f}, {}, {size.x, margins.y});
  // The table places its cells itself.
  if (auto group = content->Get<LayoutGroup>()) group->SetEnabled(false);
  if (auto fitter = content->Get<SizeFitter>()) fitter->SetEnabled(false);
  scroll_->Moved.Add({this, &TableView::OnScrolled});
  scroll_->DragBegun.Add({this, &TableView::OnDragBegun});
  scroll_->DragEnded.Add({this, &TableView::OnDragEnded});
}
void TableView::Init(Source source) {
  Bind();
  source_ = std::move(source);
}

std::string TableView::Identifier(int32_t index) const {
  return source_.identifierOfIndex ? source_.identifierOfIndex(index) : std::string();
}
void TableView::ScrollEnable(bool enable) { scroll_->wheel = enable ? 60.f : 0.f; }
float TableView::Distance() const {
  Vec2 at = Content().AnchoredPosition();
  return vertical_ ? at.y : -at.x;
}
void TableView::SetDistance(float distance) {
  Vec2 at = Content().AnchoredPosition();
  Content().SetAnchoredPosition(vertical_ ? Vec2{at.x, distance} : Vec2{-distance, at.y});
}
float TableView::ViewLength() const { return vertical_ ? OwnSize().y : OwnSize().x; }

void TableView::LayOut() {
  rects_.assign(size_t(numberOfCells_), {});
  Vec2 own = OwnSize();
  float at = vertical_ ? 0 : *AppendWidthAdStart, last = 0;
  for (int32_t i = 0; i < numberOfCells_; ++i) {
    last = source_.sizeOfIndex(i);
    rects_[size_t(i)] = vertical_ ? Rect{0, at, own.x, last} : Rect{at, 0, last, own.y};
    at += last;
  }
  if (vertical_ && source_.centralized && at < own.y) {
    float from = (own.y - last * float(numberOfCells_)) / 2;
    for (int32_t i = 0; i < numberOfCells_; ++i) rects_[size_t(i)] = {0, from + float(i) * last, own.x, last};
    at = own.y;
  }
  Vec2 delta = Content().SizeDelta();
  Content().SetSizeDelta(vertical_ ? Vec2{delta.x, at} : Vec2{at, delta.y});
}

void TableView::ReloadData(ReloadType type, int32_t startIndex, bool indexAtCenter, bool clearCell) {
  if (!source_.numberOfCells) return;
  if (filling_ || !node()->Active()) {
    if (!again_ || type != ReloadType::Keep) again_ = {type, startIndex, indexAtCenter, clearCell};
    again_->clearCell |= clearCell;
    return;
  }
  if (type != ReloadType::Keep) {
    slide_.Kill();
    scroll_->Stop();
  }
  // The pool is a stack, so cells are pooled in reverse. Each cell that stays visible is then reused at its old place,
  // where a finger may be on it.
  for (auto& [name, group] : groups_) {
    for (auto at = group.shown.rbegin(); at != group.shown.rend(); ++at)
      if (at->second) group.pool.push_back(at->second);
    group.shown.clear();
  }
  if (clearCell) {
    groups_.clear();
    DestroyChildren(scroll_->Content());
  }
  numberOfCells_ = source_.numberOfCells();
  LayOut();
  minVisibleIndex_ = std::max(IndexAt(Distance()) - 1, 0);
  maxVisibleIndex_ = std::min(IndexAt(Distance() + ViewLength()) + 1, numberOfCells_ - 1);
  switch (type) {
    case ReloadType::Start:
      SetDistance(-ViewLength());
      break;
    case ReloadType::ScrollTo: {
      int32_t target = indexAtCenter ? Centered(startIndex) : startIndex;
      if (target >= 0 && target < numberOfCells_) {
        Rect& r = rects_[size_t(target)];
        SetDistance(vertical_ ? r.y : r.x - *AppendWidthAdStart);
      }
      break;
    }
    case ReloadType::ScrollToCorrection:
      SetDistance(CorrectedDistance(startIndex));
      break;
    case ReloadType::Keep:
      break;
  }
  // Marks all cells as not shown, so that every visible one is filled again.
  minVisibleIndex_ = 0;
  maxVisibleIndex_ = -1;
  for (auto& copy : {minFloatingCell_, maxFloatingCell_}) FillFloating(copy);
  OnScrolled({});
  for (auto& [name, group] : groups_)
    for (auto& cell : group.pool)
      if (cell) cell->node()->SetActive(false);
}

int32_t TableView::Centered(int32_t index) const {
  return std::clamp(index - std::abs(maxVisibleIndex_ - minVisibleIndex_) / 2, 0, std::max(numberOfCells_ - 1, 0));
}
float TableView::CorrectedDistance(int32_t index) const {
  if (index < 0 || index >= numberOfCells_) return 0;
  const Rect& r = rects_[size_t(index)];
  float length = vertical_ ? Content().Size().y : Content().Size().x, view = ViewLength();
  float middle = vertical_ ? r.y + r.height / 2 : r.x + r.width / 2;
  return std::max(std::min(middle - view / 2, length - view), 0.f);
}

// Returns the cell at this distance. A boundary belongs to the later cell.
int32_t TableView::IndexAt(float distance) const {
  auto start = [this](const Rect& r) { return vertical_ ? r.y : r.x; };
  auto after =
      std::upper_bound(rects_.begin(), rects_.end(), distance, [&](float d, const Rect& r) { return d < start(r); });
  return std::max(int32_t(after - rects_.begin()) - 1, 0);
}

void TableView::OnScrolled(Vec2) {
  if (!numberOfCells_ || !source_.numberOfCells) return;
  if (source_.numberOfCells() != numberOfCells_) return ReloadData();  // the number of rows has changed
  float at = Distance();
  ShowRange(std::max(IndexAt(at) - 1, 0), std::min(IndexAt(at + ViewLength()) + 1, numberOfCells_ - 1));
  if (floatingIndex_ || onCellsFading) ShowFloating();
  if (ArcCell) ShowArc();
  if (source_.onCellMove)
    for (int32_t i = minVisibleIndex_; i <= maxVisibleIndex_; ++i)
      if (auto cell = GetCell(i)) source_.onCellMove(cell, i);
}
void TableView::ShowRange(int32_t first, int32_t last) {
  int32_t oldFirst = minVisibleIndex_, oldLast = maxVisibleIndex_;
  if (first == oldFirst && last == oldLast) return;
  minVisibleIndex_ = first;
  maxVisibleIndex_ = last;
  // Cells are released first, so that the new ones can reuse them.
  for (int32_t i = oldFirst; i <= oldLast; ++i)
    if (i < first || i > last) ReleaseCell(i);
  for (int32_t i = first; i <= last; ++i)
    if (i < oldFirst || i > oldLast) AddCell(i);
}
void TableView::AddCell(int32_t index) {
  auto& group = groups_[Identifier(index)];
  if (group.shown.contains(index)) return;
  auto cell = source_.transformOfIndex(index);
  if (!cell) return;
  PlaceCell(*cell, index);
  Fill(cell, index);
  group.shown[index] = cell;
  cell->node()->SetActive(true);
}
void TableView::Fill(Ref<TableViewCell> cell, int32_t index) {
  ++filling_;
  Guard filled([this] { --filling_; });
  source_.onInitCell(cell, index);
}
void TableView::ReleaseCell(int32_t index) {
  auto group = groups_.find(Identifier(index));
  if (group == groups_.end()) return;
  auto shown = group->second.shown.find(index);
  if (shown == group->second.shown.end()) return;
  if (shown->second) {
    shown->second->node()->SetActive(false);
    group->second.pool.push_back(shown->second);
  }
  group->second.shown.erase(shown);
}
void TableView::PlaceCell(TableViewCell& cell, int32_t index) {
  Node* content = scroll_->Content();
  if (cell.node()->Parent() != content) cell.node()->SetParent(content);
  cell.node()->SetScale(1);
  const Rect& r = rects_[size_t(index)];
  UIRect& rect = RectOf(cell.node());
  Vec2 size = rect.Size();
  if (vertical_)
    rect.Set({0, 1}, {1, 1}, {0.5f, 0.5f}, {0, -r.y - r.height / 2}, {0, size.y});
  else
    rect.Set({0, 0.5f}, {0, 0.5f}, {0.5f, 0.5f}, {r.x + r.width / 2, 0}, size);
}

Ref<TableViewCell> TableView::DequeueReusabelCell(int32_t index) {
  auto group = groups_.find(Identifier(index));
  while (group != groups_.end() && !group->second.pool.empty()) {
    auto cell = group->second.pool.back();
    group->second.pool.pop_back();
    if (cell) return cell;
  }
  return nullptr;
}
Ref<TableViewCell> TableView::GetCell(int32_t index) const {
  auto group = groups_.find(Identifier(index));
  if (group == groups_.end()) return nullptr;
  auto shown = group->second.shown.find(index);
  return shown == group->second.shown.end() ? nullptr : shown->second;
}
std::vector<Ref<TableViewCell>> TableView::GetVisibleCells() const {
  std::vector<Ref<TableViewCell>> cells;
  for (int32_t i = minVisibleIndex_; i <= maxVisibleIndex_; ++i) cells.push_back(GetCell(i));
  return cells;
}

void TableView::OnPhysics(float delta) {
  checkTime_ += delta;
  if (!scroll_ || checkTime_ <= kMovingCheck) return;
  checkTime_ = 0;
  Vec2 now = Content().AnchoredPosition();
  bool moved = (now - lastContentPos_).Length() >= 1e-5f;
  lastContentPos_ = now;
  if (moving_ && !moved) source_.onStopMove();
  moving_ = moved;
}

// --- sliding

void TableView::Slide(float to, float seconds, Callback<void()> finished) {
  slide_.Kill();
  ScrollEnable(false);
  autoMoving_ = true;
  scroll_->Stop();
  Vec2 at = Content().AnchoredPosition(), target = vertical_ ? Vec2{at.x, to} : Vec2{-to, at.y};
  slide_ = Change(&Content(), &UIRect::AnchoredPosition, &UIRect::SetAnchoredPosition, target, seconds)
               .SetDelay(0.1f)
               .SetEase(Ease::InSine)
               .OnKill(finished);
}
void TableView::ScrollToTargetIndex(int32_t current, int32_t target, Callback<void()> finished) {
  if (!numberOfCells_) return finished();
  const Rect& r = rects_[size_t(Centered(target))];
  Slide(vertical_ ? r.y : r.x, SlideSeconds(std::abs(target - current), 0.05f), finished);
}
void TableView::ScrollToTargetIndexCorrection(int32_t current, int32_t target, Callback<void()> finished) {
  Slide(CorrectedDistance(target), SlideSeconds(std::abs(target - current), 0.05f), finished);
}

void TableView::MoveCellToTargetIndex(int32_t from, int32_t to, Callback<void()> callback) {
  lift_.Kill();
  auto cell = GetCell(from);
  if (from == to || !cell || to < 0 || to >= numberOfCells_) return callback();
  // The cell itself moves, above the others. Until the reload it belongs to no row, so scrolling doesn't release it.
  move_ = {cell, Identifier(from), callback};
  groups_[move_.kind].shown.erase(from);
  const float seconds = SlideSeconds(std::abs(to - from), 0.1f);
  const Rect& r = rects_[size_t(to)];
  UIRect& rect = cell->RectTrans();
  Slide(rects_[size_t(Centered(to))].y, seconds, nullptr);
  Sequence lift;
  lift.Append(ScaleTo(cell->node(), 1.03f, 0.1f))
      .Append(Change(&rect, &UIRect::AnchoredPosition, &UIRect::SetAnchoredPosition,
                     Vec2{rect.AnchoredPosition().x, -r.y - r.height / 2}, seconds)
                  .SetEase(Ease::InSine))
      .Append(ScaleTo(cell->node(), 1.f, 0.1f));
  lift_ = lift.OnUpdate({this, &TableView::KeepAbove}).OnKill({this, &TableView::OnMoved});
}
void TableView::KeepAbove() {
  if (move_.cell) move_.cell->node()->SetLast();
}
void TableView::OnMoved() {
  auto [cell, kind, callback] = std::exchange(move_, {});
  if (cell) groups_[kind].pool.push_back(cell);
  autoMoving_ = false;
  ReloadData(ReloadType::Keep);
  ScrollEnable(true);
  callback();
}

// Calls back later, because the callback may access the list, which is just being destroyed.
void TableView::OnDestroyed() {
  if (move_.callback) Post(std::move(move_.callback));
}

// --- pages

int32_t TableView::PageAt(float normalized) const {
  return std::clamp(int32_t(std::lround(normalized * float(numberOfCells_ - 1))), 0, std::max(numberOfCells_ - 1, 0));
}
void TableView::OnDragBegun(const Touch&) {
  slide_.Kill();
  if (!PageScroll) return;
  dragFrom_ = scroll_->Normalized().x;
  if (!paging_) currentPage_ = PageAt(dragFrom_);
  paging_ = false;
}
void TableView::OnDragEnded(const Touch&) {
  if (PageScroll) {
    float delta = scroll_->Normalized().x - dragFrom_;
    int32_t step = std::abs(delta) * float(numberOfCells_) < kPageDrag ? 0 : delta >= 0 ? 1 : -1;
    GlideToPage();  // back to the current page, unless GotoPage changes it
    GotoPage(currentPage_ + step);
  }
  if (scroll_->Normalized().y < 0) OnPullDelegate(true);
}
void TableView::GotoPage(int32_t index) {
  if (index == currentPage_ || index < 0 || index >= numberOfCells_) return;
  currentPage_ = index;
  GlideToPage();
  onPageChanged(index);
}
void TableView::GlideToPage() {
  pageTime_ = 0;
  paging_ = true;
}
void TableView::OnFrame(float) {
  if (auto again = std::exchange(again_, std::nullopt))
    ReloadData(again->type, again->startIndex, again->indexAtCenter, again->clearCell);
  if (autoMoving_ && !slide_.Alive() && !lift_.Alive()) {  // the player can scroll the list again
    autoMoving_ = false;
    ScrollEnable(true);
    if (floatingIndex_) ShowFloating();
  }
  if (!paging_ || scroll_->Dragging()) return;
  pageTime_ += Time().realDelta;  // real time, like the scroll view
  float part = std::min(pageTime_ * kPageSmoothing, 1.f);
  float target = numberOfCells_ > 1 ? float(currentPage_) / float(numberOfCells_ - 1) : 0;
  Vec2 at = scroll_->Normalized();
  scroll_->SetNormalized({Lerp(at.x, target, part), at.y});
  paging_ = part < 1;
}

// --- rows that stay in sight, and the arc

void TableView::SetFloatingTransformAndIndex(Callback<Ref<TableViewCell>()> cell, Callback<int32_t()> index) {
  floatingCell_ = cell;
  floatingIndex_ = index;
  scroll_->kind = ScrollKind::Clamped;
}
void TableView::ShowFloating() {
  float from = std::max(Distance(), 0.f), to = from + ViewLength();
  int32_t first = IndexAt(from), last = IndexAt(to);
  auto start = [this](int32_t i) { return vertical_ ? rects_[size_t(i)].y : rects_[size_t(i)].x; };
  auto size = [this](int32_t i) {
    return std::max(vertical_ ? rects_[size_t(i)].height : rects_[size_t(i)].width, 0.01f);
  };
  if (onCellsFading)
    onCellsFading(first, std::clamp(1 - (from - start(first)) / size(first), 0.f, 1.f), last,
                  std::clamp((to - start(last)) / size(last), 0.f, 1.f));
  if (!floatingIndex_ || !floatingCell_) return;
  int32_t index = floatingIndex_();
  bool any = index >= 0 && index < numberOfCells_;
  auto show = [&](Ref<TableViewCell>& copy, bool wanted, float edge) {
    if (wanted && !copy && (copy = floatingCell_())) {
      copy->node()->SetParent(node());
      const Vec2 size{Content().SizeDelta().x, copy->RectTrans().Size().y};  // as wide as the other rows
      constexpr float kInside = 4;                                           // or the list would clip its outline
      copy->RectTrans().Set({0, edge}, {1, edge}, {0.5f, edge}, {0, edge > 0 ? -kInside : kInside}, size);
      FillFloating(copy);
    }
    if (copy) copy->node()->SetActive(wanted && !autoMoving_);
  };
  show(minFloatingCell_, any && start(index) < from, 1);
  show(maxFloatingCell_, any && start(index) + size(index) > to, 0);
}
void TableView::FillFloating(Ref<TableViewCell> copy) {
  int32_t index = floatingIndex_();
  if (copy && index >= 0 && index < numberOfCells_) Fill(copy, index);
}
void TableView::ShowArc() {
  float radius = std::max(OwnSize().x * *ArcRadiusScale, 1.f);
  for (int32_t i = minVisibleIndex_; i <= maxVisibleIndex_; ++i) {
    auto cell = GetCell(i);
    if (!cell) continue;
    const Rect& r = rects_[size_t(i)];
    Vec3 at = node()->ToLocal(scroll_->Content()->ToWorld({r.x + r.width / 2, 0, 0}));
    float away = std::clamp(-at.x, -radius, radius);
    float drop = radius - std::sqrt(radius * radius - away * away);
    cell->node()->SetAngles({0, 0, std::asin(away / radius) * kDegrees});
    cell->RectTrans().SetAnchoredPosition({r.x + r.width / 2, -drop});
  }
}
