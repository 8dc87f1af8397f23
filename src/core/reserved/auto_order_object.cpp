#include "core/reserved/auto_order_object.h"

#include <algorithm>

#include "engine/data/numbers.h"
#include "engine/object/log.h"

using namespace engine;

GAME_COMPONENT(AutoOrderObject);
GAME_COMPONENT(AutoOrderObjectOffset);

constexpr float kOrdersAFloor = 10000, kOrdersAUnit = 200;

static bool IsGroup(const Ref<Drawable>& drawn) { return dynamic_cast<SortingGroup*>(drawn.get()); }

int32_t AutoOrderObject::ComputeOrder() const {
// Round after each step, so that two objects at the same height are ordered alike on all machines.
#pragma STDC FP_CONTRACT OFF
  return ToInteger<int32_t>(float(*_floorLayer) * kOrdersAFloor -
                            (node()->WorldPosition().y + _floorHeight) * kOrdersAUnit);
}

void AutoOrderObject::OnCreated() { CalculatePosition(true); }
void AutoOrderObject::OnStarted() {
  Ref<AutoOrderObject> parent = *_parent;
  if (parent && !std::ranges::count(parent->children_, Ref<AutoOrderObject>(this))) {  // set in the template
    _parent = nullptr;
    SetParent(parent);
  }
  updatePosition();
}
void AutoOrderObject::OnAfterFrame(float) {
  if (autoUpdate) updatePosition();
}
void AutoOrderObject::OnDestroyed() {
  for (auto& child : std::exchange(children_, {}))
    if (child) {
      child->_parent = nullptr;
      child->updatePosition();
    }
  RemoveFromParent();
}

void AutoOrderObject::CalculatePosition(bool updateRenderer) {
  if (updateRenderer) {
    drawn_.clear();
    node()->CollectBelow(drawn_);
  }
  updatePosition();
}
void AutoOrderObject::updatePosition() {
  if (*_parent) return;
  const int32_t order = sortingOrder_ ? sortingOrder_ : ComputeOrder();
  setSortingOrder(order);
  for (auto& child : children_)
    if (child) child->setSortingOrder(order);
}
void AutoOrderObject::setSortingOrder(int32_t sortingOrder) {
  for (auto& drawn : drawn_) {
    if (!drawn) continue;
    auto offset = drawn->node()->Get<AutoOrderObjectOffset>();
    drawn->order = sortingOrder + (offset ? offset->LayerOffsetSum() : 0);
  }
}

void AutoOrderObject::SetParent(Ref<AutoOrderObject> parent) {
  if (Ref<AutoOrderObject> known = *_parent) {
    if (parent && known != parent)
      Log("set parent repeated, old:" + known->node()->Name() + ", new:" + parent->node()->Name());
    return;
  }
  if (!parent) return;
  _parent = parent;
  // updatePosition doesn't reach the children of children, so take the parent's current order here.
  auto& drawn = parent->drawn_;
  auto first = std::find_if(drawn.begin(), drawn.end(), &IsGroup);
  if (first == drawn.end()) first = drawn.begin();
  if (first != drawn.end() && *first) setSortingOrder((*first)->order);
  parent->children_.push_back(this);
  parent->updatePosition();
}
void AutoOrderObject::RemoveFromParent() {
  Ref<AutoOrderObject> parent = *_parent;
  if (!parent) return;
  _parent = nullptr;
  std::erase(parent->children_, Ref<AutoOrderObject>(this));
  parent->updatePosition();
  sortingOrder_ = 0;
}
void AutoOrderObject::SetSortingOrder(int32_t sortingOrder) {
  sortingOrder_ = sortingOrder;
  updatePosition();
}
void AutoOrderObject::setLayer(int32_t layer) {
  _floorLayer = layer;
  updatePosition();
}
void AutoOrderObject::SetOffset(int32_t offset) {
  for (auto& drawn : drawn_)
    if (IsGroup(drawn))
      if (auto own = drawn->node()->Get<AutoOrderObjectOffset>()) own->SetLayerOffsetDelta(offset);
  updatePosition();
}

void AutoOrderObjectOffset::OnCreated() { node()->GetOrAdd<SortingGroup>(); }
