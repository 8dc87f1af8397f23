#pragma once
#include <string_view>
#include "engine/object/task.h"

namespace engine {

// Detaches a task as one of a group, whose tasks can be stopped together. The returned object can stop this one alone.
// A method still ends with its object, so a task that has to outlive the object must be a free function.
RunningTask RunInGroup(TaskHandle task, std::string_view group = "default");
void StopGroup(std::string_view group);

}  // namespace engine
