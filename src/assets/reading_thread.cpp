#include "assets/reading_thread.h"

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>

#include "engine/object/log.h"
#include "engine/object/loop.h"

namespace {

struct Job {
  std::function<void()> work, then;
};

class Worker {
 public:
  Worker() : thread_([this](std::stop_token stop) { Run(stop); }) {}
  void Add(std::shared_ptr<Job> job) {
    {
      std::lock_guard lock(mutex_);
      jobs_.push_back(std::move(job));
    }
    more_.notify_one();
  }

 private:
  void Run(std::stop_token stop) {
    std::unique_lock lock(mutex_);
    while (more_.wait(lock, stop, [&] { return !jobs_.empty(); })) {
      auto job = std::move(jobs_.front());
      jobs_.pop_front();
      lock.unlock();
      engine::Guarded("files", job->work);
      engine::Post([job = std::move(job)] { job->then(); });
      lock.lock();
    }
  }
  std::mutex mutex_;
  std::condition_variable_any more_;
  std::deque<std::shared_ptr<Job>> jobs_;
  std::jthread thread_;  // last member, because the thread uses all the others
};

}  // namespace

void RunOnReadThread(std::function<void()> work, std::function<void()> then) {
  static Worker reader;
  reader.Add(std::make_shared<Job>(std::move(work), std::move(then)));
}
void RunOnWriteThread(std::function<void()> work, std::function<void()> then) {
  static Worker writer;
  writer.Add(std::make_shared<Job>(std::move(work), std::move(then)));
}
