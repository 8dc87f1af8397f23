#pragma once
#include <cstdint>
#include <functional>
#include <mutex>
#include <string>
#include <vector>
#include "core/manager.h"
#include "engine/object/event.h"

// Calls back every frame with the game time that has passed since the last one.
class TimerManager : public Manager<TimerManager> {
 public:
  void AddDelegate(engine::Callback<void(float)> tick) { ticks_.Add(std::move(tick)); }
  void OnFrame(float delta) override { ticks_(delta); }

 private:
  engine::Event<float> ticks_;
};

// Runs actions after a delay, one per key. They are checked every tenth of a second of game time, so none runs while
// the game is paused. Therefore, never rely on one of them to end a pause.
class KeyedDelays {
 public:
  KeyedDelays();
  // May be called from any thread. Replaces the key's previous action.
  void Set(const std::string& key, int32_t milliseconds, std::function<void()> action);
  bool Has(const std::string& key);

 private:
  void Tick(float delta);
  struct Delay {
    std::string key;
    double seconds;   // counted from the next frame on
    double due = -1;  // in real time; -1: not set yet
    std::function<void()> action;
  };
  std::mutex lock_;
  std::vector<Delay> delays_;
  float passed_ = 0;
};

// Debounces actions: runs one only after no other has been set under its key for a while.
class DelayActionManager : public Singleton<DelayActionManager> {
 public:
  // May be called from any thread; the action runs on the main thread. If timeMs is below 1, it runs immediately on the
  // calling thread.
  void DebounceInMainThread(const std::string& key, int32_t timeMs, std::function<void()> action);

 private:
  KeyedDelays delays_;
};

// Throttles actions: runs one immediately, then ignores others with the same key for a while.
class SingleActionManager : public Singleton<SingleActionManager> {
 public:
  void ExecuteOnceInFreezeTime(const std::string& key, int32_t freezeTime, const std::function<void()>& action);

 private:
  KeyedDelays frozen_;
};
