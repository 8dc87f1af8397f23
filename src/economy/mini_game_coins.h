#pragma once
#include "core/sub_system.h"

struct EventScrewGameWin;

// Grants the coins that unlock mini-games. Players who have both the triple match and the screw puzzle earn them by
// winning levels, as long as anything is left to unlock, and get them when they return home.
class MiniGameCoinModel : public GlobalSystem<MiniGameCoinModel>, public IInitable {
 public:
  void Init() override;
  bool IsValid() const;
  int32_t GetRewardCount() const;  // for a won level
  bool IsAnyUnclaimedLevelPassRewards() const;
  void SetAnyUnclaimedLevelPassRewards(bool any);
  bool Pay();  // grants the coins of the last win; false: there are none

 private:
  void OnWon();
  void OnScrewWon(const EventScrewGameWin&) { OnWon(); }
};
