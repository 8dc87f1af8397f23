#include "engine/scene/component.h"

#include <algorithm>
#include <map>
#include <string>
#include <utility>

#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/scene/node.h"

namespace engine {

// Calls the hooks of all running components in each frame, in the order in which they were enabled.
class ComponentPasses {
 public:
  static ComponentPasses& Get() {
    static auto* passes = new ComponentPasses;
    return *passes;
  }
  ComponentPasses() {
    AtStage(Stage::Start, "start hooks", [] { Get().Start(); });
    AtStage(Stage::Physics, "physics hooks", [] { Get().physics_.Call(&Component::OnPhysics, Time().fixedDelta); });
    AtStage(Stage::Frame, "frame hooks", [] { Get().frame_.Call(&Component::OnFrame, Time().delta); });
    AtStage(Stage::AfterFrame, "after-frame hooks",
            [] { Get().afterFrame_.Call(&Component::OnAfterFrame, Time().delta); });
  }
  void Add(Component* c) {
    if (!c->started_) starting_.push_back(c);
    if (c->kind_->physics) physics_.Add(c);
    if (c->kind_->frame) frame_.Add(c);
    if (c->kind_->afterFrame) afterFrame_.Add(c);
  }
  void Remove(Component* c) {
    if (c->kind_->physics) physics_.Remove(c);
    if (c->kind_->frame) frame_.Remove(c);
    if (c->kind_->afterFrame) afterFrame_.Remove(c);
  }

 private:
  class List {
   public:
    void Add(Component* c) { all_.push_back(c); }
    void Remove(Component* c) {
      auto at = std::find(all_.begin(), all_.end(), c);
      if (at != all_.end()) *at = nullptr, ++holes_;
    }
    void Call(void (Component::*hook)(float), float delta) {
      for (size_t i = 0, n = all_.size(); i < n; ++i)
        if (Component* c = all_[i]; c && c->started_) Guarded(c->kind_->name, [&] { (c->*hook)(delta); });
      if (holes_) std::erase(all_, nullptr), holes_ = 0;
    }

   private:
    std::vector<Component*> all_;
    size_t holes_ = 0;
  };
  void Start() {
    for (size_t i = 0; i < starting_.size(); ++i) {  // starting one may add more
      Ref<Component> c = starting_[i];
      if (!c || c->started_ || !c->running_) continue;
      c->started_ = true;
      Guarded(c->kind_->name, [&] { c->OnStarted(); });
    }
    starting_.clear();
  }
  std::vector<Ref<Component>> starting_;
  List physics_, frame_, afterFrame_;
};

void Component::SetEnabled(bool enabled) {
  enabled_ = enabled;
  Refresh();
}
void Component::Refresh() {
  if (!node_ || over_ || node_->ended_) return;  // hooks may try to enable what is being destroyed
  bool active = node_->Active();
  if (active && !created_) {
    created_ = true;
    Guarded(kind_->name, [&] { OnCreated(); });
  }
  bool run = node_->Active() && enabled_ && created_ && !over_;
  if (run == running_) return;
  running_ = run;
  if (run) {
    ComponentPasses::Get().Add(this);
    Guarded(kind_->name, [&] { OnEnabled(); });
  } else {
    ComponentPasses::Get().Remove(this);
    Guarded(kind_->name, [&] { OnDisabled(); });
  }
}
void Component::Destroyed() {
  if (std::exchange(over_, true)) return;
  if (running_) {
    running_ = false;
    ComponentPasses::Get().Remove(this);
    Guarded(kind_->name, [&] { OnDisabled(); });
  }
  if (created_) Guarded(kind_->name, [&] { OnDestroyed(); });
  Guarded(kind_->name, [&] { OnDetached(); });
}

namespace {
auto& Kinds() {
  static auto* kinds = new std::map<std::string, const ComponentKind*, std::less<>>;
  return *kinds;
}
}  // namespace

void detail::RegisterComponent(const ComponentKind& kind) {
  if (Kinds().emplace(kind.name, &kind).first->second != &kind)
    LogFault("two components are called " + std::string(kind.name));
}
const ComponentKind* FindComponentKind(std::string_view name) {
  auto found = Kinds().find(name);
  return found == Kinds().end() ? nullptr : found->second;
}
const Field* FindSetting(const ComponentKind& kind, std::string_view name) {
  for (auto& field : *kind.settings()) {
    std::string_view own = field.name;
    if (own.ends_with('_')) own.remove_suffix(1);
    if (own == name) return &field;
  }
  return nullptr;
}

}  // namespace engine
