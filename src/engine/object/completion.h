#pragma once
#include <memory>
#include <optional>
#include <vector>
#include "engine/object/task.h"

namespace engine {

// An answer that comes later: tasks await it, somebody sets it once. Copies share the same answer. When the last copy
// goes without an answer, those who still wait go on with an empty one.
template <class T>
class Completion {
 public:
  Completion() : state_(std::make_shared<State>()) {}
  bool IsSet() const { return state_->value.has_value(); }
  // The first answer counts; later ones are ignored. Whoever waits goes on at once, inside this call.
  void Set(T value) const {
    if (IsSet()) return;
    auto state = state_;
    state->value = static_cast<T&&>(value);
    auto waiting = static_cast<std::vector<Waiting>&&>(state->waiting);
    state->waiting.clear();
    for (auto& w : waiting)
      if (detail::Lives(w.life)) w.task->Next().resume();
  }

  struct Awaiter;
  Awaiter operator co_await() const { return {state_}; }

 private:
  struct Waiting {
    LifeId life;
    TaskBase* task;
  };
  struct State {
    std::optional<T> value;
    std::vector<Waiting> waiting;
    ~State() {
      for (auto& w : waiting)
        if (detail::Lives(w.life)) ResumeNextFrame(*w.task);
    }
  };
  std::shared_ptr<State> state_;

 public:
  struct Awaiter {
    // Weak while it waits: the waiting task alone does not keep the question open.
    std::shared_ptr<State> state;
    std::weak_ptr<State> waited = {};
    bool await_ready() const { return state->value.has_value(); }
    template <class P>
    void await_suspend(std::coroutine_handle<P> h) {
      TaskBase& task = h.promise();
      state->waiting.push_back({task.Life(), &task});
      waited = state;
      state = nullptr;
    }
    T await_resume() {
      auto s = state ? state : waited.lock();
      return s && s->value ? *s->value : T();
    }
  };
};

}  // namespace engine
