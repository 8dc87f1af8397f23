#pragma once
#include <cstdint>
#include <functional>

namespace engine {

// One-shot timers on a thread of their own, for work that must not wait for the next frame. Thread-safe. The game
// itself waits with tasks; a timer hands work over to it with Post().
using TimerId = uint64_t;
TimerId StartTimer(double milliseconds, std::function<void()> work);
bool StopTimer(TimerId id);  // returns false if the work has already begun or is done

}  // namespace engine
