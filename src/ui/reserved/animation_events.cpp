/*
 * Connects the calls in animation clips with callbacks in one table that all receivers share. A
 * receiver attaches itself to the animator of its node when it is created, but looks up the name
 * only when a clip calls, so callbacks may be added later.
 */
#include "ui/reserved/animation_events.h"

#include <map>
#include <string>

using namespace engine;

GAME_COMPONENT(AnimationEventReceiver);

namespace {
// Created on first use, so it is ready even for callbacks that are added while other statics are
// being initialized.
auto& Callbacks() {
  static std::map<std::string, Callback<void()>, std::less<>> callbacks;
  return callbacks;
}
}  // namespace

void AnimationEventReceiver::AddCallback(std::string_view name, Callback<void()> callback) {
  Callbacks()[std::string(name)] = std::move(callback);
}
void AnimationEventReceiver::RemoveCallback(std::string_view name) { Callbacks().erase(std::string(name)); }
void AnimationEventReceiver::OnCreated() {
  if (auto animator = node()->Get<Animator>()) animator->Called.Add({this, &AnimationEventReceiver::OnCalled});
}
void AnimationEventReceiver::OnCalled(std::string_view call, std::string_view text) {
  if (call != "OnAnimationEvent") return;
  if (auto known = Callbacks().find(text); known != Callbacks().end()) known->second();
}
