#pragma once
#include <string>
#include <type_traits>
#include <vector>
#include "core/services/server_time_service.h"
#include "core/sub_system.h"
#include "engine/data/text.h"
#include "engine/object/callback.h"
#include "storage/record.h"

// A moment that was noted while the device's clock ran days ahead and no server had told the time: who waits for the
// next day would wait for that one.
bool RanAhead(uint64_t ms);

// What happens once a day, by the server's clock. It is remembered by its name in the save: no day is missed or counted
// twice when the game ends in between. Registered from the feature's own .cpp, with a place in clock.cpp:
//   static const bool lives = RegisterDayReset("TeamLives", [] { Taken() = 0; });
bool RegisterDayReset(std::string_view name, void (*reset)());

// The same for whoever asks by himself: true at the first question of a day under this name, from the first login of
// the run on.
bool BeginsDay(std::string_view name);

// For what shows itself once a day: true at the first question of a day, by the server's clock. The record keeps the
// time in ms, as a number or as a text.
template <class T>
bool FirstToday(Stored<T>& last) {
  constexpr uint64_t kDay = 86'400'000;
  const uint64_t now = ServerTime::Get().NowMs();
  uint64_t before = 0;
  if constexpr (std::is_same_v<T, std::string>)
    engine::ParseNumber(*last, before);
  else
    before = uint64_t(*last);
  if (before != 0 && now / kDay <= before / kDay && !RanAhead(before)) return false;
  if constexpr (std::is_same_v<T, std::string>)
    last = std::to_string(now);
  else
    last = T(now);
  return true;
}

// Calls its listeners once a second of game time, and once when they register. Those whose owner has gone fall silent
// by themselves.
class TimeTickModel : public GlobalSystem<TimeTickModel>, public IUpdatable {
 public:
  void Register(engine::Callback<void()> func);
  void Remove(const engine::Callback<void()>& func);  // the last equal one
  void Update(float deltaTime) override;

 private:
  std::vector<engine::Callback<void()>> tick_func_;
  float time_ = 0;
};

// Knows when a new day has begun, from the first login of the run on.
class CrossDaysModel : public GlobalSystem<CrossDaysModel>, public IInitable {
 public:
  void Init() override;
  void StartUp();
  bool Started() const { return stared_; }
  void Register(engine::Callback<void()> func) { crossDays_func_.push_back(std::move(func)); }
  void Remove(const engine::Callback<void()>& func);
  uint64_t GetTodayLeftTime() const;  // ms until midnight UTC, by the server's clock

 private:
  void OnTick();
  std::vector<engine::Callback<void()>> crossDays_func_;
  bool stared_ = false;
};
