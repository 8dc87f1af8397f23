#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include "engine/object/reserved/timer.h"

// Thins out calls that come in bursts, by key, from any thread and without waiting for frames. A delayed action runs on
// the timers' thread: what touches the game goes through engine::Post, or through DelayActionManager from the start.
class DelayAction {
 public:
  using Action = std::function<void()>;
  // Runs actions on the thread to which it belongs.
  class Invoker {
   public:
    virtual ~Invoker() = default;
    virtual bool InvokeRequired() const = 0;  // the calling thread is another one
    virtual void Invoke(const Action& action) = 0;
  };

  // Once the calls have stopped for that time: the action of the first one. The time is the first one's, too.
  static void Debounce(const std::string& key, int32_t timeMs, Action action,
                       std::shared_ptr<Invoker> invoker = nullptr);
  // At once, in this call; further ones within that time are dropped.
  static void Throttle(const std::string& key, int32_t timeMs, const Action& action,
                       std::shared_ptr<Invoker> invoker = nullptr);
  static void InvokeAction(const Action& action, const std::shared_ptr<Invoker>& invoker);
};
