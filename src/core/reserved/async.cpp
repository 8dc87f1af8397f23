#include "core/reserved/async.h"

#include <condition_variable>
#include <map>
#include <thread>
#include <utility>
#include <vector>

#include "core/time/timers.h"
#include "engine/object/log.h"

namespace {

struct Worker {
  std::atomic<bool> ended = false;
  std::mutex lock;
  std::condition_variable_any wake;
  std::jthread thread;  // last member: the thread must end before the others are destroyed
  void Begin(std::function<void()> work, int pauseMs) {
    thread = std::jthread([this, pauseMs, work = std::move(work)](std::stop_token stop) {
      while (!stop.stop_requested()) {
        engine::Guarded("a background task", work);
        if (pauseMs < 0) break;
        std::unique_lock hold(lock);
        wake.wait_for(hold, stop, std::chrono::milliseconds(pauseMs), [] { return false; });
      }
      ended = true;
    });
  }
};

std::vector<std::shared_ptr<AsyncTaskBase>> once;
std::map<std::string, std::shared_ptr<AsyncTaskBase>> repeated;

void Look(float) {
  std::vector<std::shared_ptr<AsyncTaskBase>> finished;
  for (auto& task : once)
    if (task->IsFinished()) finished.push_back(task);
  // Remove them first, so that a continuation that throws isn't called again.
  std::erase_if(once, [&](auto& task) { return std::find(finished.begin(), finished.end(), task) != finished.end(); });
  for (auto& [name, task] : repeated) finished.push_back(task);
  for (auto& task : finished) engine::Guarded("after a background task", [&] { task->OnTaskFinished(); });
}
void LookEveryFrame() {
  static engine::Ref<TimerManager> looking;
  auto& timers = TimerManager::Instance();
  if (looking) return;
  looking = &timers;
  timers.AddDelegate({&timers, &Look});
}

}  // namespace

bool AsyncTaskBase::IsFinished() const { return !thread_ || static_cast<Worker*>(thread_.get())->ended; }

void ThreadDispatcher::Start(std::shared_ptr<AsyncTaskBase> task, std::function<void()> work) {
  LookEveryFrame();
  auto worker = std::make_shared<Worker>();
  task->thread_ = worker;
  once.push_back(std::move(task));
  worker->Begin(std::move(work), -1);
}
void ThreadDispatcher::StartRepeated(const std::string& name, std::shared_ptr<AsyncTaskBase> task, int pauseMs,
                                     std::function<void()> work) {
  LookEveryFrame();
  auto worker = std::make_shared<Worker>();
  task->thread_ = worker;
  repeated.emplace(name, std::move(task));
  worker->Begin(std::move(work), pauseMs);
}
std::shared_ptr<AsyncTaskBase> ThreadDispatcher::GetBackgroundTask(const std::string& name) {
  auto known = repeated.find(name);
  return known == repeated.end() ? nullptr : known->second;
}
void ThreadDispatcher::Reset() {
  for (auto& task : std::exchange(once, {})) task->thread_ = nullptr;
  for (auto& [name, task] : std::exchange(repeated, {})) task->thread_ = nullptr;
}

std::mutex& Async::GetLock(const std::string& key) {
  static std::mutex guard;
  static auto& locks = *new std::map<std::string, std::mutex>;
  std::lock_guard hold(guard);
  return locks[key];
}
