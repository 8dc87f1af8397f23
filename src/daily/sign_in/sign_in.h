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

// Something small for whoever looks in each day, more on every seventh day in a row; and packs that bring coins for one
// day or for seven. Days are those of the server's clock.
class SignInModel : public GlobalSystem<SignInModel>, public IInitable {
 public:
  void Init() override;
  static bool IsOpen();
  static bool HasPaidPage();

  // --- each day
  static bool SignedToday();
  static bool CanSignNow();  // the server has told the date, too
  struct Week {
    int32_t next = 1;    // the day in a row that the next sign reaches
    int32_t place = 1;   // where the player stands among the seven days that are shown
    int32_t before = 0;  // days before the first of them
    bool canSign = true;
    bool missed = false;  // a day, so it begins anew
  };
  static Week ThisWeek();
  static ItemData RewardOf(int32_t day);                 // the one that shows
  std::vector<ItemData> Sign();                          // granted; empty: it was done today
  enum class Due : uint8_t { Nothing, Gift, PaidPage };  // the second page until it was seen once
  static Due DueAtHome();
  static void OnShown(bool bySelf);
  static void OnPaidPage();  // the player has seen it

  // --- coins for a video, as many as the day says
  static bool HasVideo();
  static int32_t VideoCoins();
  engine::Task<AdEnd> WatchVideo();  // earned: they are the player's

  // --- packs
  static int32_t LeftClaims();  // of a pack of seven days
  static bool ClaimedToday();
  static bool HasPaidClaim();              // it waits today
  static bool ShowsPaidWheel();            // no pack runs: the wheel takes its place
  static inline bool sells_packs = false;  // developers: no wheel does
  static RowRef<PaySign> NextPaid() { return PaidRow(0); }
  static int32_t ShopIdOf(bool week);
  static int32_t Discount();
  std::vector<ItemData> ClaimPaid();                                         // granted; empty: nothing waits
  std::vector<ItemData> TakeBought() { return std::exchange(bought_, {}); }  // granted with the last purchase

 private:
  static RowRef<PaySign> PaidRow(int32_t claim);  // 0: the next one
  std::vector<ItemData> GrantPaid(bool bought);
  void OnBought(const IAPSuccessEvent& sale);
  std::vector<ItemData> bought_;
};

int64_t LeftToday();  // ms until the next day begins
