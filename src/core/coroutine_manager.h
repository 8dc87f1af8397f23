#pragma once
#include <set>
#include <string>
#include <string_view>
#include "core/sub_system.h"
#include "engine/object/task.h"

// Tasks that belong to no screen, in groups that can be stopped together. A task of an object still ends with it.
class CoroutineManager : public GlobalSystem<CoroutineManager>, public IInitable {
 public:
  void Release() override;  // ends them all
  engine::RunningTask StartCoroutine(engine::TaskHandle routine, std::string_view group = "default");
  void StopCoroutine(const engine::RunningTask& routine) { routine.Stop(); }
  void StopAllCoroutines(std::string_view group);

 private:
  std::set<std::string, std::less<>> groups_;
};
