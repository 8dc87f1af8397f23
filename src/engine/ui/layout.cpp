#include "engine/ui/layout.h"

#include <algorithm>

#include "engine/data/sort.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"

namespace engine {

GAME_COMPONENT(LayoutElement);
GAME_COMPONENT(Flow);
GAME_COMPONENT(Grid);
GAME_COMPONENT(SizeFitter);

bool ParseSetting(std::string_view text, Align& align) {
  if (text == "left" || text == "top" || text == "start")
    align = Align::Start;
  else if (text == "right" || text == "bottom" || text == "end")
    align = Align::End;
  else if (text == "middle" || text == "center")
    align = Align::Middle;
  else
    return false;
  return true;
}

namespace {

constexpr int kMostRounds = 8;  // enough for groups within groups; a layout that needs more would never settle

struct Pending {
  std::vector<Ref<LayoutGroup>> groups;
  std::vector<Ref<SizeFitter>> fitters;
  const Component* atWork = nullptr;  // being laid out now, so it ignores the changes that it causes
  bool updating = false;
  static Pending& Get() {
    static auto* pending = [] {
      AtStage(Stage::Layout, "layout", &UpdateLayout);
      detail::updateLayout = &UpdateLayout;
      return new Pending;
    }();
    return *pending;
  }
};

int Depth(const Node* node) {
  int depth = 0;
  for (; node; node = node->Parent()) ++depth;
  return depth;
}
// Empties the list and returns the components that still exist, the topmost first.
template <class T>
std::vector<Ref<T>> TakeByDepth(std::vector<Ref<T>>& list) {
  std::vector<std::pair<int, Ref<T>>> sorted;
  for (auto& c : list)
    if (c) sorted.emplace_back(Depth(c->node()), c);
  list.clear();
  StableSort(sorted, [](auto& a, auto& b) { return a.first < b.first; });
  std::vector<Ref<T>> taken;
  for (auto& [depth, c] : sorted) taken.push_back(c);
  return taken;
}

Vec2 PreferredSizeOf(const Node& node) {
  Vec2 preferred{-1, -1};
  for (auto& c : node.Components()) {
    if (!c->Enabled()) continue;
    if (auto* provider = dynamic_cast<SizeProvider*>(c.get())) {
      Vec2 own = provider->PreferredSize();
      preferred = {std::max(preferred.x, own.x), std::max(preferred.y, own.y)};
    }
  }
  if (auto element = node.Get<LayoutElement>()) {
    if ((*element->wished).x >= 0) preferred.x = (*element->wished).x;
    if ((*element->wished).y >= 0) preferred.y = (*element->wished).y;
  }
  return preferred;
}
float Start(Align align, float room) { return align == Align::Start ? 0 : align == Align::End ? room : room / 2; }

// Makes a row, column or grid smaller while its children need more room than its rectangle has:
//   <Row name="Items" size="800 200" add="ShrinkToFit"/>
// A grid also needs `columns`. Not for groups within other groups, which would see its larger rectangle.
class ShrinkToFit final : public Component {
 public:
  void Fit(const LayoutGroup& group) {
    UIRect& rect = *node()->Rectangle();
    const Vec2 room = rect.Size() * now, wanted = group.PreferredSize();
    const float scale = std::min({1.f, room.x / std::max(wanted.x, 1.f), room.y / std::max(wanted.y, 1.f)});
    if (std::abs(scale - now) < 1e-4f) return;
    node()->SetScale(node()->Scale() * (scale / now));
    rect.SetSize(room / scale);  // so that it still covers the same area
    now = scale;
  }
  Setting<float> now{1};  // how much smaller it is at present; a setting, so that copies of the node know it, too
};
GAME_COMPONENT(ShrinkToFit);

}  // namespace

void LayoutElement::OnEnabled() { LayoutGroup::Changed(*node()); }

void LayoutGroup::OnAttached() {
  RectOf(node()).group_ = this;
  RequestLayout();
}
void LayoutGroup::OnDetached() {
  if (UIRect* rect = node()->Rectangle(); rect && rect->group_ == this) rect->group_ = nullptr;
}
void LayoutGroup::RequestLayout() {
  auto& pending = Pending::Get();
  if (pending_ || pending.atWork == this) return;
  pending_ = detail::layoutPending = true;
  pending.groups.push_back(this);
}
void LayoutGroup::Changed(Node& node) {
  if (node.Rectangle() && node.Rectangle()->fitter_) node.Rectangle()->fitter_->RequestLayout();
  // A changed child may change the preferred size of its group, so the groups around that are laid out again, too.
  for (Node* at = node.Parent(); at && at->Rectangle() && at->Rectangle()->group_; at = at->Parent()) {
    // The fitter runs even if the group itself has resized the child: a text with another width needs another height.
    if (at->Rectangle()->fitter_) at->Rectangle()->fitter_->RequestLayout();
    if (Pending::Get().atWork == at->Rectangle()->group_) return;
    at->Rectangle()->group_->RequestLayout();
  }
}

std::vector<Ref<Node>> LayoutGroup::Waiting() {
  std::vector<Ref<Node>> waiting;
  for (auto& group : Pending::Get().groups)
    if (group) waiting.emplace_back(group->node());
  return waiting;
}

void SizeFitter::OnAttached() {
  RectOf(node()).fitter_ = this;
  RequestLayout();
}
void SizeFitter::OnDetached() {
  if (UIRect* rect = node()->Rectangle(); rect && rect->fitter_ == this) rect->fitter_ = nullptr;
}
void SizeFitter::RequestLayout() {
  auto& pending = Pending::Get();
  if (pending_ || pending.atWork == this) return;
  pending_ = detail::layoutPending = true;
  pending.fitters.push_back(this);
}
void SizeFitter::Fit() {
  UIRect* rect = node()->Rectangle();
  if (!rect) return;
  Vec2 preferred = PreferredSizeOf(*node()), size = rect->size_;
  if (auto element = node()->Get<LayoutElement>())
    preferred = {std::max(preferred.x, (*element->least).x), std::max(preferred.y, (*element->least).y)};
  rect->SetSize({width && preferred.x >= 0 ? preferred.x : size.x, height && preferred.y >= 0 ? preferred.y : size.y});
}

// Sizes are found from the innermost nodes outwards, positions from the outermost inwards. New sizes may change the
// preferred sizes of the children, so this repeats until nothing changes any more.
void UpdateLayout() {
  auto& pending = Pending::Get();
  if (pending.updating || !detail::layoutPending) return;
  pending.updating = true;
  auto run = [&](auto& component, auto work) {
    if (!component) return;
    component->pending_ = false;
    if (!component->Enabled()) return;
    pending.atWork = component.get();
    Guarded(component->Kind().name, work);
    pending.atWork = nullptr;
  };
  for (int round = 0; round < kMostRounds && !(pending.groups.empty() && pending.fitters.empty()); ++round) {
    auto fitters = TakeByDepth(pending.fitters);
    for (size_t i = fitters.size(); i-- > 0;) run(fitters[i], [&] { fitters[i]->Fit(); });
    for (auto& group : TakeByDepth(pending.groups))
      run(group, [&] {
        if (auto shrink = group->node()->Get<ShrinkToFit>()) shrink->Fit(*group);
        group->Place();
      });
  }
  for (auto& group : pending.groups)
    if (group) group->pending_ = false;
  for (auto& fitter : pending.fitters)
    if (fitter) fitter->pending_ = false;
  pending.groups.clear();
  pending.fitters.clear();
  detail::layoutPending = false;
  pending.updating = false;
}

std::vector<LayoutGroup::Item> LayoutGroup::Items() const {
  std::vector<Item> items;
  for (auto& child : node()->Children()) {
    if (!child->ActiveSelf() || !child->Rectangle()) continue;
    auto element = child->Get<LayoutElement>();
    if (element && *element->ignore) continue;
    Item item{child->Rectangle(), child->Rectangle()->size_, {}, {}};
    if (element) {
      Vec2 preferred = *element->wished, least = *element->least, share = *element->share;
      item.size = {preferred.x >= 0 ? preferred.x : item.size.x, preferred.y >= 0 ? preferred.y : item.size.y};
      item.size = {std::max(item.size.x, least.x), std::max(item.size.y, least.y)};
      item.share = {std::max(share.x, 0.f), std::max(share.y, 0.f)};
      item.own = {std::max({preferred.x, least.x, 0.f}), std::max({preferred.y, least.y, 0.f})};
    }
    items.push_back(item);
  }
  return items;
}
Vec2 LayoutGroup::Room() const {
  Vec2 size = node()->Rectangle() ? node()->Rectangle()->size_ : Vec2();
  return size - Vec2{left + right, top + bottom};
}
void LayoutGroup::PutAt(UIRect& rect, Vec2 corner, Vec2 size) {
  Vec2 pivot = rect.Pivot();
  rect.Set({0, 1}, {0, 1}, pivot, {corner.x + size.x * pivot.x, -corner.y - size.y * (1 - pivot.y)}, size);
}

Vec2 Flow::PreferredSize() const {
  Vec2 all;
  auto items = Items();
  for (auto& item : items) {
    // On an axis on which the group sizes its children, their present size doesn't matter, only their preferred one.
    Vec2 size = item.size, preferred = grow || fill ? PreferredSizeOf(*item.rect->node()) : Vec2{-1, -1};
    if ((*column ? *fill : *grow) && preferred.x >= 0) size.x = preferred.x;
    if ((*column ? *grow : *fill) && preferred.y >= 0) size.y = preferred.y;
    if (column)
      all = {std::max(all.x, size.x), all.y + size.y};
    else
      all = {all.x + size.x, std::max(all.y, size.y)};
  }
  float gaps = items.empty() ? 0 : float(items.size() - 1);
  (*column ? all.y : all.x) += gaps * (*column ? (*gap).y : (*gap).x);
  return all + Vec2{left + right, top + bottom};
}
void Flow::Place() {
  auto items = Items();
  if (items.empty()) return;
  if (reversed) std::reverse(items.begin(), items.end());
  Vec2 room = Room();
  auto along = [this](Vec2& v) -> float& { return column ? v.y : v.x; };
  auto breadth = [this](Vec2& v) -> float& { return column ? v.x : v.y; };
  if (*most > 0) along(room) = std::min(along(room), *most);
  Vec2 gaps = *gap;
  float leftOver = along(room) - along(gaps) * float(items.size() - 1), shares = 0;
  for (auto& item : items) {
    if (grow && along(item.share) == 0) along(item.share) = 1;
    if (along(item.share) > 0) along(item.size) = along(item.own);
    if (fill) breadth(item.size) = breadth(room);
    leftOver -= along(item.size);
    shares += along(item.share);
  }
  if (shares > 0 && leftOver > 0)
    for (auto& item : items) along(item.size) += leftOver * along(item.share) / shares;
  Vec2 pen{left, top};
  if (shares == 0) along(pen) += Start(column ? down : across, leftOver);
  for (auto& item : items) {
    Vec2 at = pen;
    breadth(at) += Start(column ? across : down, breadth(room) - breadth(item.size));
    PutAt(*item.rect, at, item.size);
    along(pen) += along(item.size) + along(gaps);
  }
}

int32_t Grid::ColumnCount() const {
  if (*columns > 0) return columns;
  float step = (*cell).x + (*gap).x;
  return step > 0 ? std::max(1, int32_t((Room().x + (*gap).x + 0.01f) / step)) : 1;
}
Vec2 Grid::PreferredSize() const {
  auto count = int32_t(Items().size()), inRow = std::min(ColumnCount(), std::max(count, 1));
  int32_t rows = (count + inRow - 1) / inRow;
  Vec2 step = *cell + *gap;
  return Vec2{step.x * float(inRow), step.y * float(rows)} - (count ? *gap : Vec2()) + Vec2{left + right, top + bottom};
}
void Grid::Place() {
  auto items = Items();
  Vec2 room = Room(), step = *cell + *gap;
  auto count = int32_t(items.size()), inRow = ColumnCount(), rows = (count + inRow - 1) / inRow;
  if (!count) return;
  int32_t widest = std::min(inRow, count);
  Vec2 all = Vec2{step.x * float(widest), step.y * float(rows)} - *gap;
  Vec2 from{left + Start(across, room.x - all.x), top + Start(down, room.y - all.y)};
  for (int32_t i = 0; i < count; ++i) {
    int32_t row = i / inRow, inThis = std::min(inRow, count - row * inRow);
    float shift = Start(last, step.x * float(widest - inThis));
    PutAt(*items[size_t(i)].rect, from + Vec2{shift + step.x * float(i % inRow), step.y * float(row)}, cell);
  }
}

}  // namespace engine
