#pragma once
#include "config/rows/event_screw.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "liveops/framework/level_streak.h"
#include "liveops/framework/live_event.h"
#include "storage/screw_activity.h"

// Sixty screw levels won in a row, with gifts on the way. A lost level sends the player back to the foot; gifts that he
// has reached stay his.
class ActivityScrewWinStreak60Controller : public GlobalSystem<ActivityScrewWinStreak60Controller>, public LiveEvent {
 public:
  ActivityScrewWinStreak60Controller()
      : LiveEvent(EActivityType::OPS_EVENT_TYPE_SCREW_WIN_STREAK_60, LevelsOf::Screws) {}
  int32_t OpensAt() const override { return base_.First().OpenLevel; }
  int32_t ShowsAt() const override { return base_.First().ShowLevel; }
  bool IsOpen() const override;
  bool InReward() const override { return LiveEvent::InReward() && CanClaim(); }
  bool IsNew() const;  // he has never looked at it

  const std::vector<ScrewWinStreak60Rewards>& Nodes() const { return nodes_.Rows(); }
  int32_t Wins() const;     // in a row; during a level those that are at stake
  int32_t Shown() const;    // when he last looked, or what he has lost since
  int32_t Claimed() const;  // nodes
  int32_t Due() const;      // that he has reached, whatever became of the streak
  bool CanClaim() const { return Due() > Claimed(); }
  std::vector<ItemData> Claim();  // all that is due, also from before a fall
  void MarkShown();
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  bool MovesUp();       // for the lobby: a node was reached, or a streak that had reached one is lost
  bool PopsUp() const;  // to invite who hasn't looked at it yet, at most so often
  void OnPopped();

 private:
  bool IsSound() const override;
  engine::Ref<StorageActivityScrewWinStreak60> Record() const;
  void OnLevelBegins(const PlayedLevel& level) override;
  void OnLevelWon(const PlayedLevel& level) override;
  void OnLevelLeft() override;
  LevelStreak streak_{*this, [this] { return HasTables() ? &Record()->winLevel : nullptr; }};
  bool staked_ = false;  // the present level
  int32_t gained_ = 0;
  int32_t invited_ = 0;  // times since the game has started
  EventTable<ScrewWinStreak60Base> base_{*this, "base"};
  EventTable<ScrewWinStreak60Rewards> nodes_{*this, "rewards"};
};
