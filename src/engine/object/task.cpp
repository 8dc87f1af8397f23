#include "engine/object/task.h"

#include <vector>

#include "engine/object/log.h"

namespace engine {
namespace {
struct Stopped {
  LifeId life;
  TaskBase* task;
};
std::vector<Stopped>& StoppedTasks() {
  static auto* stopped = new std::vector<Stopped>;
  return *stopped;
}
}  // namespace

TaskBase::TaskBase(const Object& owner) : life_(detail::BeginLife()), owner_(owner.Life()) {
  auto& head = const_cast<Object&>(owner).tasks_;
  next_ = head;
  previous_ = &head;
  if (next_) next_->previous_ = &next_;
  head = this;
}
TaskBase::~TaskBase() {
  Unlink();
  detail::EndLife(life_.slot);
}
void TaskBase::Unlink() {
  if (!previous_) return;
  *previous_ = next_;
  if (next_) next_->previous_ = previous_;
  previous_ = nullptr;
}
std::coroutine_handle<> TaskBase::Next() const {
  if (stopped_ || (owner_.slot && !detail::Lives(owner_))) return std::noop_coroutine();
  return self_;
}
std::coroutine_handle<> TaskBase::Finish() noexcept {
  done_ = true;
  Unlink();
  auto next = waiter_ ? waiter_->Next() : std::noop_coroutine();
  if (!handle_) {
    if (error_) LogException(error_, "a task nobody awaits");
    self_.destroy();
  }
  return next;
}
void TaskBase::End() {
  Unlink();
  TaskBase* waiter = waiter_;
  if (handle_) handle_->task_ = nullptr;
  self_.destroy();
  if (waiter) ResumeNextFrame(*waiter);
}
void TaskBase::EndStopped() {
  auto stopped = std::move(StoppedTasks());
  StoppedTasks().clear();
  for (auto& s : stopped)
    if (detail::Lives(s.life) && !s.task->done_) s.task->End();
}

void TaskHandle::Stop() {
  if (!task_ || task_->done_) return;
  task_->stopped_ = true;
  StoppedTasks().push_back({task_->life_, task_});
}
void TaskHandle::Drop() {
  TaskBase* task = task_;
  task_ = nullptr;
  if (!task) return;
  task->handle_ = nullptr;
  task->waiter_ = nullptr;
  if (!task->done_) return;
  if (task->error_) LogException(task->error_, "a task nobody awaits");
  task->self_.destroy();
}
void TaskHandle::Rethrow() {
  if (auto error = task_->error_) {
    task_->error_ = nullptr;
    std::rethrow_exception(error);
  }
}

}  // namespace engine
