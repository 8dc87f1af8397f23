#pragma once
#include <string_view>
#include "engine/object/task.h"

namespace engine {

// Lets a task run on alone as one of a group, so that all of them can be stopped together. What it answers stops this
// one alone. A task of an object still ends with that object; one that shall outlive it is a free function.
RunningTask RunInGroup(TaskHandle task, std::string_view group = "default");
void StopGroup(std::string_view group);

}  // namespace engine
