#pragma once
#include "config/rows/event_races.h"
#include "core/enums/activity.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"
#include "liveops/framework/live_event.h"
#include "storage/event_races.h"

// Won levels against a robot that scores by the clock: one duel in each turn of the event, worth most for who wins his
// levels at the first try.
class BoxingDuelActivityController : public GlobalSystem<BoxingDuelActivityController>,
                                     public LiveEvent,
                                     public IInitable {
 public:
  BoxingDuelActivityController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_BOXING_DUEL) {}
  void Init() override;
  int32_t OpensAt() const override { return base_.First().OpenLevel; }
  engine::Ref<StorageActivityBoxingDuel> Record() const {
    return RecordIn(BoxingDuelRecords(), [](StorageActivityBoxingDuel&) {});
  }

  bool IsPlaying();  // decides a duel whose time is over
  bool CanStartMatch();
  BoxingDuelStatus State();
  bool IsShown();
  bool HasReward() const;
  bool HasResult() const;  // of an ended duel that nobody has shown
  bool CanStartNextTurn() const;
  int64_t DuelEnd() const;  // server times in ms
  int64_t NextTurn() const;

  const BoxingDuelBase& Base() const { return base_.First(); }
  std::vector<ItemData> PlayerMatch(
      BiUtil::ItemChangeReason reason);  // the gifts of a found opponent; none: it may not
  std::vector<ItemData> WinItems() const;
  std::vector<ItemData> Claim();
  void ShowedLoss();

  bool LevelCounts() const { return counts_ && (IsOpen() || InReward()); }  // the one that is played
  int32_t ScoreOf(int32_t entries) const;           // for a level that is won at this entry, from 1
  int32_t LastEntries() const { return entries_; }  // that the last win took
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  bool PopsUp();  // to invite: once, then once a day
  void OnPopped();
  void RobotAddScore() { RobotAddScore(*Record()); }

 private:
  bool IsSound() const override;
  void OnLevelBegins(const PlayedLevel& level) override;
  void OnLevelWon(const PlayedLevel& level) override;
  void OnNewDay() override { Record()->dayBackLobbyTimes = 0; }
  void OnBack() {
    if (HasTables()) ++Record()->dayBackLobbyTimes;
  }
  void OnListed() override;
  void RobotAddScore(StorageActivityBoxingDuel& duel);
  void PlayRobot(StorageActivityBoxingDuel& duel, int64_t until);
  void End(StorageActivityBoxingDuel& duel);
  void Decide(StorageActivityBoxingDuel& duel);
  const BoxingDuelRobot& Robot() const;
  int64_t TurnAt(int64_t time) const;
  EventTable<BoxingDuelBase> base_{*this, "base"};
  EventTable<BoxingDuelScore> scores_{*this, "score"};
  EventTable<BoxingDuelRobot> robots_{*this, "robot", 2};  // the first duel is against the second
  bool counts_ = false;
  int32_t entries_ = 0, gained_ = 0;
};
