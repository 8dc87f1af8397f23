#pragma once
#include "core/sub_system.h"

struct EventScrewGameWin;

// Coins that unlock mini-games: won levels bring them, for who plays both games, while anything is left to unlock. The
// player gets them when he is home.
class MiniGameCoinModel : public GlobalSystem<MiniGameCoinModel>, public IInitable {
 public:
  void Init() override;
  bool IsValid() const;
  int32_t GetRewardCount() const;  // for a won level
  bool IsAnyUnclaimedLevelPassRewards() const;
  void SetAnyUnclaimedLevelPassRewards(bool any);
  bool Pay();  // false: nothing waits

 private:
  void OnWon();
  void OnScrewWon(const EventScrewGameWin&) { OnWon(); }
};
