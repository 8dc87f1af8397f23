#pragma once
#include <vector>
#include "config/rows/event_offers.h"
#include "core/lobby_turn.h"
#include "core/sub_system.h"
#include "items/underway.h"
#include "liveops/framework/live_event.h"
#include "storage/event_offers.h"

struct IAPSuccessEvent;

// Whatever the player buys brings him closer to a turn of the wheel, which multiplies the coins that he puts on it.
class KittenWheelController : public GlobalSystem<KittenWheelController>, public LiveEvent, public IInitable {
 public:
  static constexpr size_t kSectors = 6;
  KittenWheelController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_KITTEN_WHEEL) {}
  void Init() override;
  bool InReward() const override { return false; }  // turns that weren't played end with it
  int64_t RewardLeftMs() const override { return 0; }
  int32_t OpensAt() const override { return base_.First().OpenLevel; }
  bool Open(LobbyTurn turn = {});
  bool TryPop(bool fromLobbyTask, LobbyTurn turn = {});
  static bool IsShown();  // the player looks at it
  void OnNewDay() override;

  const KittenWheelRewards& Row() const;  // of the next turn
  int32_t Prize(const KittenWheelRewards& row, size_t sector) const;
  int32_t Played() const { return HasTables() ? *Kept()->curIndex : 0; }
  int32_t Turns() const;  // that wait
  bool CanPlay() const { return Turns() > 0; }
  struct Turn {
    KittenWheelRewards row;
    int32_t sector = -1;  // -1: nothing happened
    int32_t coins = 0;
    Underway prize;  // the counter doesn't tell before the wheel does
  };
  Turn Play();  // paid, drawn and granted

  // --- on the way to the next turn, in US dollars
  float Needed() const;
  float Part() const;
  std::string NeededText() const;
  std::string PartText() const;
  // What the bar hasn't shown yet, one full bar after the other.
  struct Step {
    float from = 0, to = 0;  // parts; 1: a turn was earned
  };
  bool HasNews() const;
  Step TakeNews();
  int32_t ShownTurns() const;

 private:
  bool IsSound() const override;
  const KittenWheelRewards& RowAt(int32_t place) const;  // the last one goes on for ever
  void Count(float dollars);
  engine::Ref<StorageActivityKittenWheel> Kept() const;
  void OnSale(const IAPSuccessEvent& sale);
  void OnBack();
  bool bought_ = false, earned_ = false;  // while it wasn't shown, in this run
  int32_t levels_ = 0;                    // returns from them in this run
  EventTable<KittenWheelBase> base_{*this, "base"};
  EventTable<KittenWheelRewards> rows_{*this, "rewards"};
};
