#include "core/sub_system_manager.h"

#include <algorithm>

#include "engine/object/log.h"

using engine::Guarded;

engine::Task<bool> SubSystem::DelayCareDestory(int millisecondsDelay) {
  co_await engine::Milliseconds(millisecondsDelay);
  co_return !destory;
}

bool SubSystemManager::AddGroup(std::string_view name) {
  for (auto& group : groups_)
    if (group.name == name) {
      engine::Log("SubSystemManager AddGroup failed, manager has already contains group of name: " + std::string(name));
      return false;
    }
  groups_.push_back({std::string(name), {}});
  currentGroup_ = groups_.size() - 1;
  return true;
}

size_t SubSystemManager::FindGroup(std::string_view name) {
  if (name.empty()) return currentGroup_;
  auto known = std::find_if(groups_.begin(), groups_.end(), [&](auto& g) { return g.name == name; });
  if (known != groups_.end()) return size_t(known - groups_.begin());
  AddGroup(name);
  return currentGroup_;
}
void SubSystemManager::File(size_t group, Entry entry) {
  groups_[group].subSystems.push_back(std::move(entry));
  currentGroup_ = group;
}

namespace {
// Calls every one that is in the list when the pass begins; more may join meanwhile.
template <class List, class I, class... A>
void CallAll(const List& list, void (I::*call)(A...), A... arguments) {
  for (size_t i = 0, count = list.size(); i < count; ++i) {
    auto [object, name] = list[i];
    Guarded(name, [&] { (object->*call)(arguments...); });
  }
}
}  // namespace

void SubSystemManager::Start() {
  // Subsystems may register more while they start: those are started in the same walk.
  for (size_t g = 0; g < groups_.size(); ++g)
    for (size_t i = 0; i < groups_[g].subSystems.size(); ++i)
      if (Entry entry = groups_[g].subSystems[i]; entry.start) Guarded(entry.name, [&] { entry.start->Start(); });
}
void SubSystemManager::Update(float deltaTime) { CallAll(updateList_, &IUpdatable::Update, deltaTime); }
void SubSystemManager::LateUpdate(float deltaTime) { CallAll(lateUpdateList_, &ILateUpdatable::LateUpdate, deltaTime); }
void SubSystemManager::FixedUpdate(float deltaTime) {
  CallAll(fixedUpdateList_, &IFixedUpdatable::FixedUpdate, deltaTime);
}
void SubSystemManager::OnApplicationPause(bool pauseStatus) {
  CallAll(appPauseList_, &IOnApplicationPause::OnApplicationPause, pauseStatus);
}

void SubSystemManager::Release() {
  updateList_.clear();
  lateUpdateList_.clear();
  fixedUpdateList_.clear();
  appPauseList_.clear();
  for (size_t g = groups_.size(); g-- > 0;)
    for (size_t i = groups_[g].subSystems.size(); i-- > 0;) {
      Entry entry = groups_[g].subSystems[i];
      if (entry.initable) Guarded(entry.name, [&] { entry.initable->Release(); });
      entry.system->destory = true;
    }
  groups_.clear();
  currentGroup_ = kNoGroup;
}
