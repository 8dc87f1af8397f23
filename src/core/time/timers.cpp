#include "core/time/timers.h"

#include <algorithm>

#include "engine/object/log.h"
#include "engine/object/loop.h"

constexpr float kBetweenLooks = 0.1f;

// The object may be created on any thread, but TimerManager belongs to the main thread.
KeyedDelays::KeyedDelays() {
  engine::Post([this] {
    auto& timers = TimerManager::Instance();
    timers.AddDelegate({&timers, [this](float delta) { Tick(delta); }});
  });
}

void KeyedDelays::Set(const std::string& key, int32_t milliseconds, std::function<void()> action) {
  std::lock_guard hold(lock_);
  std::erase_if(delays_, [&](auto& delay) { return delay.key == key; });
  delays_.push_back({key, milliseconds / 1000.0, -1, std::move(action)});
}
bool KeyedDelays::Has(const std::string& key) {
  std::lock_guard hold(lock_);
  return std::any_of(delays_.begin(), delays_.end(), [&](auto& delay) { return delay.key == key; });
}

void KeyedDelays::Tick(float delta) {
  std::vector<Delay> due;
  {
    std::lock_guard hold(lock_);
    const double now = engine::Time().realNow;
    for (auto& delay : delays_)
      if (delay.due < 0) delay.due = now + delay.seconds;
    if (passed_ < kBetweenLooks) {
      passed_ += delta;
      return;
    }
    passed_ = 0;
    // Remove them before they run, because an action may set its own key again, and so that none runs twice if another
    // one throws.
    for (auto& delay : delays_)
      if (delay.due <= now) due.push_back(delay);
    std::erase_if(delays_, [&](auto& delay) { return delay.due <= now; });
  }
  for (auto& delay : due)
    if (delay.action) engine::Guarded(delay.key, delay.action);
}

void DelayActionManager::DebounceInMainThread(const std::string& key, int32_t timeMs, std::function<void()> action) {
  if (!action || key.empty()) return;
  if (timeMs < 1) return action();
  delays_.Set(key, timeMs, std::move(action));
}

void SingleActionManager::ExecuteOnceInFreezeTime(const std::string& key, int32_t freezeTime,
                                                  const std::function<void()>& action) {
  if (!action || key.empty()) return;
  if (frozen_.Has(key)) return engine::Log("SingleActionManager: Task is frozen: key " + key);
  action();
  if (freezeTime > 0) frozen_.Set(key, freezeTime, nullptr);
}
