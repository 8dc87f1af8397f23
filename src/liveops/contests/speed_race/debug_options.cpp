#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/services/server_time_service.h"
#include "liveops/contests/speed_race/speed_race.h"
#include "liveops/framework/debug_record.h"

namespace {

SpeedRaceController& Cars() { return *SpeedRaceController::Instance(); }
StorageActivitySpeedRace& Record() { return DebugRecord<SpeedRaceController>(SpeedRaceRecords()); }
void Refresh() { EventDispatcher::Instance().DispatchEvent(EventName::RefreshSpeedRace); }
std::string Now(int64_t ago = 0) { return std::to_string(int64_t(ServerTime::Get().NowMs()) - ago); }

[[maybe_unused]] const bool cars = AddDebugOptions(
    "[活动]竞速活动",
    {Press("ActivitySpeedRaceReset", "竞速-重置存档", 0, [] { Clear(Record()), Record().raceLevel = 1, Refresh(); }),
     Press("ActivitySpeedRaceResetHistory", "竞速-清空竞速历史记录", 0, [] { HistoryData().speedRaceResult.Clear(); }),
     Press("ActivitySpeedRaceAddWinHistory", "竞速-添加一次完成的历史记录", 0,
           [] { HistoryData().speedRaceResult.Set(Now(), true); }),
     Press("ActivitySpeedRaceAddFailTimes", "竞速-添加一次当前等级的失败次数", 0, [] { ++Record().levelFailTimes; }),
     Press("ActivitySpeedRaceAddRaceLevel", "竞速-提高竞速等级", 0, [] { ++Record().raceLevel; }),
     Press("ActivitySpeedRaceStart", "竞速-开始", 0, [] { Cars().StartChallenge(); }),
     Press("ActivitySpeedRaceAddScore", "竞速-进度+1", 0, [] { ++Record().myScore; }),
     Press("ActivitySpeedRaceResetScore", "竞速-进度置为0", 0, [] { Record().myScore = 0; }),
     Press("ActivitySpeedRaceRobotAddScore", "竞速-机器人执行一轮加分", 0, [] {
       Record().robotAddScoreTime = Now(1000ll * Cars().Race().Interval + 1000);
       Cars().CheckRobots();
     })});

}  // namespace
