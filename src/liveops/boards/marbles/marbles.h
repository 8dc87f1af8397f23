#pragma once
#include <optional>
#include "config/rows/event_luck.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"
#include "liveops/framework/level_streak.h"
#include "liveops/framework/live_event.h"
#include "social/ranks/rank_view.h"
#include "social/ranks/robot_board.h"
#include "storage/event_games.h"
#include "storage/event_races.h"

// The result of a shot. All of it is granted before the marble flies.
struct MarbleShot {
  int32_t stake = 0, result = 0;  // the shot scores stake * result
  int32_t from = 0, to = 0;       // the player's score before and after
  std::vector<ItemData> rewards;  // of the ladder steps that it reached
};

// Won levels bring marbles. Each shot of the machine scores points, which count for a ladder of rewards and for a place
// in a ranking with robots.
class MarblesActivityController : public GlobalSystem<MarblesActivityController>, public LiveEvent {
 public:
  static constexpr int32_t kItem = 54;
  MarblesActivityController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_MARBLES) {}
  int32_t UnlockLevel() const override { return Base().OpenLevel; }
  const MarblesBase& Base() const { return base_.First(); }
  bool HasStarted() const { return HasTables() && Record()->started; }
  void Start() { Record()->started = true; }
  bool CanShow() const;
  bool PopsUp() const;  // to introduce itself until the player has started, then once a day
  void OnPopped();
  bool ShotsPay() const;
  bool HasSomethingLeft() const;  // true after the end if marbles are left that can still bring something

  int32_t Marbles() const { return HasTables() ? *Record()->marblesCnt : 0; }
  void Add(int32_t count, const BiUtil::ItemChangeReasonArgs& reason);
  void Clear() { Record()->marblesCnt = 0; }  // the player gives up the rest

  const std::vector<MarblesMultiple>& Stakes() const { return stakes_.Rows(); }
  int32_t NextStake(int32_t stake) const;
  // Returns the highest stake up to `stake` for which there are enough marbles, or else the lowest stake.
  int32_t BestStake(int32_t stake) const;
  std::optional<MarbleShot> Shoot(int32_t stake);  // nullopt: too few marbles, or the event is over

  // The ladder, with each NeedScore as a total since the start.
  const std::vector<MarblesReward>& Ladder() const { return ladder_; }
  int32_t Score() const { return HasTables() ? *Record()->score : 0; }
  int32_t Step() const { return HasTables() ? *Record()->curRewardId : 1; }  // the player's present row, from 1
  bool FirstLook();               // true for the first look at the ladder in each run
  void AddScore(int32_t points);  // without the ladder's rewards: see Shoot

  bool SellsPack() const { return Base().LimitBuy && ShotsPay(); }
  int32_t PacksLeft() const { return HasTables() ? std::max(0, Base().LimitBuy - Record()->todayBuyTimes) : 0; }

  // --- marbles for a won level, by the streak and the difficulty
  bool ShowsStreak() const { return IsOpen() && HasStarted(); }
  int32_t Streak(bool ofLevel) const { return ofLevel ? streak_.Before() : streak_.Current(); }
  int32_t Pay(bool ofLevel) const;
  int32_t TakeGained() { return std::exchange(gained_, 0); }

  RobotBoard ranks{"MarblesActivity",
                   99,
                   {this, [this] { return RankedRun{Run().id, Run().end, HasTables() ? *Record()->rankScore : 0}; }},
                   {this, &MarblesActivityController::Seed},
                   {this, &MarblesActivityController::Advance}};
  RankLook Look() const { return RankLookOf(prizes_.Rows(), "UIIconAllAtlas/marble"); }
  bool HasRankReward() const { return HasStarted() && InReward() && !Record()->claimedRankReward; }
  std::vector<ItemData> ClaimRank(int32_t rank);

 private:
  bool AreTablesValid() const override;
  void OnListed() override;
  engine::Ref<StorageActivityMarbles> Record() const;
  int32_t Draw(const MarblesMultiple& stake);
  void Seed(StorageRobotRankData& board);
  void Advance(StorageRobotRankData& board);
  void OnLevelBegins(const PlayedLevel& level) override { Record()->difficulty = level.difficulty; }
  void OnLevelWon(const PlayedLevel& level) override;
  void OnSold(const IAPSuccessEvent& sale) override;
  void OnNewDay() override;
  LevelStreak streak_{*this, [this] { return HasTables() ? &Record()->winStreakCnt : nullptr; }};
  int32_t gained_ = 0;
  uint64_t introduced_ = 0;
  std::vector<MarblesReward> ladder_;
  EventTable<MarblesBase> base_{*this, "base"};
  EventTable<MarblesReward> rewards_{*this, "reward"};
  EventTable<MarblesMultiple> stakes_{*this, "multiple"};
  EventTable<MarblesMultipleInterval> results_{*this, "multipleinterval"};
  EventTable<HappyFoodRank> prizes_{*this, "rank", 0};
  EventTable<MarblesRobot> robots_{*this, "robot"};
};
