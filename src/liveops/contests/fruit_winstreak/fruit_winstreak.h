#pragma once
#include "config/rows/event_races.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "liveops/framework/level_streak.h"
#include "liveops/framework/live_event.h"
#include "storage/event_races.h"

// Levels won in a row earn pulls at a fruit machine, until it has given away all its prizes.
class FruitWinstreakController : public GlobalSystem<FruitWinstreakController>, public LiveEvent {
 public:
  FruitWinstreakController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_FRUIT_WINSTREAK) {}
  bool IsOpen() const override { return LiveEvent::IsOpen() && !IsClaimedAll(); }
  bool InReward() const override { return LiveEvent::InReward() && !IsClaimedAll() && Wins() >= Needed(); }
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  engine::Ref<StorageActivityFruitWinstreak> Record() const {
    return RecordIn(FruitWinstreakRecords(), [](StorageActivityFruitWinstreak& fresh) { fresh.curRound = 1; });
  }

  int32_t Wins() const { return streak_.Current(); }  // the present streak, also during a level
  int32_t Needed() const;                             // wins for a pull in this round
  bool HaveReward() const { return InReward() || (IsOpen() && Wins() >= Needed()); }
  const std::vector<FruitWinstreakReward>& Rewards() const { return rewards_.Rows(); }
  bool IsClaimed(int32_t id) const { return Record()->claimedIds.Contains(id); }
  bool IsClaimedAll() const { return Record()->claimedIds.Count() >= Rewards().size(); }
  std::vector<ItemData> AllItems() const;  // all prizes; equal items are added up, except those that last for a time

  struct Pull : FruitWinstreakReward {
    std::vector<ItemData> items;  // what the player really got
  };
  // Draws and grants a prize immediately; the machine spins afterwards. Returns nullopt if the player hasn't earned a
  // pull.
  std::optional<Pull> Claim();

  int32_t TakeShown() { return std::exchange(shown_, Wins()); }  // the wins that the machine's bar showed last
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  enum class Popup : uint8_t { None, Start, Main };
  Popup PopsUp() const;
  void OnPopped(Popup what);

 private:
  bool AreTablesValid() const override { return Needed() > 0; }
  void OnLevelBegins(const PlayedLevel& level) override;
  void OnLevelWon(const PlayedLevel& level) override;
  void OnLevelLeft() override { back_ = true; }
  void OnNewDay() override { Record()->todayPoped = false; }
  EventTable<FruitWinstreakBase> base_{*this, "base"};
  EventTable<FruitWinstreakReward> rewards_{*this, "reward"};
  LevelStreak streak_{*this, [this] { return HasTables() ? &Record()->winstreakCnt : nullptr; }};
  int32_t shown_ = 0, gained_ = 0;
  bool back_ = false, won_ = false;  // the player is back from a level, and has won it
};
