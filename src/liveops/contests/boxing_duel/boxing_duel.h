#pragma once
#include "config/rows/event_races.h"
#include "core/enums/activity.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"
#include "liveops/framework/live_event.h"
#include "storage/event_races.h"

// Duels against a robot, which scores as time passes, while the player scores with won levels. The event is divided
// into turns, with one duel in each. A level that is won at the first try brings the most.
class BoxingDuelActivityController : public GlobalSystem<BoxingDuelActivityController>,
                                     public LiveEvent,
                                     public IInitable {
 public:
  BoxingDuelActivityController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_BOXING_DUEL) {}
  void Init() override;
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  engine::Ref<StorageActivityBoxingDuel> Record() const {
    return RecordIn(BoxingDuelRecords(), [](StorageActivityBoxingDuel&) {});
  }

  bool IsPlaying();  // also decides a duel whose time is over
  bool CanStartMatch();
  BoxingDuelStatus State();
  bool IsShown();
  bool HasReward() const;
  bool HasResult() const;  // a duel has ended and its result hasn't been shown yet
  bool CanStartNextTurn() const;
  int64_t DuelEnd() const;  // server times in ms
  int64_t NextTurn() const;

  const BoxingDuelBase& Base() const { return base_.First(); }
  // Begins a duel and returns the gifts for it. The list is empty if no duel can begin now.
  std::vector<ItemData> PlayerMatch(BiUtil::ItemChangeReason reason);
  std::vector<ItemData> WinItems() const;
  std::vector<ItemData> Claim();
  void ShowedLoss();

  bool LevelCounts() const { return counts_ && (IsOpen() || InReward()); }  // whether the present level counts
  int32_t ScoreOf(int32_t entries) const;           // points for a level that is won at this try, from 1
  int32_t LastEntries() const { return entries_; }  // tries that the last win took
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  bool PopsUp();  // to invite the player: once, then each day after two levels
  void OnPopped();
  void RobotAddScore() { RobotAddScore(*Record()); }

 private:
  bool AreTablesValid() const override;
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
  EventTable<BoxingDuelRobot> robots_{*this, "robot", 2};  // the first duel is against the second robot
  bool counts_ = false;
  int32_t entries_ = 0, gained_ = 0;
};
