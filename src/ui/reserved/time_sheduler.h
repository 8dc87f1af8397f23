#pragma once
#include <string_view>
#include "core/coroutine_manager.h"
#include "ui/reserved/view_helpers.h"

namespace TimeSheduler {

// Once, after so many seconds of game time, unless the callback's owner is gone by then.
inline void Schedule(float delay, engine::Callback<void()> task) {
  CoroutineManager::Instance()->StartCoroutine(CommonUtils::DelayWork(delay, std::move(task)));
}

}  // namespace TimeSheduler

// Measures nothing: benchmarks do.
struct WatchUtils {
  static WatchUtils StartNewWatch() { return {}; }
  void StopWatch(std::string_view /*prefix*/) {}
  void LogWatchDelta(std::string_view /*prefix*/) {}
};
