#pragma once
#include "config/rows/event_races.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "liveops/contests/star_prizes.h"
#include "liveops/framework/live_event.h"

// A contest for stars against 49 robots, which gain theirs as time passes. It keeps the times of the run that the
// player takes part in: the next one waits until the player has claimed the reward, or until that expires.
class StarChallengeController : public GlobalSystem<StarChallengeController>, public LiveEvent {
 public:
  static constexpr size_t kRobots = 49;
  StarChallengeController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_STAR_CHALLENGE) {}
  bool IsOpen() const override;  // also while a reward can be claimed
  bool InReward() const override;
  bool IsInCollecting() const;
  int64_t LeftMs() const override;
  int64_t RewardLeftMs() const override;
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  void Begin();  // begins the listed run, unless the reward of an earlier one still waits
  void Reset();
  bool PopsUp() const;
  void OnPopped();

  int32_t Stars() const;
  void AddStars(int32_t count);
  void MakeRobots();  // replaces all robots
  RankList Ranks();   // after the robots have gained what is due
  int32_t Rank();     // 0: the player has no stars yet
  RankLook Look() const {
    return StarLookOf(rewards_.Rows(), "UIIconAllAtlas/star", [this] { return EndedRun(); });
  }
  int64_t SlowestStepMs() const { return 1000ll * robots_.First().Interval1; }  // between two gains of the robots
  int32_t TakeGained() { return std::exchange(gained_, 0); }

  StarPrize Claim();  // grants the reward and begins the next run; empty while stars still count

 private:
  std::string EndedRun() const;
  bool AreTablesValid() const override;
  void OnListed() override { Begin(); }
  void OnLevelWon(const PlayedLevel& level) override;
  bool TakesPart() const { return PlayerLevel() >= UnlockLevel(); }
  void RaiseRobots();
  int64_t StepFrom(uint64_t time) const;  // until the robots' next gain, in ms

  EventTable<StarChallengeBase> base_{*this, "base"};
  EventTable<StarChallengeRewards> rewards_{*this, "rewards"};
  EventTable<StarChallengeRobot> robots_{*this, "robot"};
  EventTable<StarChallengeRobotInit> first_{*this, "robotinit"};
  EventTable<StarChallengeNames> names_{*this, "names", kRobots};
  int32_t gained_ = 0;
};
