#include "engine/object/task.h"

#include <utility>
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
std::coroutine_handle<> TaskBase::Next() {
  if (!MayGoOn()) return std::noop_coroutine();
  if (!detail::freeingRetired) return self_;
  ResumeNextFrame(*this);
  return std::noop_coroutine();
}
void TaskBase::LogError() const { LogException(error_, where_.function_name()); }
std::coroutine_handle<> TaskBase::Finish() noexcept {
  done_ = true;
  Unlink();
  auto next = waiter_ ? waiter_->Next() : std::noop_coroutine();
  if (!handle_) {
    if (error_) LogError();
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
  while (!StoppedTasks().empty()) {
    auto stopped = std::move(StoppedTasks());
    StoppedTasks().clear();
    for (auto& s : stopped)
      if (detail::Lives(s.life) && !s.task->done_) s.task->End();
  }
}

bool TaskBase::IsStopped() const {
  const TaskBase* task = this;
  while (!task->stopped_ && task->waiter_ && owner_.slot && task->waiter_->owner_.slot == owner_.slot)
    task = task->waiter_;
  return task->stopped_;
}
void TaskBase::Stop() {
  stopped_ = true;
  StoppedTasks().push_back({life_, this});
}

RunningTask TaskHandle::Detach() {
  RunningTask running = Done() ? RunningTask() : RunningTask(task_);
  Drop();
  return running;
}
bool TaskHandle::Step() {
  if (Done()) return false;
  task_->byHand_ = true;
  if (task_->waitsForFrame_) {
    task_->waitsForFrame_ = false;
    task_->Next().resume();
  }
  return !Done();
}
void TaskHandle::Drop() {
  TaskBase* task = task_;
  task_ = nullptr;
  if (!task) return;
  task->handle_ = nullptr;
  TaskBase* waiter = std::exchange(task->waiter_, nullptr);
  // The task that awaited this one has been ended. If this one belongs to the same object, it ends as well.
  if (waiter && !task->done_ && task->owner_.slot && task->owner_.slot == waiter->owner_.slot) return task->Stop();
  if (task->done_) {
    if (task->error_) task->LogError();
    task->self_.destroy();
  } else if (task->byHand_) {  // nobody can call Step() any more, so frames resume it again
    task->byHand_ = false;
    if (task->waitsForFrame_) ResumeNextFrame(*task);
  }
}
void TaskHandle::Rethrow() {
  if (auto error = task_->error_) {
    task_->error_ = nullptr;
    std::rethrow_exception(error);
  }
}

}  // namespace engine
