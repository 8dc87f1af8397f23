#pragma once
#include <coroutine>
#include <exception>
#include <source_location>
#include "engine/object/object.h"

namespace engine {

template <class T = void>
class Task;

// The part that all types of tasks share. A task belongs to the object whose method it is, and ends with it.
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
  // Returns the coroutine to resume once a wait of this task is over: none if the task was stopped or its object is
  // gone. While objects are deleted, the task resumes in the next frame instead, because it might destroy its own
  // object, and itself with it, while it runs.
  std::coroutine_handle<> Next();
  bool MayGoOn() const { return !IsStopped() && (!owner_.slot || detail::Lives(owner_)); }
  void End();  // destroys the coroutine where it waits; a task that awaits it resumes with a default value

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
  friend void FreeRetired();
  friend void ResumeNextFrame(TaskBase& task);
  friend void FrameCame(TaskBase& task);
  static void EndStopped();
  void Stop();
  bool IsStopped() const;  // also true if a task of the same object that awaits this one was stopped
  void Unlink();
  void LogError() const;
  std::coroutine_handle<> self_;
  class TaskHandle* handle_ = nullptr;  // the caller's end; null when nobody can ask for the result any more
  TaskBase* waiter_ = nullptr;
  LifeId life_;
  LifeId owner_;
  bool stopped_ = false;
  bool done_ = false;
  bool byHand_ = false;  // resumed by TaskHandle::Step(), not by frames
  bool waitsForFrame_ = false;
  TaskBase* next_ = nullptr;  // the other tasks of the same object
  TaskBase** previous_ = nullptr;
  std::exception_ptr error_;
  std::source_location where_;
};

// Refers to a detached task: tells whether it still runs, and can stop it.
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
  // Lets the task run on by itself. An exception that it throws is logged.
  RunningTask Detach();
  // Ends the task where it waits: it doesn't resume, and is destroyed at the end of the frame. A task that stops itself
  // runs on until its next wait.
  void Stop() {
    if (!Done()) task_->Stop();
  }
  bool Done() const { return !task_ || task_->done_; }
  // From the first call on, the task no longer resumes by itself when it awaits NextFrame: each call resumes it
  // instead. Its other waits and the tasks that it awaits are not affected. Returns false once the task has ended.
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

// Let the main loop resume a task: in the Waits stage, at the end of the frame, or after a physics step.
void ResumeAfter(double seconds, TaskBase& task);      // game time
void ResumeAfterReal(double seconds, TaskBase& task);  // real time
void ResumeNextFrame(TaskBase& task);
void ResumeEndOfFrame(TaskBase& task);
void ResumeAfterStep(TaskBase& task);
void ResumeWhen(bool (*ready)(void*), void* context, TaskBase& task);  // checked once a frame

namespace detail {
struct Waits {
  bool await_ready() const { return false; }
  void await_resume() {}
};
}  // namespace detail

// Waits in game time, which stands still while the time scale is 0.
struct Seconds : detail::Waits {
  double seconds;
  explicit Seconds(double s) : seconds(s) {}
  template <class P>
  void await_suspend(std::coroutine_handle<P> h) {
    ResumeAfter(seconds, h.promise());
  }
};
// Waits in real time, whatever the time scale.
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
// Waits for the end of the next physics step, maybe within this frame. No steps run while the time scale is 0.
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
// Waits until a condition is true. It is checked at once, then once a frame.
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
