#pragma once
#include "config/rows/event_screw.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "liveops/framework/level_streak.h"
#include "liveops/framework/live_event.h"
#include "storage/screw_activity.h"

// A ladder of sixty screw levels won in a row, with gifts on the way. A lost level sends the player back to the start,
// but gifts that were reached can still be claimed.
class ActivityScrewWinStreak60Controller : public GlobalSystem<ActivityScrewWinStreak60Controller>, public LiveEvent {
 public:
  ActivityScrewWinStreak60Controller()
      : LiveEvent(EActivityType::OPS_EVENT_TYPE_SCREW_WIN_STREAK_60, LevelsOf::Screws) {}
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  int32_t PreviewLevel() const override { return base_.First().ShowLevel; }
  bool IsOpen() const override;
  bool InReward() const override { return LiveEvent::InReward() && CanClaim(); }
  bool IsNew() const;  // the player hasn't opened it yet

  const std::vector<ScrewWinStreak60Rewards>& Nodes() const { return nodes_.Rows(); }
  int32_t Wins() const;  // the present streak; during a level, the one at stake
  bool IsAtStake() const { return staked_ && IsOpen() && Wins() > 0; }  // leaving the present level would lose it
  int32_t Shown() const;    // the streak that the player saw last, or a higher one that was lost since
  int32_t Claimed() const;  // number of gifts claimed
  int32_t Due() const;      // number of gifts reached, even if the streak was lost since
  bool CanClaim() const { return Due() > Claimed(); }
  std::vector<ItemData> Claim();  // all gifts that are due, also from before a lost level
  void MarkShown();
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  bool HasNews();       // for the lobby: a gift was reached, or a streak that had reached one was lost
  bool PopsUp() const;  // to invite players who haven't opened it yet, at most three times after each start of the game
  void OnPopped();

 private:
  bool AreTablesValid() const override;
  engine::Ref<StorageActivityScrewWinStreak60> Record() const;
  void OnLevelBegins(const PlayedLevel& level) override;
  void OnLevelWon(const PlayedLevel& level) override;
  void OnLevelLeft() override;
  LevelStreak streak_{*this, [this] { return HasTables() ? &Record()->winLevel : nullptr; }};
  bool staked_ = false;  // the present level puts the streak at stake
  int32_t gained_ = 0;
  int32_t invited_ = 0;  // number of invitations since the game was started
  EventTable<ScrewWinStreak60Base> base_{*this, "base"};
  EventTable<ScrewWinStreak60Rewards> nodes_{*this, "rewards"};
};
