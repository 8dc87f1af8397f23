#pragma once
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
// One purchase. Goods and run travel with the payment, and come even when the game ends in between.
struct PurchaseParam {
  int32_t shopId = 0;           // the row of the shop
  engine::Ref<UIView> asker;    // the screen that shows it, while it is open
  std::vector<ItemData> goods;  // what it promises beyond the row
  std::string run;              // of the event that sells it
  PurchasePlacement placement;
};

// What is bought with real money: one road for every row of the shop, whoever sells it. The row's items are granted,
// counted and saved before anybody hears "IAPSuccess"; screens only show it.
class IAPController : public GlobalSystem<IAPController>, public IInitable {
 public:
  static constexpr int32_t ShopTypeIdFlag = 1000000;  // rows above it are the screw shop's
  void Init() override;

  void Purchase(PurchaseParam what);
  bool IsPaying() const { return sale_ != nullptr; }
  bool HasPurchased() const { return model->IsPlayerPurchased() || screwGameModel->IsPlayerPurchased(); }
  void DeliverLate();  // purchases of earlier runs, as soon as the store is open and the running events are known
  // One that the player paid on the web: what it brings, granted now. Whoever confirms it keeps it in
  // `completePayment`.
  std::vector<ItemData> ClaimReward(const Shop& row, const std::string& payment = "web");
  // More than the row and the goods of a sale: granted by who hears of it, and shown with them.
  static void GrantBesides(const IAPSuccessEvent& sale, std::span<const ItemData> items,
                           const BiUtil::ItemChangeReasonArgs& reason);
  // The shop's free coins, for a video. True: they are his, though the screen may have gone.
  engine::Task<bool> WatchVideo(int32_t shopId, engine::Ref<UIView> asker = nullptr);

  // Coins are missing. Data: for what, to the statistics.
  void OpenPartPopup(int32_t needCoins, ShopPartSource from, std::string data1 = "");

  // --- prices, as the player pays them
  std::string GetPrice(int32_t shopId) const;  // as the store writes it, else the row's own
  std::string GetLocalSymbol() const;
  double GetLocalizedPrice(double dollars) const;  // an estimate, for amounts that nothing costs
  std::string GetLocalizedPriceString(double dollars) const;
  std::string WithCurrency(std::string_view amount) const;  // where the store writes it: before or behind

  std::string IapShopBiData3;  // a mini-game's name, while one runs in another mode's place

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
  bool Book(const IAPSuccessEvent& sale, const std::string& product);  // false: coins came in its place
  void ShowLate(const IAPSuccessEvent& sale);
  void Tell(BiUtil::MonetizationIAPEventType type, const std::string& product,
            BiUtil::MonetizationIAPEventReason reason = {}) const;

  PurchasePlacement placement_;  // of the present one, or the last
  struct Sale {
    std::string product;
    engine::Ref<UIView> asker;
    engine::Guard waits;  // nothing else can be touched
  };
  engine::Task<> LetGo(std::shared_ptr<Sale> sale);
  std::shared_ptr<Sale> sale_;     // for which the player waits
  std::set<std::string> awaited_;  // paid products whose answer he no longer waits for
  bool late_ = false;
  mutable double rate_ = 0;
  std::vector<ItemData> arrived_;  // without a window, and not yet shown
  Underway arrives_;               // the same, kept from the counters until then
  struct {
    std::string product;
    engine::Ref<UIView> notice;
  } waits_;  // what the player reads of a payment that is on its way
  void ShowWaits(const std::string& product);
};

// What a mode tells the statistics of a purchase made in it: where in the level, and how often that was tried. From its
// own .cpp; elsewhere it is "out".
using SalePlace = std::pair<std::string, std::string> (*)();
bool RegisterSalePlace(FsmStateType mode, SalePlace place);
