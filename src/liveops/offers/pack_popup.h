#pragma once
#include "liveops/framework/ending_popup.h"
#include "liveops/offers/pack_view.h"
#include "ui/widgets/countdown.h"

// Sells one row of the shop, and closes when its goods were seen (SellsAgain: the last ones), or when its time is over.
// Offers differ in their templates and in the row.
class PackPopup : public EndingPopup {
 public:
  void OnViewOpen(ViewParam param) override;

 protected:
  virtual int32_t ShopId() const = 0;
  virtual std::vector<ItemData> Goods() const { return {}; }  // promised beyond the row
  virtual std::string Run() const { return {}; }              // of the event that sells it
  virtual PurchasePlacement Placement() const { return {}; }
  virtual int64_t EndMs() const { return 0; }                          // of the sale; 0: it has none
  virtual bool SellsAgain() const { return false; }                    // after a purchase
  virtual bool IsInPicture(const Game::Item&) const { return false; }  // it needs no cell
  virtual const ViewKind& RewardWindow() const;                        // shows what was bought
  virtual void ShowBought(std::vector<ItemData> items);                // all of it is booked
  PackView& View() const { return *pack_; }
  bool Outlives(uint64_t now) override { return sold_ || !EndMs() || int64_t(now) < EndMs(); }
  void Offer();  // again, when what it promises has changed
  void LockButtons();

 private:
  void ShowTime() override;
  void OnSeen();
  void OnClose() { DoViewClose(); }
  void OnBought(const IAPSuccessEvent& sale) {
    sold_ = true;
    ShowBought(sale.gains->came);
  }
  engine::Ref<PackView> pack_;
  bool sold_ = false;
  Bound<engine::Node> root_{this, "Root"};
  Bound<Countdown> time_{this, "Root/Countdown", kMayMiss};
  Bound<engine::Button> close_{this, "Root/CloseButton", &PackPopup::OnClose};
};

// That of an event: it sells as long as this goes on, and while its rewards wait.
template <class Event>
class EventPackPopup : public PackPopup {
 protected:
  const LiveEvent* EndsWith() override { return &*Event::Instance(); }
  std::string Run() const override { return Event::Instance()->Run().id; }
  int64_t EndMs() const override { return Event::Instance()->EndMs(); }
};
