#pragma once
#include <vector>
#include "config/rows/game_system.h"
#include "config/table.h"
#include "core/item_data.h"
#include "core/sub_system.h"

struct IAPSuccessEvent;
struct StorageSignInWheel;

// Two wheels with eight prizes each, which can be spun once a day: one is free, the other needs bought spins. Each spin
// brings the player nearer to a bonus spin with better prizes.
class SignInWheelController : public GlobalSystem<SignInWheelController>, public IInitable {
 public:
  void Init() override;

  struct Track {  // what the player can do with one of the wheels now
    bool canSpin = false, canBonus = false;
    bool bonusNext = false;  // the next spin is the bonus one: it comes before a bought spin, but after the free one
    bool spunToday = false;
    int32_t left = 0;        // bought spins that are left
    float progress = 0;      // towards the next bonus, from 0 to 1
    int64_t nextSpinMs = 0;  // 0: there is no need to wait for the next day
  };
  Track Look(bool free) const;
  RowRef<SignInRewards> RowOf(bool free) const;
  std::vector<ItemData> Prizes(bool free, bool bonus) const;  // by segment

  // The result of Turn, which draws the prize and grants it immediately, before the wheel moves.
  struct Spin {
    int32_t segment = 0;  // from 1; 0: there was no spin left
    int32_t before = 0;   // normal spins made before this one
    ItemData won;
    bool bonus = false;
  };
  Spin Turn(bool free);

  bool HasSpin(bool free) const;  // true: the player can spin now
  bool IsShown();                 // whether its button shows: from the first day on which no daily pack is active
  static inline bool hasButton = false;  // set by developers; players find the wheel on the sign-in's page
  bool TryOpenView();                    // opens the window once a day, if there is a spin

 private:
  int32_t BonusTarget(bool free) const;
  void OnBought(const IAPSuccessEvent& sale);
};
