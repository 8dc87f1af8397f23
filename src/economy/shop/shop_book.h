#pragma once
#include <cstdint>
#include <string_view>
#include <vector>
#include "config/hub/modules/screw_game_iap.h"
#include "config/rows/game.h"
#include "config/table.h"
#include "engine/object/object.h"
#include "storage/record.h"

// One place in a shop: the row that is sold there, and how the store list of the player's group offers it.
struct IAPItemData {
  RowRef<Shop> shopCfg;
  bool popUp = false, popUp2 = false;  // also in the small shop; in that for over 100 missing coins
  int32_t type = 0;                    // of the screw shop: 1 its own page, 2 the triple match's, 0 both
  bool onlyTestGroup = false;
};

// What one of the two shops offers the player, and what he has bought there.
class ShopBook : public engine::Object {
 public:
  ShopBook();
  const std::vector<IAPItemData>& GetIAPItemDatas();  // in their order; the same until the next login
  bool IsInBundleList(int32_t shopId);                // only reached as a later step of another row
  // What stands in the place of a row: itself, or the step that follows once its limit is reached. None: nothing does.
  const IAPItemData* GetDrivedWithBundleList(int32_t shopId);

  int32_t GetPurchasedTimes(int32_t shopId) { return Times().Get(shopId, 0); }
  bool IsPlayerPurchased() { return Times().Count() > 0; }
  int32_t GetNotPayDays();  // since the last purchase, or since the install
  // Counts a purchase, and tells those who measure how valuable players are.
  void AddPurchasedTimes(int32_t shopId, int32_t count = 1);
  void CheckSend3DayLTV();

 protected:
  virtual StorageDictionary<int32_t, int32_t>& Times() = 0;
  virtual Stored<int64_t>& LastBuyTime() = 0;
  virtual std::vector<IAPItemData> ReadItems() = 0;
  virtual void Record(const Shop&) {}

  const IAPItemData* Find(int32_t shopId);

 private:
  float Spent();  // dollars, ever
  void ResetDatas() { items_.clear(); }
  std::vector<IAPItemData> items_;
};

class IAPModel : public ShopBook {
 public:
  static constexpr int32_t ICEBREAK_SHOPID = 1000;

  // The offers of the player's group; none when it has none.
  static RowRef<IAP::RemoveAd> GetRemoveAdCfg();
  static RowRef<IAP::Piggybank> GetPiggyBankCfg();
  static RowRef<IAP::Sign> GetPaySignCfg();
  static RowRef<IAP::SignWheel> GetPaySignWheelCfg();
  static RowRef<IAP::AvatarGift> GetAvatarGiftCfg();

  // For a player who has paid before and now lacks coins to go on: the next step up from what he buys.
  std::vector<RowRef<Shop>> GetShowShopCfgs(int32_t needCoins);

 protected:
  StorageDictionary<int32_t, int32_t>& Times() override;
  Stored<int64_t>& LastBuyTime() override;
  std::vector<IAPItemData> ReadItems() override;
  void Record(const Shop& row) override;
};

class ScrewGameIAPModel : public ShopBook {
 public:
  static bool IsTestGroup();  // of players who may see other rows, in another order
  // What is offered to who lacks so many coins: by what he bought in the last seven days, if anything.
  std::vector<int32_t> PopupShopIds(int32_t needCoins);
  static void RemoveUnsedRecord();  // what he bought before that
  RowRef<Shop> GetFirstPurchase();  // for who never bought such an offer; else none
  static RowRef<ScrewBreakIce> GetFirstChargeCfg();
  static RowRef<IAP::RemoveAd> GetRemoveAdCfg();  // of the player's group; none when it has none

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
