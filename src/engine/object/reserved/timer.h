#pragma once
#include <cstdint>
#include <functional>

namespace engine {

// One-shot timers on a thread of their own, for work that must not wait for frames. Callable from any thread. The game
// itself waits with tasks; what a timer has to tell it goes through Post.
using TimerId = uint64_t;
TimerId StartTimer(double milliseconds, std::function<void()> work);
bool StopTimer(TimerId id);  // false: its work has begun, or it is over

}  // namespace engine
