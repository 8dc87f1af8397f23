#pragma once
#include <vector>
#include "config/rows/game_system.h"
#include "config/table.h"
#include "core/item_data.h"
#include "core/sub_system.h"

struct IAPSuccessEvent;
struct StorageSignInWheel;

// A wheel with eight prizes, to be spun once a day: for nothing, or as often as spins were bought. Each spin brings the
// player nearer to one among better prizes.
class SignInWheelController : public GlobalSystem<SignInWheelController>, public IInitable {
 public:
  void Init() override;

  struct Track {  // what the player may do now
    bool canSpin = false, canBonus = false;
    bool bonusNext = false;  // the next spin is one: a bought one waits for it, the free one goes first
    bool spunToday = false;
    int32_t left = 0;        // bought spins
    float progress = 0;      // towards the next bonus, from 0 to 1
    int64_t nextSpinMs = 0;  // below 1: it waits for nothing but a purchase
  };
  Track Look(bool free) const;
  RowRef<SignInRewards> RowOf(bool free) const;
  std::vector<ItemData> Prizes(bool free, bool bonus) const;  // by segment

  // Drawn, booked and paid by the tap.
  struct Spin {
    int32_t segment = 0;  // from 1; 0: there was none to spin
    int32_t before = 0;   // normal spins made before this one
    ItemData won;
    bool bonus = false;
  };
  Spin Turn(bool free);

  bool HasSpin(bool free) const;          // it waits
  bool IsShown();                         // its own button, from the day on which the old sign-in gave way
  static inline bool has_button = false;  // developers: the wheel is a page of the sign-in, too
  bool TryOpenView();                     // once a day, while there is anything to spin

 private:
  int32_t BonusTarget(bool free) const;
  void OnBought(const IAPSuccessEvent& sale);
};
