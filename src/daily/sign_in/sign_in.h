#pragma once
#include <string>
#include <utility>
#include <vector>
#include "config/rows/game.h"
#include "config/table.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "sdk/ads/ad_network.h"

struct IAPSuccessEvent;

// A daily gift, which is larger on every seventh day in a row, and packs that bring coins and items for one day or for
// seven. Days are counted by the server's clock.
class SignInModel : public GlobalSystem<SignInModel>, public IInitable {
 public:
  void Init() override;
  static bool IsOpen();
  static bool HasPaidPage();

  // --- the daily gift
  static bool SignedToday();
  static bool CanSignNow();  // also requires that the server has told the date
  struct Week {
    int32_t next = 1;    // the day of the streak that the next claim reaches
    int32_t place = 1;   // the player's place among the seven days shown
    int32_t before = 0;  // number of days before the first one shown
    bool canSign = true;
    bool missed = false;  // a day was missed, so the streak starts again
  };
  static Week ThisWeek();
  static ItemData RewardOf(int32_t day);                 // the item shown for that day
  std::vector<ItemData> Sign();                          // returns what it grants; empty: done today
  enum class Due : uint8_t { Nothing, Gift, PaidPage };  // PaidPage: due until the player has seen it once
  static Due DueAtHome();
  static void OnShown(bool bySelf);
  static void OnPaidPage();  // called when the player has seen the paid page

  // --- coins for a video; the amount is drawn each day
  static bool HasVideo();
  static int32_t VideoCoins();
  engine::Task<AdEnd> WatchVideo();  // Earned: the coins were granted

  // --- packs
  static int32_t LeftClaims();  // days left of a seven-day pack
  static bool ClaimedToday();
  static bool HasPaidClaim();             // true: today's share of a pack can be claimed
  static bool ShowsPaidWheel();           // true: no pack is active, so the wheel is shown instead
  static inline bool sellsPacks = false;  // set by developers: sells packs instead of the wheel
  static RowRef<PaySign> NextPaid() { return PaidRow(0); }
  static int32_t ShopIdOf(bool week);
  static int32_t Discount();
  std::vector<ItemData> ClaimPaid();                                         // grants today's share; empty: none
  std::vector<ItemData> TakeBought() { return std::exchange(bought_, {}); }  // granted with the last purchase

 private:
  static RowRef<PaySign> PaidRow(int32_t claim);  // 0: the next one
  std::vector<ItemData> GrantPaid(bool bought);
  void OnBought(const IAPSuccessEvent& sale);
  std::vector<ItemData> bought_;
};

int64_t LeftToday();  // ms until the next day begins
