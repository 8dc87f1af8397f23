#pragma once
#include <string>
#include <type_traits>
#include <vector>
#include "core/services/server_time_service.h"
#include "core/sub_system.h"
#include "core/time/units.h"
#include "engine/object/callback.h"
#include "storage/event_record.h"

// Returns true if the server's time is known and a saved time lies days ahead of it. Such a time was saved while the
// device's clock ran ahead and the server's time wasn't known yet. Whatever waits for the next day must ignore it,
// otherwise it would wait until then.
bool RanAhead(uint64_t ms);

// Registers a function to call once per day, by the server's clock. The save remembers the last day under `name`, so
// that a restart neither skips nor repeats a call. Register in the feature's own .cpp file, and add the name to the
// list in clock.cpp:
//   static const bool lives = RegisterDayReset("TeamLives", [] { Taken() = 0; });
bool RegisterDayReset(std::string_view name, void (*reset)());

// The same for code that asks by itself: returns true on the first call of each day with this name. Before the first
// login since the game was started, it always returns false.
bool BeginsDay(std::string_view name);

// Helpers that limit how often a window is shown. `last` is the saved time at which it was last shown, in ms, as a
// number or as text. Note the time only after the window has opened, so that a window that was refused is tried again:
//   return IsOpen() && NotToday(last) && Open(std::move(turn)) && NoteNow(last);
template <class T, Save save>
uint64_t MomentOf(const Stored<T, save>& kept) {
  if constexpr (std::is_same_v<T, std::string>)
    return TimeOf(kept);
  else
    return uint64_t(*kept);
}
template <class T, Save save>
bool NotToday(const Stored<T, save>& last) {
  const uint64_t before = MomentOf(last);
  return before == 0 || ServerTime::Get().NowMs() / kDayMs > before / kDayMs || RanAhead(before);
}
template <class T, Save save>
bool HasCooledDown(const Stored<T, save>& last, int32_t seconds) {
  const uint64_t before = MomentOf(last);
  return int64_t(ServerTime::Get().NowMs() - before) > int64_t(seconds) * 1000 || RanAhead(before);
}
template <class T, Save save>
bool NoteNow(Stored<T, save>& last) {  // always true
  if constexpr (std::is_same_v<T, std::string>)
    last = std::to_string(ServerTime::Get().NowMs());
  else
    last = T(ServerTime::Get().NowMs());
  return true;
}

// Calls its listeners once per second of game time, and immediately when they register. Listeners whose owner no longer
// exists are dropped automatically.
class TimeTickModel : public GlobalSystem<TimeTickModel>, public IUpdatable {
 public:
  void Register(engine::Callback<void()> func);
  void Remove(const engine::Callback<void()>& func);  // removes the latest equal listener
  void Update(float deltaTime) override;

 private:
  std::vector<engine::Callback<void()>> tickFunc_;
  float time_ = 0;
};

// Calls its listeners when a new day begins, by the server's clock. Does nothing before the first login since the game
// was started.
class CrossDaysModel : public GlobalSystem<CrossDaysModel>, public IInitable {
 public:
  void Init() override;
  void StartUp();
  bool Started() const { return stared_; }
  void Register(engine::Callback<void()> func) { crossDaysFunc_.push_back(std::move(func)); }
  void Remove(const engine::Callback<void()>& func);
  uint64_t GetTodayLeftTime() const;  // ms until midnight UTC, by the server's clock

 private:
  void OnTick();
  std::vector<engine::Callback<void()>> crossDaysFunc_;
  bool stared_ = false;
};
