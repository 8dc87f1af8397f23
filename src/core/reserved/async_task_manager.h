#pragma once
#include <condition_variable>
#include <deque>
#include <exception>
#include <memory>
#include <mutex>
#include <thread>
#include "core/manager.h"

enum class AsyncTaskPriority : int32_t { Low, Normal, High };

// A piece of work for the thread that all pieces share.
class AsyncWork {
 public:
  virtual ~AsyncWork() = default;
  virtual void Execute() = 0;    // on that thread
  virtual void OnFinish() {}     // on the main thread
  std::exception_ptr exception;  // what Execute threw
  // For those who give out work; the thread takes it as it comes.
  virtual AsyncTaskPriority Priority() const { return AsyncTaskPriority::Normal; }
  virtual bool ThreadSafe() const { return true; }
};

// Works them off one after the other and hands back one a frame. The thread goes after five minutes without work.
class AsyncTaskManager : public Manager<AsyncTaskManager> {
 public:
  ~AsyncTaskManager() override { StopThread(); }
  void AddTask(std::unique_ptr<AsyncWork> work);
  void StopThread();  // after the piece at hand; the rest waits for the next one that is added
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
