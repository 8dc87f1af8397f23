#pragma once
#include <coroutine>
#include <exception>
#include <source_location>
#include "engine/object/object.h"

namespace engine {

template <class T = void>
class Task;

// What every running task has in common. A task belongs to the object whose method it is and ends with it.
class TaskBase {
 public:
  TaskBase() : life_(detail::BeginLife()) {}
  explicit TaskBase(const Object& owner);
  TaskBase(const TaskBase&) = delete;
  ~TaskBase();

  LifeId Life() const { return life_; }
  std::suspend_never initial_suspend(std::source_location where = std::source_location::current()) noexcept {
    where_ = where;
    return {};
  }
  void unhandled_exception() { error_ = std::current_exception(); }
  // The place to go on after this task or a wait is over: nowhere when the object has gone meanwhile.
  // While objects are deleted nobody goes on, since he may end what he belongs to: his turn comes with the next frame.
  std::coroutine_handle<> Next();
  bool MayGoOn() const { return !IsStopped() && (!owner_.slot || detail::Lives(owner_)); }
  void End();  // destroys the frame where it waits; whoever awaits it goes on with an empty answer

 protected:
  struct Final {
    bool await_ready() noexcept { return false; }
    template <class P>
    std::coroutine_handle<> await_suspend(std::coroutine_handle<P> h) noexcept {
      return h.promise().Finish();
    }
    void await_resume() noexcept {}
  };
  std::coroutine_handle<> Finish() noexcept;

 private:
  friend class TaskHandle;
  friend class RunningTask;
  friend void Bury();
  friend void ResumeNextFrame(TaskBase& task);
  friend void FrameCame(TaskBase& task);
  static void EndStopped();
  void Stop();
  bool IsStopped() const;  // or what it is a part of
  void Unlink();
  void LogError() const;
  std::coroutine_handle<> self_;
  class TaskHandle* handle_ = nullptr;  // who can still ask for the answer
  TaskBase* waiter_ = nullptr;
  LifeId life_;
  LifeId owner_;
  bool stopped_ = false;
  bool done_ = false;
  bool by_hand_ = false;  // frames don't move it on, its handle does
  bool waits_for_frame_ = false;
  TaskBase* next_ = nullptr;  // the other tasks of the same object
  TaskBase** previous_ = nullptr;
  std::exception_ptr error_;
  std::source_location where_;
};

// Looks at a task that runs on alone.
class RunningTask {
 public:
  RunningTask() = default;
  explicit RunningTask(TaskBase* task) : task_(task), life_(task->Life()) {}
  explicit operator bool() const { return detail::Lives(life_) && !task_->done_; }
  void Stop() const {
    if (*this) task_->Stop();
  }

 private:
  TaskBase* task_ = nullptr;
  LifeId life_;
};

// The caller's end of a task.
class TaskHandle {
 public:
  TaskHandle(TaskHandle&& o) noexcept : task_(o.task_) {
    o.task_ = nullptr;
    if (task_) task_->handle_ = this;
  }
  TaskHandle& operator=(TaskHandle&&) = delete;
  ~TaskHandle() { Drop(); }
  // Lets the task run on alone. What it throws is logged.
  RunningTask Forget();
  // The task ends where it waits, or at its next wait when it is the one that asks.
  void Stop() {
    if (!Done()) task_->Stop();
  }
  bool Done() const { return !task_ || task_->done_; }
  // Takes the task from the frames: where it waits for the next one, this call moves it on. Other waits take their own
  // time, and so do tasks that it awaits. False once it has ended.
  bool Step();

 protected:
  TaskHandle(TaskBase* task, std::coroutine_handle<> self) : task_(task) {
    task->self_ = self;
    task->handle_ = this;
  }
  void SetWaiter(TaskBase* waiter) { task_->waiter_ = waiter; }
  void Rethrow();  // the task's exception, if there is one
  TaskBase* task_;

