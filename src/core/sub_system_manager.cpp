/*
 * Drives registered subsystems through start, updates, pause and release. AddSubSystem files each
 * one in a group, which Start and Release walk, and in a flat list for each update or pause
 * interface it has, which Run walks. Release raises releases_ and empties these lists. Run and
 * Start compare that counter with its value at their beginning, so a release from inside a
 * callback ends their loops.
 */
#include "core/sub_system_manager.h"

#include <algorithm>
#include <utility>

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

// Calls all objects that are in the list when the pass begins. Others may be added during the pass.
template <class I, class... A>
void SubSystemManager::Run(const Pass<I>& pass, void (I::*call)(A...), A... arguments) {
  const int life = releases_;
  // The counter is checked before pass[i] is read, because a release has emptied the list while
  // count still holds the old size.
  for (size_t i = 0, count = pass.size(); i < count && life == releases_; ++i) {
    // Copies the member, since a callback that registers a subsystem can make the vector
    // reallocate.
    auto [object, name] = pass[i];
    Guarded(name, [&] { (object->*call)(arguments...); });
  }
}

void SubSystemManager::Start() {
  // Subsystems may register others while they start. This loop starts those, too.
  const int life = releases_;
  // The sizes are read anew on each turn. The copied Entry shares ownership, so a subsystem
  // outlives its own Start even if that call releases the manager.
  for (size_t g = 0; life == releases_ && g < groups_.size(); ++g)
    for (size_t i = 0; life == releases_ && i < groups_[g].subSystems.size(); ++i)
      if (Entry entry = groups_[g].subSystems[i]; entry.start) Guarded(entry.name, [&] { entry.start->Start(); });
}
void SubSystemManager::Update(float deltaTime) { Run(updateList_, &IUpdatable::Update, deltaTime); }
void SubSystemManager::LateUpdate(float deltaTime) { Run(lateUpdateList_, &ILateUpdatable::LateUpdate, deltaTime); }
void SubSystemManager::FixedUpdate(float deltaTime) { Run(fixedUpdateList_, &IFixedUpdatable::FixedUpdate, deltaTime); }
void SubSystemManager::OnApplicationPause(bool pauseStatus) {
  Run(appPauseList_, &IOnApplicationPause::OnApplicationPause, pauseStatus);
}

void SubSystemManager::Release() {
  ++releases_;
  updateList_.clear();
  lateUpdateList_.clear();
  fixedUpdateList_.clear();
  appPauseList_.clear();
  currentGroup_ = kNoGroup;
  // The local copy also keeps the subsystems alive until the loop ends.
  auto groups = std::exchange(groups_, {});  // a subsystem may call Release again
  for (size_t g = groups.size(); g-- > 0;)
    for (size_t i = groups[g].subSystems.size(); i-- > 0;) {
      Entry& entry = groups[g].subSystems[i];
      if (entry.initable) Guarded(entry.name, [&] { entry.initable->Release(); });
      // Set even if Release() threw, so that a DelayCareDestory that wakes up later returns false.
      entry.system->destory = true;
    }
}
