#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include "engine/object/reserved/timer.h"

// Debounces and throttles calls by key. May be used on any thread and doesn't depend on frames. A delayed action runs
// on the timers' thread, so it must use engine::Post for everything that touches the game. DelayActionManager runs its
// actions on the main thread instead.
class DelayAction {
 public:
  using Action = std::function<void()>;
  // Runs actions on the thread that it belongs to.
  class Invoker {
   public:
    virtual ~Invoker() = default;
    virtual bool InvokeRequired() const = 0;  // true on any other thread
    virtual void Invoke(const Action& action) = 0;
  };

  // Runs the first call's action once there have been no further calls for the first call's `timeMs`.
  static void Debounce(const std::string& key, int32_t timeMs, Action action,
                       std::shared_ptr<Invoker> invoker = nullptr);
  // Runs the action immediately, during this call. Further calls within this time are ignored.
  static void Throttle(const std::string& key, int32_t timeMs, const Action& action,
                       std::shared_ptr<Invoker> invoker = nullptr);
  static void InvokeAction(const Action& action, const std::shared_ptr<Invoker>& invoker);
};
