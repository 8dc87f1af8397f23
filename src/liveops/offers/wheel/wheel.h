#pragma once
#include <vector>
#include "config/rows/event_offers.h"
#include "core/lobby_turn.h"
#include "core/sub_system.h"
#include "items/underway.h"
#include "liveops/framework/live_event.h"
#include "storage/event_offers.h"

struct IAPSuccessEvent;

// Every purchase counts towards a turn of a lucky wheel. A turn costs coins and multiplies them.
class KittenWheelController : public GlobalSystem<KittenWheelController>, public LiveEvent, public IInitable {
 public:
  static constexpr size_t kSectors = 6;
  KittenWheelController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_KITTEN_WHEEL) {}
  void Init() override;
  bool InReward() const override { return false; }  // after the end, turns are lost when the window closes
  int64_t RewardLeftMs() const override { return 0; }
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  bool Open(LobbyTurn turn = {});
  bool TryPop(bool fromLobbyTask, LobbyTurn turn = {});
  static bool IsShown();  // its window is open
  void OnNewDay() override;

  const KittenWheelRewards& Row() const;  // the row for the next turn
  int32_t Prize(const KittenWheelRewards& row, size_t sector) const;
  int32_t Played() const { return HasTables() ? *Record()->curIndex : 0; }
  int32_t Turns() const;  // number of turns that can be played
  bool CanPlay() const { return Turns() > 0; }
  struct Turn {
    KittenWheelRewards row;
    int32_t sector = -1;  // -1: nothing happened
    int32_t coins = 0;
    Underway prize;  // holds back the coin counter until the player has seen the prize
  };
  Turn Play();  // takes the coins, draws the sector and grants the prize

  // --- progress to the next turn, in US dollars
  float Needed() const;
  float Part() const;
  std::string NeededText() const;
  std::string PartText() const;
  // Progress that the bar hasn't shown yet, at most one full bar at a time.
  struct Step {
    float from = 0, to = 0;  // from 0 to 1; to = 1: a turn was earned
  };
  bool HasNews() const;
  Step TakeNews();
  int32_t ShownTurns() const;

 private:
  bool AreTablesValid() const override;
  const KittenWheelRewards& RowAt(int32_t place) const;  // the last row repeats forever
  void Count(float dollars);
  engine::Ref<StorageActivityKittenWheel> Record() const;
  void OnSale(const IAPSuccessEvent& sale);
  void OnBack();
  bool bought_ = false, earned_ = false;  // a purchase while the window was closed; a turn earned
  int32_t levels_ = 0;                    // levels played during the event since the game was started
  EventTable<KittenWheelBase> base_{*this, "base"};
  EventTable<KittenWheelRewards> rows_{*this, "rewards"};
};
