#pragma once
#include "liveops/framework/live_event.h"
#include "liveops/offers/pack_view.h"
#include "ui/popup.h"
#include "ui/widgets/countdown.h"

// Sells one row of the shop, and closes when its goods were seen. Offers differ in their templates and in the row.
class PackPopup : public UIPopup {
 public:
  void OnViewOpen(ViewParam param) override;

 protected:
  virtual int32_t ShopId() const = 0;
  virtual std::vector<ItemData> Goods() const { return {}; }           // promised beyond the row
  virtual std::string Run() const { return {}; }                       // of the event that sells it
  virtual int64_t EndMs() const { return 0; }                          // for Root/Countdown
  virtual bool IsInPicture(const Game::Item&) const { return false; }  // it needs no cell
  virtual const ViewKind& RewardWindow() const;                        // shows what was bought
  virtual void ShowBought(std::vector<ItemData> items);                // all of it is booked
  PackView& View() const { return *pack_; }
  void Offer();  // again, when what it promises has changed
  void LockButtons();

 private:
  void OnClose() { DoViewClose(); }
  void OnBought(const IAPSuccessEvent& sale) { ShowBought(Pack::Bought(sale)); }
  engine::Ref<PackView> pack_;
  Bound<engine::Node> root_{this, "Root"};
  Bound<Countdown> time_{this, "Root/Countdown", kMayMiss};
  Bound<engine::Button> close_{this, "Root/CloseButton", &PackPopup::OnClose};
};

// That of an event: it tells how long this goes on, or its rewards wait.
template <class Event>
class EventPackPopup : public PackPopup {
 protected:
  std::string Run() const override { return Event::Instance()->Run().id; }
  int64_t EndMs() const override {
    const LiveEvent& event = *Event::Instance();
    return int64_t(event.LeftMs() > 0 ? event.Run().end : event.Run().rewardEnd);
  }
};
