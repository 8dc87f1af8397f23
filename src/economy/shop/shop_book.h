#pragma once
#include <cstdint>
#include <string_view>
#include <vector>
#include "config/hub/modules/screw_game_iap.h"
#include "config/rows/game.h"
#include "config/table.h"
#include "engine/object/object.h"
#include "storage/record.h"

// An entry of a shop: the row that it sells, and how the store list of the player's group offers that.
struct IAPItemData {
  RowRef<Shop> shopCfg;
  // Whether the row is among the small shop's usual offers, and among the larger ones for players who lack over 100
  // coins.
  bool popUp = false, popUp2 = false;
  int32_t type = 0;  // of screw rows: 1 screw shop, 2 the triple match's shop, 0 both
  bool onlyTestGroup = false;
};

// What one of the two shops offers the player, and what they have bought there.
class ShopBook : public engine::Object {
 public:
  ShopBook();
  const std::vector<IAPItemData>& GetIAPItemDatas();  // by OrderId; read again after each login
  bool IsInBundleList(int32_t shopId);                // true: only offered as a later step of another row
  // Returns what is sold in the place of a row: the row itself or, once its purchase limit is reached, the next step of
  // its bundle list. Returns null if there is none.
  const IAPItemData* GetDrivedWithBundleList(int32_t shopId);

  int32_t GetPurchasedTimes(int32_t shopId) { return Times().Get(shopId, 0); }
  bool IsPlayerPurchased() { return Times().Count() > 0; }
  int32_t GetNotPayDays();  // days since the last purchase, or since the install
  // Counts a purchase. In the first week after the install, also tells tracking services when the player's spending
  // reaches certain amounts.
  void AddPurchasedTimes(int32_t shopId, int32_t count = 1);
  void CheckSend3DayLTV();

 protected:
  virtual StorageDictionary<int32_t, int32_t>& Times() = 0;
  virtual Stored<int64_t>& LastBuyTime() = 0;
  virtual std::vector<IAPItemData> ReadItems() = 0;
  virtual void Record(const Shop&) {}

  const IAPItemData* Find(int32_t shopId);

 private:
  float Spent();  // in total, in dollars
  void ResetDatas();
  std::vector<IAPItemData> items_;
};

class IAPModel : public ShopBook {
 public:
  static constexpr int32_t ICEBREAK_SHOPID = 1000;

  // The offers for the player's group; null if it has none.
  static RowRef<IAP::RemoveAd> GetRemoveAdCfg();
  static RowRef<IAP::Piggybank> GetPiggyBankCfg();
  static RowRef<IAP::Sign> GetPaySignCfg();
  static RowRef<IAP::SignWheel> GetPaySignWheelCfg();
  static RowRef<IAP::AvatarGift> GetAvatarGiftCfg();

  // Offers for a player who has paid before and now lacks coins to continue a level, chosen by what they bought in the
  // last week.
  std::vector<RowRef<Shop>> GetShowShopCfgs(int32_t needCoins);

 protected:
  StorageDictionary<int32_t, int32_t>& Times() override;
  Stored<int64_t>& LastBuyTime() override;
  std::vector<IAPItemData> ReadItems() override;
  void Record(const Shop& row) override;
};

class ScrewGameIAPModel : public ShopBook {
 public:
  static bool IsTestGroup();  // true: more rows in the whole shop, and another order in the small one
  // Rows to offer a player who is short of needCoins, based on their purchases of the last seven days, if any.
  std::vector<int32_t> PopupShopIds(int32_t needCoins);
  static void RemoveUnsedRecord();  // removes purchases that are older than seven days
  RowRef<Shop> GetFirstPurchase();  // the offer for a first purchase; null once the player has bought one
  static RowRef<ScrewBreakIce> GetFirstChargeCfg();
  static RowRef<IAP::RemoveAd> GetRemoveAdCfg();  // for the player's group; null if it has none

 protected:
  StorageDictionary<int32_t, int32_t>& Times() override;
  Stored<int64_t>& LastBuyTime() override;
  std::vector<IAPItemData> ReadItems() override;
  void Record(const Shop& row) override;

 private:
  static bool IsFirstChargeItem(int32_t shopId);
  bool IsFirstChargePurchased();
  int32_t NextStep(std::string_view method, std::string_view column, int32_t usual);
};
