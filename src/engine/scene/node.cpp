#include "engine/scene/node.h"

#include <algorithm>

#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"

namespace engine {

void DestroyNodes();

namespace detail {
bool layoutPending = false;
void (*updateLayout)() = nullptr;
void (*rectPlaced)(UIRect&) = nullptr;
}  // namespace detail

namespace {
std::vector<Own<Node>>& Top() {
  static auto* top = new std::vector<Own<Node>>;
  return *top;
}
struct Doomed {
  std::vector<Ref<Node>> nodes;
  std::vector<Ref<Component>> components;
  Doomed() { AtStage(Stage::EndOfFrame, "destruction", &DestroyNodes); }
  static Doomed& Get() {
    static auto* doomed = new Doomed;
    return *doomed;
  }
};
void Settle() {
  if (detail::layoutPending) [[unlikely]]
    detail::updateLayout();
}
}  // namespace

Ref<Node> Node::Make(std::string name, Ref<Node> parent) {
  Doomed::Get();
  auto node = New<Node>();
  Node* made = node.get();
  made->name_ = std::move(name);
  made->parent_ = parent.get();
  if (made->parent_) {
    made->activeInHierarchy_ = made->parent_->activeInHierarchy_;
    made->layer_ = made->parent_->layer_;
    made->ended_ = made->done_ = made->parent_->ended_;
  }
  made->Siblings().push_back(std::move(node));
  return made;
}
const std::vector<Own<Node>>& Node::Roots() { return Top(); }
Node::~Node() = default;

std::vector<Own<Node>>& Node::Siblings() const { return parent_ ? parent_->children_ : Top(); }

void Node::SetLayer(int layer, bool children) {
  layer_ = layer;
  if (children)
    for (auto& child : children_) child->SetLayer(layer, true);
}

void Node::SetActive(bool active) {
  if (active_ == active) return;
  active_ = active;
  RefreshActive();
}
void Node::RefreshActive() {
  bool active = active_ && (!parent_ || parent_->activeInHierarchy_);
  if (active == activeInHierarchy_) return;
  activeInHierarchy_ = active;
  // Hooks may add components and children, or switch this node again.
  for (size_t i = 0; i < components_.size(); ++i) components_[i]->Refresh();
  for (size_t i = 0; i < children_.size();) {
    Node* child = children_[i].get();
    child->RefreshActive();
    i = i < children_.size() && children_[i].get() == child ? i + 1 : 0;  // start again if a hook has moved the child
  }
}

void Node::SetParent(Ref<Node> parent, Keep keep) {
  Node* to = parent.get();
  if (to && to->IsBelow(this)) return LogFault("a node cannot go below itself: " + name_);
  Vec3 at;
  Quat turn;
  Vec3 size;
  if (keep == Keep::World) at = WorldPosition(), turn = WorldRotation(), size = WorldScale();
  auto& from = Siblings();
  auto place = std::find_if(from.begin(), from.end(), [this](auto& n) { return n.get() == this; });
  Own<Node> self = std::move(*place);
  from.erase(place);
  parent_ = to;
  Siblings().push_back(std::move(self));
  if (keep == Keep::World) {
    Vec3 above = parent_ ? parent_->WorldScale() : Vec3{1, 1, 1};
    auto divide = [](float a, float b) { return b == 0 ? 0 : a / b; };
    scale_ = {divide(size.x, above.x), divide(size.y, above.y), divide(size.z, above.z)};
    SetWorldRotation(turn);
    SetWorldPosition(at);
    if (rect_) detail::rectPlaced(*rect_);  // its anchors have another parent now, even if its position is the same
  }
  MarkMoved();
  if (to && to->ended_) return EndComponents();  // a node that is added to a dying tree dies with it
  RefreshActive();
  ParentChanged();
}
void Node::ParentChanged() {
  for (size_t i = 0; i < components_.size(); ++i)
    Guarded(components_[i]->kind_->name, [&] { components_[i]->OnParentChanged(); });
  for (size_t i = 0; i < children_.size(); ++i) children_[i]->ParentChanged();
}

size_t Node::Index() const {
  auto& all = Siblings();
  return size_t(std::find_if(all.begin(), all.end(), [this](auto& n) { return n.get() == this; }) - all.begin());
}
void Node::SetIndex(size_t index) {
  auto& all = Siblings();
  auto from = all.begin() + ptrdiff_t(Index());
  auto to = all.begin() + ptrdiff_t(std::min(index, all.size() - 1));
  if (from < to)
    std::rotate(from, from + 1, to + 1);
  else
    std::rotate(to, from, from + 1);
  // Makes the parent's layout group, if it has one, arrange its children again.
  for (size_t i = 0; rect_ && i < components_.size(); ++i) components_[i]->OnParentChanged();
}
bool Node::IsBelow(const Node* other) const {
  for (const Node* at = this; at; at = at->parent_)
    if (at == other) return true;
  return false;
}

Ref<Node> Node::Find(std::string_view path) const {
  const Node* at = this;
  while (!path.empty()) {
    auto end = path.find('/');
    auto step = path.substr(0, end);
    path = end == path.npos ? std::string_view() : path.substr(end + 1);
    auto found = std::find_if(at->children_.begin(), at->children_.end(), [&](auto& c) { return c->name_ == step; });
    if (found == at->children_.end()) return nullptr;
    at = found->get();
  }
  return const_cast<Node*>(at);
}
Ref<Node> Node::FindDeep(std::string_view name) const {
  for (auto& child : children_) {
    if (child->name_ == name) return child;
    if (auto found = child->FindDeep(name)) return found;
  }
  return nullptr;
}

Component* Node::Add(const ComponentKind& kind) {
  Own<Component> made = kind.make();
  Component* component = made.get();
  component->node_ = this;
  component->kind_ = &kind;
  components_.push_back(std::move(made));
  component->OnAttached();
  component->Refresh();
  return component;
}
void Node::Remove(Ref<Component> component) {
  if (component) Doomed::Get().components.push_back(component);
}

Vec3 Node::Position() const {
  Settle();
  return position_;
}
void Node::SetPosition(Vec3 position) {
  Settle();
  if (position_ == position) return;
  position_ = position;
  MarkMoved();
  if (rect_) detail::rectPlaced(*rect_);
}
void Node::SetRotation(Quat rotation) {
  rotation_ = rotation;
  MarkMoved();
}
void Node::SetScale(Vec3 scale) {
  if (scale_ == scale) return;
  scale_ = scale;
  MarkMoved();
}
void Node::SetPressScale(float factor) {
  if (pressed_ == factor) return;
  pressed_ = factor;
  MarkMoved();
}
// If a node is already marked, so are all nodes below it.
void Node::MarkMoved() {
  if (worldOld_ && moved_) return;
  worldOld_ = moved_ = true;
  for (auto& child : children_) child->MarkMoved();
}
bool Node::TakeMoved() {
  World();
  bool moved = moved_;
  moved_ = false;
  return moved;
}
const Mat4& Node::World() const {
  Settle();
  if (worldOld_) {
    Mat4 own = Mat4::Placement(position_, rotation_, scale_ * pressed_);
    world_ = parent_ ? parent_->World() * own : own;
    worldOld_ = false;
  }
  return world_;
}
Quat Node::WorldRotation() const { return parent_ ? parent_->WorldRotation() * rotation_ : rotation_; }
Vec3 Node::WorldScale() const { return parent_ ? parent_->WorldScale() * scale_ : scale_; }
void Node::SetWorldPosition(Vec3 position) { SetPosition(parent_ ? parent_->ToLocal(position) : position); }
void Node::SetWorldRotation(Quat rotation) {
  SetRotation(parent_ ? parent_->WorldRotation().Inverse() * rotation : rotation);
}

void Node::EndComponents() {
  ended_ = true;
  for (size_t i = 0; i < components_.size(); ++i) components_[i]->Destroyed();
  // Hooks may remove children, which shifts the others, so this repeats until all are done. If a child has begun but
  // isn't done, one of its own hooks is destroying this node: its remaining hooks are called now.
  for (bool any = true; any;) {
    any = false;
    for (size_t i = 0; i < children_.size(); ++i)
      if (!children_[i]->done_) children_[i]->EndComponents(), any = true;
  }
  done_ = true;
}

// Ends the life of everything in the subtree, so that references to it become null at once. Its memory is freed at the
// end of the frame.
void Node::EndLives() {
  for (auto& child : children_) child->EndLives();
  children_.clear();
  components_.clear();
  rect_ = nullptr;
}

void Destroy(Ref<Node> node) {
  if (node) Doomed::Get().nodes.push_back(node);
}
void DestroyNow(Ref<Node> node) {
  if (!node) return;
  node->EndComponents();
  if (!node) return;  // a hook has already destroyed it
  node->EndLives();
  auto& all = node->Siblings();
  all.erase(all.begin() + ptrdiff_t(node->Index()));
}
void DestroyChildren(Ref<Node> node) {
  while (node && node->ChildCount()) {
    Ref<Node> child = node->Child(0);
    child->SetActive(false);
    child->SetParent(nullptr);
    Destroy(child);
  }
}
void DestroyNodes() {
  auto& doomed = Doomed::Get();
  while (!doomed.nodes.empty() || !doomed.components.empty()) {
    auto nodes = std::move(doomed.nodes);
    auto components = std::move(doomed.components);
    doomed.nodes.clear();
    doomed.components.clear();
    for (auto& component : components) {
      if (!component) continue;
      component->Destroyed();
      if (component) std::erase_if(component->node_->components_, [&](auto& c) { return c.get() == component.get(); });
    }
    for (auto& node : nodes) DestroyNow(node);
  }
}
void ClearScene() {
  for (auto& node : Top())
    if (!node->SurvivesScenes()) Destroy(node);
}

namespace {
template <class F>
void CallComponents(const std::vector<Own<Node>>& nodes, const F& tell) {
  for (size_t i = 0; i < nodes.size(); ++i) {
    auto& components = nodes[i]->Components();
    for (size_t c = 0; c < components.size(); ++c)
      if (components[c]->Running()) Guarded(components[c]->Kind().name, [&] { tell(*components[c]); });
    CallComponents(nodes[i]->Children(), tell);
  }
}
}  // namespace
void NotifyFocus(bool focus) {
  CallComponents(Top(), [focus](Component& c) { c.OnFocus(focus); });
}
void NotifyPause(bool paused) {
  Platform::Get().Paused(paused);
  CallComponents(Top(), [paused](Component& c) { c.OnPause(paused); });
  if (paused) Platform::Get().Leaving();
}
void NotifyQuit() {
  Platform::Get().Quitting();
  Platform::Get().Leaving();
}

Node* detail::NodeAt(Node* from, std::string_view path) {
  if (path == ".") return from;
  while (from && path.starts_with("..")) {
    from = from->Parent();
    path.remove_prefix(path.starts_with("../") ? 3 : 2);
  }
  return from ? from->Find(path).get() : nullptr;
}

}  // namespace engine
