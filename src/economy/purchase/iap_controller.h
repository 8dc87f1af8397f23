#pragma once
#include <string>
#include <utility>
#include <vector>
#include "core/enums/bi.h"
#include "core/enums/shop.h"
#include "core/fsm_state.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "economy/purchase/iap_manager.h"
#include "economy/shop/shop_book.h"

class UIView;
struct IAPSuccessEvent;

// What is bought with real money: one road for every row of the shop, whoever sells it. The row's items are granted,
// counted and saved before anybody hears "IAPSuccess"; screens only show it.
class IAPController : public GlobalSystem<IAPController>, public IInitable {
 public:
  static constexpr int32_t ShopTypeIdFlag = 1000000;  // rows above it are the screw shop's
  void Init() override;

  // The asker is the screen that shows the purchase while it is open. Goods are what it promises beyond the row, run
  // is that of the event which sells it. Both travel with the payment, and come even when the game ends in between.
  void Purchase(int32_t shopId, engine::Ref<UIView> asker = nullptr, std::vector<ItemData> goods = {},
                std::string run = {});
  bool IsPaying() const { return paying_; }
  void DeliverLate();  // purchases of earlier runs, as soon as the store is open and the running events are known
  // One that the player paid on the web: its items, granted now. Whoever confirms it keeps it in `completePayment`.
  std::vector<ItemData> ClaimReward(const Shop& row, const std::string& payment = "web");
  // The shop's free coins, for a video. True: they are his, though the screen may have gone.
  engine::Task<bool> WatchVideo(int32_t shopId, engine::Ref<UIView> asker = nullptr);

  static bool AmongScrews();  // the player is in the screw puzzle, or on its page of the lobby
  void OpenPartPopup(int32_t needCoins, ShopPartSource from);  // coins are missing

  // --- prices, as the player pays them
  std::string GetPrice(int32_t shopId) const;  // as the store writes it, else the row's own
  std::string GetLocalSymbol() const;
  double GetLocalizedPrice(double dollars) const;  // an estimate, for amounts that nothing costs
  std::string GetLocalizedPriceString(double dollars) const;

  // --- for the statistics: where the next purchase begins
  void SetIAPBiParaPlacement(BiUtil::MonetizationIAPEventPlacement placement, std::string data1 = "") {
    placement_ = placement, data1_ = std::move(data1);
  }
  std::string IapShopBiData3;  // a mini-game's name, while one runs in another mode's place

  engine::Own<IAPModel> model;
  engine::Own<ScrewGameIAPModel> screwGameModel;
  engine::Own<IAPManager> manager;

 private:
  ShopBook& BookOf(const Shop& row) const;
  void OpenStore();
  engine::Task<> Buy(int32_t shopId, engine::Ref<UIView> asker, std::vector<ItemData> goods, std::string run);
  engine::Task<> DeliverWhenKnown();
  bool Deliver(const UnfulfilledPayment& payment, SaleRoad road);
  void Count(const Shop& row, const UnfulfilledPayment& payment);
  void Book(IAPSuccessEvent sale, const std::string& product);
  void ShowLate(const IAPSuccessEvent& sale);
  void Tell(BiUtil::MonetizationIAPEventType type, const std::string& product,
            BiUtil::MonetizationIAPEventReason reason = {}) const;

  BiUtil::MonetizationIAPEventPlacement placement_{};
  std::string data1_;
  engine::Ref<UIView> asker_;
  bool paying_ = false, late_ = false;
  mutable double rate_ = 0;
  std::vector<ItemData> arrived_;  // without a window, and not yet shown
};

// What a mode tells the statistics of a purchase made in it: where in the level, and how often that was tried. From its
// own .cpp; elsewhere it is "out".
using SalePlace = std::pair<std::string, std::string> (*)();
bool RegisterSalePlace(FsmStateType mode, SalePlace place);
