#pragma once
#include <functional>
#include <memory>
#include <set>
#include <span>
#include <string>
#include <utility>
#include <vector>
#include "core/enums/bi.h"
#include "core/enums/shop.h"
#include "core/fsm_state.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"
#include "economy/purchase/iap_manager.h"
#include "economy/shop/shop_book.h"
#include "items/underway.h"

class UIView;
struct IAPSuccessEvent;

// For the statistics: what led the player to a purchase.
struct PurchasePlacement {
  BiUtil::MonetizationIAPEventPlacement place{};
  std::string data1;
};
// A purchase to be made. `goods` and `run` are stored with the payment, so that they are delivered even if the game is
// closed in between.
struct PurchaseParam {
  int32_t shopId = 0;
  engine::Ref<UIView> asker;    // the screen that shows the result, if it is still open
  std::vector<ItemData> goods;  // what the offer promises in addition to the row's items
  std::string run;              // run of the live event that sells it
  PurchasePlacement placement;
};

// Handles all purchases with real money, whichever screen sells them. The row's items are granted and counted before
// "IAPSuccess" is raised, and saved in one piece with everything that its listeners grant. Screens only show the
// result.
class IAPController : public GlobalSystem<IAPController>, public IInitable {
 public:
  static constexpr int32_t ShopTypeIdFlag = 1000000;  // rows with a higher id belong to the screw shop
  void Init() override;

  void Purchase(PurchaseParam what);
  bool IsPaying() const { return sale_ != nullptr; }
  bool HasPurchased() const { return model->IsPlayerPurchased() || screwGameModel->IsPlayerPurchased(); }
  void DeliverLate();  // delivers earlier payments as soon as the store is open and the live events are known
  // Late payments wait until the player is home. While `offer` exists, those for the rows that it sells don't wait, for
  // example because they continue a level.
  void DeliverIn(UIView& offer, std::function<bool(const Shop&)> sells);
  // Grants what the player has bought on the web, and returns the items. The caller notes the payment in
  // `completePayment` until it is confirmed. `test`: nobody has paid, so no revenue is reported.
  std::vector<ItemData> ClaimReward(const Shop& row, const std::string& payment = "web", bool test = false);
  // For listeners of "IAPSuccess": grants items in addition to the row and the goods of the sale. They are shown
  // together.
  static void GrantBesides(const IAPSuccessEvent& sale, std::span<const ItemData> items,
                           const BiUtil::ItemChangeReasonArgs& reason);
  // Shows a video for the shop's free coins. Returns true if the coins were granted, even if the screen has been closed
  // by then.
  engine::Task<bool> WatchVideo(int32_t shopId, engine::Ref<UIView> asker = nullptr);

  // Opens the small shop when the player lacks coins. `data1` tells the statistics what they were needed for.
  void OpenPartPopup(int32_t needCoins, ShopPartSource from, std::string data1 = "");

  // --- prices in the player's currency
  std::string GetPrice(int32_t shopId) const;  // as the store writes it; in dollars if the store hasn't reported it
  std::string GetLocalSymbol() const;
  double GetLocalizedPrice(double dollars) const;  // an estimate, for amounts that aren't the price of a product
  std::string GetLocalizedPriceString(double dollars) const;
  std::string WithCurrency(std::string_view amount) const;  // puts the currency where the store does: before or after

  std::string IapShopBiData3;  // the mini-game whose levels are shown, for the statistics; empty: none

  engine::Own<IAPModel> model;
  engine::Own<ScrewGameIAPModel> screwGameModel;
  engine::Own<IAPManager> manager;

 private:
  ShopBook& BookOf(const Shop& row) const;
  void OpenStore();
  engine::Task<> Buy(PurchaseParam what);
  engine::Task<> DeliverWhenKnown();
  bool Deliver(const UnfulfilledPayment& payment, SaleRoad road);
  void Count(const Shop& row, const UnfulfilledPayment& payment);
  bool Book(const IAPSuccessEvent& sale, const std::string& product);  // false: coins were granted instead
  void ShowLate(const IAPSuccessEvent& sale);
  void ReportPurchase(BiUtil::MonetizationIAPEventType type, const std::string& product,
                      BiUtil::MonetizationIAPEventReason reason = {}) const;

  PurchasePlacement placement_;  // of the present purchase, or the last one
  struct Sale {
    std::string product;
    engine::Ref<UIView> asker;
    engine::Guard waits;  // shows that the player has to wait, and blocks taps
  };
  engine::Task<> UnblockIfSlow(std::shared_ptr<Sale> sale);
  std::shared_ptr<Sale> sale_;     // the one that the player waits for; null: none
  std::set<std::string> awaited_;  // paid products that arrive later, without blocking the player
  bool late_ = false;
  mutable double rate_ = 0;
  std::vector<ItemData> arrived_;  // delivered without a window, to be shown by a notice
  Underway arrives_;               // keeps `arrived_` off the counters until the notice closes
  struct {
    std::string product;
    engine::Ref<UIView> notice;
  } pendingNotice_;  // about a payment that is being processed; closes when it arrives
  void ShowPendingNotice(const std::string& product);
};

// Returns where a purchase in this mode was made, such as "screw_in", and how often the level was tried, for the
// statistics. Modes that don't register such a function report "out".
using SalePlace = std::pair<std::string, std::string> (*)();
bool RegisterSalePlace(FsmStateType mode, SalePlace place);
