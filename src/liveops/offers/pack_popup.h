#pragma once
#include "liveops/framework/ending_popup.h"
#include "liveops/offers/pack_view.h"
#include "ui/widgets/countdown.h"

// A window that sells one row of the shop. It closes after the player has seen the purchased items (if SellsAgain, only
// after the last purchase) or when the sale ends. Offers differ in their templates and in the row.
class PackPopup : public EndingPopup {
 public:
  void OnViewOpen(ViewParam param) override;

 protected:
  virtual int32_t ShopId() const = 0;
  virtual std::vector<ItemData> Goods() const { return {}; }  // items that are promised in addition to the row
  virtual std::string Run() const { return {}; }              // Run().id of the event that sells it
  virtual PurchasePlacement Placement() const { return {}; }
  virtual int64_t EndMs() const { return 0; }                          // end of the sale; 0: none
  virtual bool SellsAgain() const { return false; }                    // true: another purchase is possible
  virtual bool IsInPicture(const Game::Item&) const { return false; }  // shown by the window's picture, not by a cell
  virtual const ViewKind& RewardWindow() const;                        // the window that shows the purchased items
  virtual void ShowBought(std::vector<ItemData> items);                // called when everything has been granted
  PackView& View() const { return *pack_; }
  bool IsUsefulAt(uint64_t now) override {
    return sold_ || (EndingPopup::IsUsefulAt(now) && (!EndMs() || int64_t(now) < EndMs()));
  }
  void Offer();  // call it again when the offered items have changed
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
  Bound<Countdown> time_{this, "Root/Countdown", kOptional};
  Bound<engine::Button> close_{this, "Root/CloseButton", &PackPopup::OnClose};
};

// The pack window of an event. It sells until the event's claim time ends.
template <class Event>
class EventPackPopup : public PackPopup {
 protected:
  const LiveEvent* BelongsTo() override { return &*Event::Instance(); }
  std::string Run() const override { return Event::Instance()->Run().id; }
  int64_t EndMs() const override { return Event::Instance()->EndMs(); }
};

// The pack window of a board that can be used for another day after the event's end. Like the board, it counts down to
// the end, and then says that this is the last day.
template <class Event>
class BoardPackPopup : public EventPackPopup<Event> {
  void ShowTime() override {
    if (Event::Instance()->LeftMs() <= 0) return time_->SayOver();
    time_->Until(int64_t(Event::Instance()->Run().end), {this, &BoardPackPopup::ShowTime});
  }
  Bound<Countdown> time_{this, "Root/Countdown"};
};