 private:
  friend class TaskBase;
  void Drop();
};

namespace detail {
template <class T>
struct Answer {
  void return_value(T v) { value = static_cast<T&&>(v); }
  T value{};
};
template <>
struct Answer<void> {
  void return_void() {}
};
}  // namespace detail

template <class T>
class [[nodiscard]] Task : public TaskHandle {
 public:
  struct promise_type : TaskBase, detail::Answer<T> {
    promise_type() = default;
    template <class... A>
    promise_type(const Object& owner, A&&...) : TaskBase(owner) {}
    Task get_return_object() { return Task(this); }
    Final final_suspend() noexcept { return {}; }
  };
  struct Awaiter {
    Task& task;
    bool await_ready() const { return task.Done(); }
    template <class P>
    void await_suspend(std::coroutine_handle<P> h) {
      task.SetWaiter(&h.promise());
    }
    T await_resume() {
      if (!task.task_) return T();
      task.Rethrow();
      if constexpr (!std::is_void_v<T>) return static_cast<T&&>(static_cast<promise_type*>(task.task_)->value);
    }
  };
  Awaiter operator co_await() { return {*this}; }

 private:
  explicit Task(promise_type* p) : TaskHandle(p, std::coroutine_handle<promise_type>::from_promise(*p)) {}
};

// Waits of the main loop. The task goes on in the frame's Waits part, or at its end.
void ResumeAfter(double seconds, TaskBase& task);      // game time
void ResumeAfterReal(double seconds, TaskBase& task);  // real time
void ResumeNextFrame(TaskBase& task);
void ResumeEndOfFrame(TaskBase& task);
void ResumeAfterStep(TaskBase& task);
void ResumeWhen(bool (*ready)(void*), void* context, TaskBase& task);  // asked once a frame

namespace detail {
struct Waits {
  bool await_ready() const { return false; }
  void await_resume() {}
};
}  // namespace detail

// Game time: stands still while the time scale is 0.
struct Seconds : detail::Waits {
  double seconds;
  explicit Seconds(double s) : seconds(s) {}
  template <class P>
  void await_suspend(std::coroutine_handle<P> h) {
    ResumeAfter(seconds, h.promise());
  }
};
// Real time, whatever the time scale.
struct Milliseconds : detail::Waits {
  double milliseconds;
  explicit Milliseconds(double ms) : milliseconds(ms) {}
  template <class P>
  void await_suspend(std::coroutine_handle<P> h) {
    ResumeAfterReal(milliseconds / 1000, h.promise());
  }
};
struct NextFrame : detail::Waits {
  template <class P>
  void await_suspend(std::coroutine_handle<P> h) {
    ResumeNextFrame(h.promise());
  }
};
// Until the next physics step is done: maybe within this frame, and not at all while the time scale is 0.
struct PhysicsStep : detail::Waits {
  template <class P>
  void await_suspend(std::coroutine_handle<P> h) {
    ResumeAfterStep(h.promise());
  }
};
struct EndOfFrame : detail::Waits {
  template <class P>
  void await_suspend(std::coroutine_handle<P> h) {
    ResumeEndOfFrame(h.promise());
  }
};
// Until a condition holds: tested at once, then once a frame.
template <class F>
struct Until {
  F condition;
  bool await_ready() { return condition(); }
  template <class P>
  void await_suspend(std::coroutine_handle<P> h) {
    ResumeWhen([](void* self) -> bool { return static_cast<Until*>(self)->condition(); }, this, h.promise());
  }
  void await_resume() {}
};
template <class F>
Until(F) -> Until<F>;

namespace detail {
template <class A>  // std::string_view and its like
concept BorrowsText = requires { typename A::traits_type; } && !requires { typename A::allocator_type; };
template <class A>
constexpr bool kOutlivesCall =
    !std::is_reference_v<A> && !BorrowsText<A> && (!std::is_pointer_v<A> || std::is_same_v<A, const char*>);
template <class A>
constexpr bool kMayBeSelf = false;
template <class A>
  requires(sizeof(A) > 0)  // a lambda is incomplete while its body is compiled
constexpr bool kMayBeSelf<A&> = std::is_convertible_v<A*, const Object*>;
template <class... A>
constexpr bool kSafeArguments = true;
template <class First, class... Rest>
constexpr bool kSafeArguments<First, Rest...> =
    (kOutlivesCall<First> || kMayBeSelf<First>) && (kOutlivesCall<Rest> && ...);
}  // namespace detail

}  // namespace engine

template <class T, class... A>
struct std::coroutine_traits<engine::Task<T>, A...> {
  static_assert(
      engine::detail::kSafeArguments<A...>,
      "A task is a method of an Object or a free function, never a lambda, and takes its arguments by value.");
  using promise_type = typename engine::Task<T>::promise_type;
};
