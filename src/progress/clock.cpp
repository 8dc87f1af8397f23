#include "progress/clock.h"

#include <algorithm>
#include <string>

#include "core/composition.h"
#include "core/place_list.h"
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "net/api_manager.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(TimeTickModel);
GAME_SYSTEM(CrossDaysModel);

namespace {

constexpr std::string_view kResets[] = {
    "SuperLight",   "NewbeTask",   "MiniGames",     "StartGiftPack",        "BeginnerRebate",
    "PushGiftPack", "NewIceBreak", "ScrewIceBreak", "IslandDecorationGift", "TeamLives",
};
constinit PlaceList<void (*)()> resets{"what happens once a day", kResets};

void RunResets() {
  for (auto* reset : resets)
    Guarded(reset->name, [&] {
      if (BeginsDay(reset->name)) reset->value();
    });
}

void RemoveLast(std::vector<Callback<void()>>& list, const Callback<void()>& func) {
  auto at = std::find(list.rbegin(), list.rend(), func);
  if (at != list.rend()) list.erase(std::next(at).base());
}
void CallAll(std::vector<Callback<void()>>& list) {
  std::erase_if(list, [](auto& func) { return !func; });
  for (auto& func : std::vector(list)) Guarded(func.Where(), func);
}

}  // namespace

bool RanAhead(uint64_t ms) {
  return APIManager::Instance().GetLastSyncServerTime() && ms / kDayMs > ServerTime::Get().NowMs() / kDayMs + 1;
}
// Returns true once per day, even if the device's clock is set back and forth. If the saved day lies far ahead of the
// server's time, it is corrected to today, so that the player doesn't have to wait for that day.
bool BeginsDay(std::string_view name) {
  auto days = CrossDaysModel::Instance();
  if (!days || !days->Started()) return false;
  auto& record = GetStorage<StorageGlobal>().extension;
  const std::string key = "DayReset_" + std::string(name);
  const uint64_t today = ServerTime::Get().NowMs() / kDayMs;
  uint64_t last = 0;
  ParseNumber(record.Get(key), last);
  if (RanAhead(last * kDayMs)) record.Set(key, std::to_string(today));
  if (last >= today) return false;
  record.Set(key, std::to_string(today));
  return true;
}
bool RegisterDayReset(std::string_view name, void (*reset)()) { return resets.Fill(name, reset); }

void TimeTickModel::Register(Callback<void()> func) {
  if (!func) return;
  func();
  tickFunc_.push_back(std::move(func));
}
void TimeTickModel::Remove(const Callback<void()>& func) { RemoveLast(tickFunc_, func); }
void TimeTickModel::Update(float deltaTime) {
  if ((time_ += deltaTime) < 1) return;
  time_ -= 1;
  CallAll(tickFunc_);
}

void CrossDaysModel::Init() { TimeTickModel::Instance()->Register({this, &CrossDaysModel::OnTick}); }
void CrossDaysModel::StartUp() {
  if (std::exchange(stared_, true)) return;
  OnTick();
}
void CrossDaysModel::Remove(const Callback<void()>& func) { RemoveLast(crossDaysFunc_, func); }
uint64_t CrossDaysModel::GetTodayLeftTime() const { return kDayMs - ServerTime::Get().NowMs() % kDayMs; }

void CrossDaysModel::OnTick() {
  if (!stared_) return;
  const uint64_t now = ServerTime::Get().NowMs();
  auto& last = GetStorage<StorageGlobal>().lastLoginTime;
  if (RanAhead(last)) last = now;
  if (now >= *last / kDayMs * kDayMs + kDayMs) {
    last = now;
    CallAll(crossDaysFunc_);
  }
  RunResets();
}
