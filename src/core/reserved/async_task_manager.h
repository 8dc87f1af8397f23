#pragma once
#include <condition_variable>
#include <deque>
#include <exception>
#include <memory>
#include <mutex>
#include <thread>
#include "core/manager.h"

enum class AsyncTaskPriority : int32_t { Low, Normal, High };

// A piece of work for the worker thread of AsyncTaskManager.
class AsyncWork {
 public:
  virtual ~AsyncWork() = default;
  virtual void Execute() = 0;    // called on the worker thread
  virtual void OnFinish() {}     // called on the main thread
  std::exception_ptr exception;  // what Execute threw
  // For information only: the thread ignores both and works in the order of AddTask.
  virtual AsyncTaskPriority Priority() const { return AsyncTaskPriority::Normal; }
  virtual bool ThreadSafe() const { return true; }
};

// Executes the pieces one after the other on one thread, and finishes one per frame on the main thread. The thread ends
// after five minutes without work.
class AsyncTaskManager : public Manager<AsyncTaskManager> {
 public:
  ~AsyncTaskManager() override { StopThread(); }
  void AddTask(std::unique_ptr<AsyncWork> work);
  void StopThread();  // waits for the current piece; the others resume with the next AddTask
  void OnFrame(float delta) override;

 private:
  void Run(std::stop_token stop);
  std::mutex lock_;
  std::condition_variable_any wake_;
  std::deque<std::unique_ptr<AsyncWork>> tasks_, finished_;
  bool busy_ = false;
  float idle_ = 0;
  std::jthread thread_;
};
