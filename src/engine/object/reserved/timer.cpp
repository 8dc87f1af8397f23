#include "engine/object/reserved/timer.h"

#include <chrono>
#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>

#include "engine/object/log.h"

namespace engine {
namespace {

using Moment = std::chrono::steady_clock::time_point;

class Timers {
 public:
  static Timers& Get() {
    static auto* timers = new Timers;  // lives as long as the process
    return *timers;
  }
  TimerId Start(double milliseconds, std::function<void()> work) {
    auto wait = std::chrono::duration<double, std::milli>(milliseconds);
    auto due = std::chrono::steady_clock::now() + std::chrono::duration_cast<std::chrono::nanoseconds>(wait);
    std::lock_guard hold(lock_);
    waiting_.emplace(std::pair(due, ++last_), std::move(work));
    due_[last_] = due;
    changed_.notify_one();
    return last_;
  }
  bool Stop(TimerId id) {
    std::function<void()> work;  // destroyed after the lock is released, since its destructor may do anything
    std::lock_guard hold(lock_);
    auto due = due_.find(id);
    if (due == due_.end()) return false;
    auto at = waiting_.find({due->second, id});
    work.swap(at->second);
    waiting_.erase(at);
    due_.erase(due);
    return true;
  }

 private:
  Timers() {
    std::thread([this] { Run(); }).detach();
  }
  void Run() {
    std::unique_lock hold(lock_);
    while (true) {
      if (waiting_.empty()) {
        changed_.wait(hold);
        continue;
      }
      auto [due, id] = waiting_.begin()->first;
      if (std::chrono::steady_clock::now() < due) {
        changed_.wait_until(hold, due);
        continue;
      }
      auto work = std::move(waiting_.begin()->second);
      waiting_.erase(waiting_.begin());
      due_.erase(id);
      hold.unlock();
      Guarded("a timer", work);
      work = nullptr;
      hold.lock();
    }
  }

  std::mutex lock_;
  std::condition_variable changed_;
  std::map<std::pair<Moment, TimerId>, std::function<void()>> waiting_;
  std::map<TimerId, Moment> due_;
  TimerId last_ = 0;
};

}  // namespace

TimerId StartTimer(double milliseconds, std::function<void()> work) {
  return Timers::Get().Start(milliseconds, std::move(work));
}
bool StopTimer(TimerId id) { return Timers::Get().Stop(id); }

}  // namespace engine
