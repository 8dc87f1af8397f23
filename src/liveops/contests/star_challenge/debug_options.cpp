#include "core/debug_values.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/services/server_time_service.h"
#include "liveops/contests/star_challenge/star_challenge.h"
#include "storage/event_races.h"

namespace {

int32_t number = 1;
StorageActivityStarChallenge& Record() { return StarChallengeRecord(); }
void Refresh() { EventDispatcher::Instance().DispatchEvent(EventName::StarChallengeRefresh); }
std::string Now(int64_t ago = 0) { return std::to_string(int64_t(ServerTime::Get().NowMs()) - ago); }
void Reset() {
  Record().collectStars = 0;
  Record().showRewardEndTime = std::string();
  Record().popup.Clear();
  StarChallengeController::Instance()->Reset();
  Refresh();
}

[[maybe_unused]] const bool stars = AddDebugOptions(
    "[活动]明星挑战赛",
    {Live("StarChallengeStars", "数量", 1, []() -> auto& { return number; }),
     Press("SetStarChallengeStars", "设置数量", 0, [] { Record().collectStars = number, Refresh(); }),
     Press("ResetStarChallengeStorage", "重置存档", 0, &Reset),
     Press("InitStarChallengeRobotInfo", "初始化机器人存档", 0,
           [] {
             Record().collectStars = 1;
             StarChallengeController::Instance()->MakeRobots();
             Refresh();
           }),
     Press("Add100MyStars", "添加100星星", 0, [] { StarChallengeController::Instance()->AddStars(100); }),
     Press("Reduce10Stars", "减少10颗星", 0,
           [] {
             if (Record().collectStars >= 10) Record().collectStars -= 10;
           }),
     Press("ClearMyStars", "清除自己的星星", 0, [] { Record().collectStars = 0; }),
     Press("SetNowCanGetReward", "设置当前为领奖阶段", 0, [] { Record().showEndTime = Now(), Refresh(); }),
     Press("SetStarChallengeRobotLastAddTime", "设置生成机器人轮数", 0, [] {
       constexpr uint64_t kMost = 259'200'000;
       const int64_t step = StarChallengeController::Instance()->SlowestStepMs();
       Record().lastAddStarsTime = Now(int64_t(std::min(uint64_t(step * number), kMost)));
       Refresh();
     })});

}  // namespace
