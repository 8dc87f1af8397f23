#pragma once
#include <map>
#include <string>
#include "engine/ui/touch.h"
#include "engine/ui/ui_rect.h"

// Calls a handler when something happens to its node. The names of the events are "OnCreated", "OnStarted",
// "OnEnabled", "OnDisabled", "OnDestroyed", "OnParentChanged", "OnChildrenChanged", "OnSized", "OnEnter" and "OnLeave".
class BehaviourEvent : public engine::Component, public engine::TouchHandler, public engine::SizeListener {
 public:
  void RegisterEvent(std::string name, engine::Callback<void()> handler) {  // replaces an earlier one
    events_[std::move(name)] = std::move(handler);
  }
  void Notify(std::string_view name);

  uint32_t Wants() const override { return kHover; }
  void OnCreated() override { Notify("OnCreated"); }
  void OnStarted() override { Notify("OnStarted"); }
  void OnEnabled() override { Notify("OnEnabled"); }
  void OnDisabled() override { Notify("OnDisabled"); }
  void OnDestroyed() override { Notify("OnDestroyed"); }
  void OnParentChanged() override { Notify("OnParentChanged"); }
  void OnSized() override { Notify("OnSized"); }
  void OnEnter(const engine::Touch&) override { Notify("OnEnter"); }
  void OnLeave(const engine::Touch&) override { Notify("OnLeave"); }
  void OnFrame(float) override;

 private:
  std::map<std::string, engine::Callback<void()>, std::less<>> events_;
  size_t children_ = 0;
};

// Also has "OnFrame" for every frame, and "OnMoveBegin", "OnMove" and "OnMoveEnd" for movements within its parent.
class BehaviourEventEx : public BehaviourEvent {
 public:
  engine::Setting<float> moveEpsilon{0.01f};
  void OnStarted() override;
  void OnFrame(float delta) override;

 private:
  bool isMoving_ = false;
  engine::Vec3 lastPos_;
};
