#pragma once
#include <vector>
#include "config/hub/modules/revive_gift_pack.h"
#include "config/rows/game.h"
#include "config/table.h"
#include "core/sub_system.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "modes/match/level/level_stop.h"
#include "storage/offers.h"
#include "ui/view.h"
#include "ui/widgets/early_tap_filter.h"

struct IAPSuccessEvent;

// A pack that is offered when a level is about to be lost. Buying it also continues the level for free. Its price rises
// with each purchase, and falls when the player declines it several times in a row. The triple match and
// the screw puzzle each have their own.
class ReviveOffer : public SubSystem, public IInitable {
 public:
  void Init() override;
  bool IsUnLock() const;
  bool CanShow() const;  // unlocked, and not shown for a while
  // Draws one of the packs at the player's price level. Returns null if the tables have none.
  RowRef<Game::ReviveGiftPack> GetCurrentShowPack();
  void SetShowTime();
  void AddNotBuyTimes();  // called when it was shown but not bought
  void CheckUpBuyLevel();
  void CheckDownBuyLevel();
  virtual const char* SoldEvent() const = 0;

 protected:
  virtual RowRef<ReviveGiftPack::Revive> FindSettings() const = 0;  // of the player's group
  virtual std::vector<RowRef<Game::ReviveGiftPack>> Packs() const = 0;
  virtual StorageReviveGiftPack& Record() const = 0;
  virtual int32_t PlayerLevel() const = 0;
  virtual int32_t Refusals() const = 0;  // refusals in a row that lower its price

 private:
  void OnSale(const IAPSuccessEvent& event);
  RowRef<ReviveGiftPack::Revive> Settings() const;
  mutable RowRef<ReviveGiftPack::Revive> settings_;  // an offer doesn't change while the game runs
};

class ReviveGiftPackController : public GlobalSystem<ReviveGiftPackController, ReviveOffer> {
 public:
  const char* SoldEvent() const override;

 private:
  RowRef<ReviveGiftPack::Revive> FindSettings() const override;
  std::vector<RowRef<Game::ReviveGiftPack>> Packs() const override;
  StorageReviveGiftPack& Record() const override;
  int32_t PlayerLevel() const override;
  int32_t Refusals() const override;
};

// The pack in the window in which a lost level can be continued.
class ReviveOfferView : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  engine::Task<> OnViewClose() override;

 protected:
  virtual ReviveOffer& Offer() const = 0;
  struct Promise {
    const char *text, *icon;
  };
  virtual Promise Promises(LevelStop reason) const = 0;

 private:
  void AddCell(int32_t id, int32_t count);
  void OnBuy();
  void OnSale(const IAPSuccessEvent& event);
  void FlyAll();
  RowRef<Game::ReviveGiftPack> pack_;
  std::vector<engine::Ref<engine::Node>> cells_;
  bool bought_ = false;
  EarlyTapFilter earlyTaps_;  // the window opens while the player is tapping toys
  Bound<engine::Label> desc_{this, "DescText"};
  Bound<engine::Image> type_{this, "TypeImage"};
  Bound<engine::Node> coin_{this, "Coin"};
  Bound<engine::Label> coins_{this, "Coin/Text"};
  Bound<engine::Node> items_{this, "Items"};
  Bound<engine::Node> item_{this, "Items/Item1"};
  Bound<engine::Node> tag_{this, "DiscountTag"};
  Bound<engine::Label> tagText_{this, "DiscountTag/Text"};
  Bound<engine::Button> buy_{this, "BuyButton", &ReviveOfferView::OnBuy};
  Bound<engine::Label> price_{this, "BuyButton/Price/Text"};
};
