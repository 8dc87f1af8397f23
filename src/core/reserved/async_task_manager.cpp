#include "core/reserved/async_task_manager.h"

#include "engine/object/log.h"

constexpr float kLongestIdle = 300;

void AsyncTaskManager::AddTask(std::unique_ptr<AsyncWork> work) {
  {
    std::lock_guard hold(lock_);
    tasks_.push_back(std::move(work));
    idle_ = 0;
  }
  if (!thread_.joinable()) thread_ = std::jthread([this](std::stop_token stop) { Run(stop); });
  wake_.notify_one();
}
void AsyncTaskManager::StopThread() {
  thread_ = {};  // asks the thread to end and waits for it
}

void AsyncTaskManager::Run(std::stop_token stop) {
  while (true) {
    std::unique_lock hold(lock_);
    if (!wake_.wait(hold, stop, [&] { return !tasks_.empty(); }) || stop.stop_requested()) return;
    auto work = std::move(tasks_.front());
    tasks_.pop_front();
    busy_ = true;
    hold.unlock();
    try {
      work->Execute();
    } catch (...) {
      work->exception = std::current_exception();
    }
    hold.lock();
    busy_ = false;
    finished_.push_back(std::move(work));
  }
}

void AsyncTaskManager::OnFrame(float delta) {
  std::unique_ptr<AsyncWork> work;
  {
    std::lock_guard hold(lock_);
    if (!finished_.empty()) {
      work = std::move(finished_.front());
      finished_.pop_front();
    }
    idle_ = work || busy_ || !tasks_.empty() ? 0 : idle_ + delta;
  }
  if (work) engine::Guarded("after background work", [&] { work->OnFinish(); });
  if (idle_ >= kLongestIdle && thread_.joinable()) StopThread();
}
