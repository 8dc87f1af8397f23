#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/services/server_time_service.h"
#include "liveops/contests/boxing_duel/boxing_duel.h"
#include "liveops/framework/debug_record.h"

namespace {

BoxingDuelActivityController& Duel() { return *BoxingDuelActivityController::Instance(); }
StorageActivityBoxingDuel& Record() { return DebugRecord<BoxingDuelActivityController>(BoxingDuelRecords()); }
uint64_t Now() { return ServerTime::Get().NowMs(); }
void LeaveMs(uint64_t left) {  // sets the time left in the duel
  Record().matchSuccessTime = Now() - 1000ull * uint64_t(Duel().Base().ContinueTime) + left;
  Record().robotLastAddTime = Now();
}
template <int32_t score>
void Finish() {
  LeaveMs(0);
  Record().score = score;
  Record().robotScore = 10;
  Duel().IsPlaying();
}
template <int32_t times>
void RobotScores() {
  if (!Duel().HasTables()) return;
  for (int32_t i = 0; i < times; ++i) Duel().RobotAddScore();
}

[[maybe_unused]] const bool duel = AddDebugOptions(
    "[活动]1v1对决",
    {Press("BoxingDuelReset", "重置存档", 0,
           [] {
             BoxingDuelRecords().Clear();
             EventDispatcher::Instance().DispatchEvent(EventName::BoxingDuelRefresh);
           }),
     Press("BoxingDuelWinCurrent", "结束当前轮次并且胜利", 0, &Finish<100>),
     Press("BoxingDuelLoseCurrent", "结束当前轮次并且失败", 0, &Finish<10>),
     Press("BoxingDuelLeftTimeOneMinuate", "让对战只剩下30秒", 0, [] { LeaveMs(30'000); }),
     Live("BoxingDuelScore", "设置自己分数", 0, []() -> auto& { return Record().score; }),
     Value(
         "BoxingDuelMatchTime", "设置匹配成功时间", 0, [] { return std::to_string(Record().matchSuccessTime); },
         [](const std::string& time) { Record().matchSuccessTime = TimeOf(std::string_view(time)); }),
     Value(
         "BoxingDuelRobotScore", "设置机器人分数", 0, [] { return *Record().robotScore; },
         [](int32_t score) {
           Record().robotScore = score;
           Record().robotLastAddTime = Now();
         }),
     Press("BoxingDuelRobotAddScoreTest", "机器人加分测试1次", 0, &RobotScores<1>),
     Press("BoxingDuelRobotAddScore10Test", "机器人加分测试10次", 0, &RobotScores<10>)});

}  // namespace
