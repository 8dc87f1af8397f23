#pragma once
#include <cstdint>
#include <functional>
#include <mutex>
#include <string>
#include <vector>
#include "core/manager.h"
#include "engine/object/event.h"

// Calls back every frame with the game time that has passed.
class TimerManager : public Manager<TimerManager> {
 public:
  void AddDelegate(engine::Callback<void(float)> tick) { ticks_.Add(std::move(tick)); }
  void OnFrame(float delta) override { ticks_(delta); }

 private:
  engine::Event<float> ticks_;
};

// Actions by key, each due after a time. They are looked at every tenth of a second of game time: while the game stands
// still, none is due. Nothing may wait for one in order to let the game go on.
class KeyedDelays {
 public:
  KeyedDelays();
  // From any thread. Replaces what the key had before.
  void Set(const std::string& key, int32_t milliseconds, std::function<void()> action);
  bool Has(const std::string& key);

 private:
  void Tick(float delta);
  struct Delay {
    std::string key;
    double seconds;   // from the next frame on
    double due = -1;  // in real time
    std::function<void()> action;
  };
  std::mutex lock_;
  std::vector<Delay> delays_;
  float passed_ = 0;
};

// Runs an action once no other has come under its key for a while.
class DelayActionManager : public Singleton<DelayActionManager> {
 public:
  // From any thread; the action runs on the main thread. At once, where it is asked for, when the time is below 1.
  void DebounceInMainThread(const std::string& key, int32_t timeMs, std::function<void()> action);

 private:
  KeyedDelays delays_;
};

// Runs an action at once and then refuses others under its key for a while.
class SingleActionManager : public Singleton<SingleActionManager> {
 public:
  void ExecuteOnceInFreezeTime(const std::string& key, int32_t freezeTime, const std::function<void()>& action);

 private:
  KeyedDelays frozen_;
};
