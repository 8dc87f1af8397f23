#pragma once
#include <memory>
#include <optional>
#include <utility>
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
  // The first answer counts; later ones are ignored. Whoever waits goes on at once, inside this call; while objects are
  // deleted, with the next frame.
  void Set(T value) const {
    if (IsSet()) return;
    auto state = state_;
    state->value = static_cast<T&&>(value);
    auto waiting = static_cast<std::vector<Waiting>&&>(state->waiting);
    state->waiting.clear();
    for (auto& w : waiting)
      if (detail::Lives(w.life)) {
        *w.answer = state;  // else it could be gone by his turn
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
    std::shared_ptr<State>* answer;  // in his awaiter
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
    std::shared_ptr<State> state;  // none while it waits: the waiting task alone does not keep the question open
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
