#pragma once
#include <string_view>
#include "core/reserved/coroutine_manager.h"
#include "ui/reserved/view_helpers.h"

namespace TimeSheduler {

// Calls the task once, after this many seconds of game time, unless its owner is gone by then.
inline void Schedule(float delay, engine::Callback<void()> task) {
  CoroutineManager::Instance()->StartCoroutine(CommonUtils::DelayWork(delay, std::move(task)));
}

}  // namespace TimeSheduler

// Does nothing. Benchmarks are used to measure time.
struct WatchUtils {
  static WatchUtils StartNewWatch() { return {}; }
  void StopWatch(std::string_view /*prefix*/) {}
  void LogWatchDelta(std::string_view /*prefix*/) {}
};
