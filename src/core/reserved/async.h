#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <utility>

#include "engine/object/guard.h"

// Work on its own thread, whose results are handed to the main thread.
class AsyncTaskBase {
 public:
  virtual ~AsyncTaskBase() = default;
  bool IsFinished() const;  // true once the thread has ended
  virtual void OnTaskFinished() = 0;

 protected:
  friend class ThreadDispatcher;
  std::shared_ptr<void> thread_;
};

// Passes each result to the continuation, in order. The results of a repeated task wait until there is a continuation.
template <class T>
class AsyncTask : public AsyncTaskBase {
 public:
  using Result = std::conditional_t<std::is_void_v<T>, bool, T>;
  using Continuation = std::conditional_t<std::is_void_v<T>, std::function<void()>, std::function<void(Result)>>;
  ~AsyncTask() override { thread_ = nullptr; }  // waits for the current run, which still writes to this object
  template <class F>
  void ContinueInMainThread(F next) {  // `next` may omit the result; a Callback isn't called once its owner is gone
    if constexpr (std::is_constructible_v<Continuation, F>)
      next_ = std::move(next);
    else
      next_ = [next = std::move(next)](Result) { next(); };
  }

  void Keep(Result result) {  // called on the worker thread
    std::lock_guard hold(lock_);
    results_.push_back(std::move(result));
  }
  void OnTaskFinished() override {
    while (next_) {
      std::unique_lock hold(lock_);
      if (results_.empty()) return;
      Result result = std::move(results_.front());
      results_.pop_front();
      hold.unlock();
      Continuation next = std::exchange(next_, nullptr);
      const engine::Guard back([&] {
        if (!next_) next_ = std::move(next);  // `next` may have set another one
      });
      if constexpr (std::is_void_v<T>)
        next();
      else
        next(std::move(result));
    }
  }

 private:
  Continuation next_;
  std::mutex lock_;
  std::deque<Result> results_;
};

// Checks all tasks once per frame. Main thread only.
class ThreadDispatcher {
 public:
  static void Start(std::shared_ptr<AsyncTaskBase> task, std::function<void()> work);
  static void StartRepeated(const std::string& name, std::shared_ptr<AsyncTaskBase> task, int pauseMs,
                            std::function<void()> work);
  static std::shared_ptr<AsyncTaskBase> GetBackgroundTask(const std::string& name);
  static bool HasBackgroundTask(const std::string& name) { return bool(GetBackgroundTask(name)); }
  static void Reset();  // no further run begins, and no more results are delivered
};

namespace Async {

std::mutex& GetLock(const std::string& key);  // one mutex per key; never destroyed

template <class T>
std::function<void()> Work(AsyncTask<T>* task, std::function<T()> run) {
  return [task, run = std::move(run)] {
    if constexpr (std::is_void_v<T>)
      run(), task->Keep(true);
    else
      task->Keep(run());
  };
}
// Runs once. Set the continuation immediately, because a result without one is lost. If `run` throws, the exception is
// logged and there is no result.
template <class F, class T = std::invoke_result_t<F>>
std::shared_ptr<AsyncTask<T>> Run(F run) {
  auto task = std::make_shared<AsyncTask<T>>();
  ThreadDispatcher::Start(task, Work<T>(task.get(), std::move(run)));
  return task;
}
// Runs repeatedly, with a pause after each run. If there is already a task with this name, returns that one; throws if
// its results have another type.
template <class F, class T = std::invoke_result_t<F>>
std::shared_ptr<AsyncTask<T>> RunInBackground(const std::string& name, int pauseMs, F run) {
  if (auto known = ThreadDispatcher::GetBackgroundTask(name)) {
    if (auto same = std::dynamic_pointer_cast<AsyncTask<T>>(known)) return same;
    throw std::logic_error("Cannot find requested generic AsyncTask with name " + name);
  }
  auto task = std::make_shared<AsyncTask<T>>();
  ThreadDispatcher::StartRepeated(name, task, pauseMs, Work<T>(task.get(), std::move(run)));
  return task;
}

}  // namespace Async
