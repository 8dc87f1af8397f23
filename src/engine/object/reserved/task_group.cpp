#include "engine/object/reserved/task_group.h"

#include <map>
#include <string>
#include <vector>

namespace engine {
namespace {
auto& Groups() {
  static auto* groups = new std::map<std::string, std::vector<RunningTask>, std::less<>>;
  return *groups;
}
}  // namespace

RunningTask RunInGroup(TaskHandle task, std::string_view group) {
  RunningTask running = task.Detach();
  if (!running) return running;
  auto at = Groups().find(group);
  if (at == Groups().end()) at = Groups().emplace(group, std::vector<RunningTask>()).first;
  std::erase_if(at->second, [](auto& known) { return !known; });
  at->second.push_back(running);
  return running;
}
void StopGroup(std::string_view group) {
  auto at = Groups().find(group);
  if (at == Groups().end()) return;
  for (auto& running : at->second) running.Stop();
  Groups().erase(at);
}

}  // namespace engine
