#include "social/friends/return_gift.h"

#include "config/game_system_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "engine/data/json.h"
#include "items/rewards.h"
#include "progress/clock.h"

using namespace engine;

namespace {

std::string AsJson(const std::vector<ItemData>& items) {
  JsonWriter out;
  out.BeginArray();
  for (auto& item : items) {
    out.BeginObject();
    out.Key("id"), out.Write(item.id);
    out.Key("cnt"), out.Write(item.cnt);
    out.EndObject();
  }
  out.EndArray();
  return std::string(out.Text());
}

}  // namespace

void ReturnGift::Init() {
  EventDispatcher::Instance().AddEventListener(EventName::LOGIN_SUCCESS, this, &ReturnGift::OnLogin);
  CrossDaysModel::Instance()->Register({this, &ReturnGift::OnCrossDay});
}
int64_t ReturnGift::Now() { return int64_t(ServerTime::Get().NowMs()); }

void ReturnGift::Begin() {
  const int64_t today = Now() / kDayMs * kDayMs;
  Info().Clear();
  for (int32_t day = 1; day <= kDays; ++day) {
    auto info = Info().GetOrAdd(day);
    info->state = int32_t(day == 1 ? Day::HaveReward : Day::NoReward);
    info->startTime = uint64_t(today + (day - 1) * kDayMs);
    info->endTime = uint64_t(today + day * kDayMs);
  }
  End() = uint64_t(today + GameSystemConfigManager::Instance()->GlobalConfig().BackRewardLength * kDayMs);
}
ReturnGift::Day ReturnGift::GetBackRewardState(int32_t day) const {
  return Info().ContainsKey(day) ? Day(*Info()[day]->state) : Day::NoReward;
}
bool ReturnGift::HaveBackReward() const {
  for (int32_t day = 1; day <= kDays; ++day)
    if (GetBackRewardState(day) == Day::HaveReward) return true;
  return false;
}
bool ReturnGift::BackRewardIsOpen() const {
  if (!KnowsTime() || Info().Count() == 0 || Now() >= int64_t(*End())) return false;
  for (auto [day, info] : Info())
    if (Day(*info->state) != Day::Claimed) return true;
  return false;
}
int32_t ReturnGift::GetCurBackDay() const {
  for (int32_t day = 1; day <= kDays; ++day)
    if (Info().ContainsKey(day) && Now() >= int64_t(*Info()[day]->startTime) && Now() < int64_t(*Info()[day]->endTime))
      return day;
  return kDays + 1;
}
int64_t ReturnGift::GetTodayLeftTime() const {
  const int32_t day = GetCurBackDay();
  return day > kDays ? 0 : int64_t(*Info()[day]->endTime) - Now();
}
std::vector<ItemData> ReturnGift::Rewards(int32_t day) const { return RewardsOf(day); }

std::optional<ReturnGift::Claimed> ReturnGift::ClaimBackReward() {
  for (int32_t day = 1; day <= kDays; ++day) {
    if (GetBackRewardState(day) != Day::HaveReward) continue;
    Claimed claimed{day, RewardsOf(day)};
    if (claimed.items.empty()) return std::nullopt;
    claimed.reason = {
        .reason = BiUtil::ItemChangeReason::TeturnGetReward, .data1 = std::to_string(day), .data2 = Mark()};
    Info()[day]->state = int32_t(Day::Claimed);
    claimed.items = CommonUtils::AddRewards(claimed.items, claimed.reason);
    BiUtil::SendGameEvent(BiUtil::GameEventTeturnGetReward, day, AsJson(claimed.items), Mark());
    RefreshBackRewardState();
    return claimed;
  }
  return std::nullopt;
}
void ReturnGift::RefreshBackRewardState() {
  for (int32_t day = 2; day <= kDays; ++day)
    if (GetBackRewardState(day) == Day::NoReward && GetBackRewardState(day - 1) == Day::Claimed &&
        Now() >= int64_t(*Info()[day - 1]->endTime))
      Info()[day]->state = int32_t(Day::HaveReward);
  OnChanged();
  OnBackGiftStateChange();
}
void ReturnGift::OnCrossDay() {
  if (KnowsTime() && Info().Count()) RefreshBackRewardState();
}
