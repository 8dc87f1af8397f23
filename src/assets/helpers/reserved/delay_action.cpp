#include "assets/helpers/reserved/delay_action.h"

#include <map>
#include <mutex>
#include <set>

namespace {

struct Delayed {
  engine::TimerId timer;
  uint64_t round;  // changes with each restart, so that a timer that was just firing notices that it is outdated
  int32_t timeMs;
  DelayAction::Action action;
  std::shared_ptr<DelayAction::Invoker> invoker;
};
struct Pending {
  std::mutex lock;
  uint64_t rounds = 0;
  std::map<std::string, Delayed> debounced;
  std::set<std::string> throttled;
};
Pending& All() {
  static auto* all = new Pending;  // timers may fire until the process ends
  return *all;
}

void Fire(const std::string& key, uint64_t round) {
  Delayed due;
  {
    std::lock_guard hold(All().lock);
    auto found = All().debounced.find(key);
    if (found == All().debounced.end() || found->second.round != round) return;
    due = std::move(found->second);
    All().debounced.erase(found);
  }
  DelayAction::InvokeAction(due.action, due.invoker);
}

}  // namespace

void DelayAction::Debounce(const std::string& key, int32_t timeMs, Action action, std::shared_ptr<Invoker> invoker) {
  std::lock_guard hold(All().lock);
  auto [entry, first] = All().debounced.try_emplace(key, Delayed{0, 0, timeMs, std::move(action), std::move(invoker)});
  Delayed& delayed = entry->second;
  if (!first) engine::StopTimer(delayed.timer);
  delayed.round = ++All().rounds;
  delayed.timer = engine::StartTimer(delayed.timeMs, [key, round = delayed.round] { Fire(key, round); });
}
void DelayAction::Throttle(const std::string& key, int32_t timeMs, const Action& action,
                           std::shared_ptr<Invoker> invoker) {
  {
    std::lock_guard hold(All().lock);
    if (!All().throttled.insert(key).second) return;
    engine::StartTimer(timeMs, [key] {
      std::lock_guard holdLater(All().lock);
      All().throttled.erase(key);
    });
  }
  InvokeAction(action, invoker);
}
void DelayAction::InvokeAction(const Action& action, const std::shared_ptr<Invoker>& invoker) {
  if (!action) return;
  if (invoker && invoker->InvokeRequired())
    invoker->Invoke(action);
  else
    action();
}
