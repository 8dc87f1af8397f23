#pragma once
#include <vector>
#include "core/events/economy.h"
#include "economy/shop/buy_button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "ui/popup.h"

namespace Game {
struct Item;
}

// Sells one row of the shop, and closes when its goods were seen. Offers differ in their templates and in the row.
class PackPopup : public UIPopup {
 public:
  void OnViewOpen(ViewParam param) override;

 protected:
  virtual int32_t ShopId() const = 0;
  virtual bool IsInPicture(const Game::Item&) const { return false; }  // it needs no cell
  virtual void ShowBought();                                           // all of it is booked
  int32_t Coins() const { return coinAmount_; }
  void LockButtons();

 private:
  void ShowItems();
  void OnClose() { DoViewClose(); }
  void OnSale(const IAPSuccessEvent& sale);
  int32_t shopId_ = 0, coinAmount_ = 0;
  Bound<engine::Label> title_{this, "Root/TitleText"};
  Bound<engine::Image> icon_{this, "Root/Icon"};
  Bound<engine::Node> coins_{this, "Root/CoinGroup"};
  Bound<engine::Label> coinCount_{this, "Root/CoinGroup/NumberText"};
  Bound<engine::Node> items_{this, "Root/Items"};
  Bound<BuyButton> buy_{this, "Root/BuyButton"};
  Bound<engine::Button> close_{this, "Root/CloseButton", &PackPopup::OnClose};
};
