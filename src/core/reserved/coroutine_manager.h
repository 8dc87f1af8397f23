#pragma once
#include <set>
#include <string>
#include <string_view>
#include "core/sub_system.h"
#include "engine/object/task.h"

// Runs tasks that belong to no screen, in groups that can be stopped together. A task that is a method of an object
// also ends with that object.
class CoroutineManager : public GlobalSystem<CoroutineManager>, public IInitable {
 public:
  void Release() override;  // stops all tasks
  engine::RunningTask StartCoroutine(engine::TaskHandle routine, std::string_view group = "default");
  void StopCoroutine(const engine::RunningTask& routine) { routine.Stop(); }
  void StopAllCoroutines(std::string_view group);

 private:
  std::set<std::string, std::less<>> groups_;
};
