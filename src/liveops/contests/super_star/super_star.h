#pragma once
#include "config/rows/event_races.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "liveops/contests/star_prizes.h"
#include "liveops/framework/level_streak.h"
#include "liveops/framework/live_event.h"
#include "social/ranks/rank_board.h"
#include "storage/event_races.h"

// Ranks players by the stars of their won levels, multiplied by a factor that grows with the streak.
class SuperStarController : public GlobalSystem<SuperStarController>, public LiveEvent {
 public:
  SuperStarController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_SUPER_STAR) {}

  bool IsOpen() const override { return LiveEvent::IsOpen() && ranks.IsReady(); }
  bool InReward() const override { return LiveEvent::InReward() && Score() > 0 && ranks.IsReady(); }
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  engine::Ref<StorageActivitySuperStar> Record() const {
    return RecordIn(SuperStarRecords(), [](StorageActivitySuperStar&) {});
  }

  int32_t Score() const { return Record()->score; }
  std::vector<int32_t> Multiples() const;                    // factors for streaks from 0 to 4
  int32_t Multiple() const;                                  // factor for the present level, or for the next one
  int32_t Streak() const;                                    // streak that gives this factor
  int32_t StreakBefore() const { return streak_.Before(); }  // the streak with which the last level began
  bool Counts() const;                                       // whether a level that is won now counts
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  bool PopsUp() const;  // to invite the player
  void OnPopped();
  bool PopsReward() const;  // to remind the player of an unclaimed reward, from time to time
  void OnPoppedReward();

  RankBoard ranks{"super_star", 50, {this, [this] { return RankedRun{Run().id, Run().end, Score()}; }}};
  RankLook Look() const {
    return StarLookOf(rewards_.Rows(), "UIIconAllAtlas/star", [this] { return EndedRun(); });
  }
  void SetRank(int32_t rank);  // the player's rank, for the lobby's button; ignores 0
  void UpdateRank();           // asks for it if the game has just started or the player has scored
  StarPrize Claim(int32_t rank);

 private:
  std::string EndedRun() const { return InReward() ? Run().id : ""; }
  bool AreTablesValid() const override { return multiples_.Rows().size() >= 5; }
  void OnLevelWon(const PlayedLevel& level) override;
  engine::Task<> AskForRank();
  EventTable<SuperStarBase> base_{*this, "base"};
  EventTable<SuperStarRewards> rewards_{*this, "rewards"};
  EventTable<SuperStarWinStreak> multiples_{*this, "winstreak"};
  LevelStreak streak_{*this, [this] { return HasTables() ? &Record()->winStreakTimes : nullptr; }};
  int32_t gained_ = 0;
  bool rankChanges_ = true;
};
