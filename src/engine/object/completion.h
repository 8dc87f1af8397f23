#pragma once
#include <memory>
#include <optional>
#include <utility>
#include <vector>
#include "engine/object/task.h"

namespace engine {

// A value that will be known later: tasks co_await it, and Set() resumes them. Copies share the same value. If the last
// copy is destroyed before there is a value, the waiting tasks resume with a default one.
template <class T>
class Completion {
 public:
  Completion() : state_(std::make_shared<State>()) {}
  bool IsSet() const { return state_->value.has_value(); }
  // Sets the value and resumes the waiting tasks, inside this call or, while objects are being deleted, in the next
  // frame. Later calls are ignored.
  void Set(T value) const {
    if (IsSet()) return;
    auto state = state_;
    state->value = static_cast<T&&>(value);
    auto waiting = static_cast<std::vector<Waiting>&&>(state->waiting);
    state->waiting.clear();
    for (auto& w : waiting)
      if (detail::Lives(w.life)) {
        *w.answer = state;  // keeps the value until the task has read it
        w.task->Next().resume();
      }
  }

  struct Awaiter;
  Awaiter operator co_await() const { return {state_}; }

 private:
  struct State;
  struct Waiting {
    LifeId life;
    TaskBase* task;
    std::shared_ptr<State>* answer;  // Awaiter::state of that task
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
    std::shared_ptr<State> state;  // null while the task waits, so that waiting doesn't keep the shared state alive
    bool await_ready() const { return state->value.has_value(); }
    template <class P>
    void await_suspend(std::coroutine_handle<P> h) {
      TaskBase& task = h.promise();
      const auto asked = std::move(state);
      asked->waiting.push_back({task.Life(), &task, &state});
    }
    T await_resume() { return state ? *state->value : T(); }
  };
};

}  // namespace engine
