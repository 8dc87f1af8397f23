#include <iterator>
#include <utility>

#include "config/game_config_manager.h"
#include "core/debug_values.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/services/server_time_service.h"
#include "core/services/team_service.h"
#include "liveops/passes/season_pass/season_pass.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "storage/team.h"

namespace {

// The seasons' names in the developers' menu.
constexpr const char* kCategories[] = {"[战令]战令活动",   "[战令]2",      "[战令]3沙滩",  "[战令]4独立日",
                                       "[战令]复活节战令", "[战令]战令6",  "[战令]战令7",  "[战令]战令8",
                                       "[战令]战令9",      "[战令]战令10", "[战令]战令11", "[战令]战令12"};
static_assert(std::size(kCategories) == kPassCopies.size());

template <size_t place>
GoldenPassActivityModel& Pass() {
  return PassOf(kPassCopies[place]);
}
template <size_t place>
void AddPoints(int32_t count) {
  auto record = Pass<place>().Record();
  record->collectPoint += count;
}
template <size_t place>
void Reset() {
  const int32_t number = kPassCopies[place].number;
  if (number == 1 || number == 2 || number == 4)
    GoldenPassRecords().Clear();
  else
    Clear(*Pass<place>().Record());
  if (number == 12) GetStorage<StorageGlobal>().avatarData.nameEffEndTime = 0;
  EventDispatcher::Instance().DispatchEvent(EventName::BuyGoldenPassSuccess);
  if (number == 12) Team::Get().UpdatePlayerInfo();
}
template <size_t place>
void ClaimAll() {
  auto record = Pass<place>().Record();
  for (auto* row : Pass<place>().Ladder().rows) {
    if (row->Point > record->collectPoint) break;
    if (!record->freeRecord.Contains(row->Level)) record->freeRecord.Add(row->Level);
    if (record->isBuy && !record->payRecord.Contains(row->Level)) record->payRecord.Add(row->Level);
  }
}
template <size_t place>
void Complete() {
  auto& ladder = Pass<place>().Ladder();
  if (ladder.rows.empty()) return;
  auto record = Pass<place>().Record();
  record->collectPoint = std::max(*record->collectPoint, ladder.Last().Point);
  record->lastShowPoint = *record->collectPoint;
  ClaimAll<place>();
}
void SetTeamGifts(int64_t time, int32_t count) {
  GetStorage<StorageTeam>().passGiftClaimTime = time;
  GetStorage<StorageTeam>().passGiftClaimCount = count;
}

template <size_t place>
bool Add() {
  static int32_t points = 1;
  const PassCopy& copy = kPassCopies[place];
  const auto named = [&](const char* what) { return copy.Named("ActivityGoldenPass", what); };
  std::vector<DebugOption> options{Press(named("Reset"), "战令-清空存档", 0, &Reset<place>)};
  // In some seasons, this option takes the number of points itself. The others have a separate option for it.
  if (copy.number >= 2 && copy.number <= 4) {
    options.push_back(Value(
        named("AddPoint"), "战令-增加点数", 0, [] { return points; },
        [](int32_t count) { AddPoints<place>(points = count); }));
  } else {
    options.push_back(Live(copy.Named("GoldenPass", "Num"), "输入点数数量", 1, []() -> auto& { return points; }));
    options.push_back(Press(named("AddPoint"), "战令-增加点数", 0, [] { AddPoints<place>(points); }));
  }
  const DebugOption rest[] = {
      Press(named("SetAllClaimed"), "战令-设置当前所有奖励已领取", 0, &ClaimAll<place>),
      Press(named("CompleteNoraml"), "战令-完成普通奖励", 0, &Complete<place>),
      Press(named("BuySuccess"), "战令-购买成功", 0, [] { Pass<place>().BuySuccess(false); }),
      Press(named("TeamGiftToMax"), "战令-工会礼物达上限", 0,
            [] {
              SetTeamGifts(int64_t(ServerTime::Get().NowMs()),
                           GameConfigManager::Instance()->GlobalConfig().TeamPassDayLimit);
            }),
      Press(named("TeamGiftReset"), "战令-工会礼物领取记录清空", 0, [] { SetTeamGifts(0, 0); })};
  options.insert(options.end(), std::begin(rest), std::end(rest));
  return AddDebugOptions(kCategories[place], std::move(options));
}
[[maybe_unused]] const bool passes = []<size_t... places>(std::index_sequence<places...>) {
  return (Add<places>() && ...);
}(std::make_index_sequence<kPassCopies.size()>());

}  // namespace
