#pragma once
#include <string>
#include <type_traits>
#include <vector>
#include "core/services/server_time_service.h"
#include "core/sub_system.h"
#include "engine/object/callback.h"
#include "storage/event_record.h"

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

// When something has shown itself last: the record keeps the time in ms, as a number or as a text. It is noted when the
// window has opened, so that a refused one comes again:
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
  constexpr uint64_t kDay = 86'400'000;
  const uint64_t before = MomentOf(last);
  return before == 0 || ServerTime::Get().NowMs() / kDay > before / kDay || RanAhead(before);
}
template <class T, Save save>
bool HasRested(const Stored<T, save>& last, int32_t seconds) {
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
