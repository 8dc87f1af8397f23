#pragma once
#include "core/events/economy.h"
#include "economy/purchase/iap_controller.h"
#include "lobby/lobby_entry.h"

// Something that is sold in the lobby for a while. Its button, the lobby's check and its window ask one object, so that
// what is shown is what is sold:
//   class NewIceBreakModel : public GlobalSystem<NewIceBreakModel>, public Offer { … };
//   RegisterLobbyEntry({"ButtonNewIceBreakingPack", &kViewKind<OfferEntry<NewIceBreakModel>>});
class Offer {
 public:
  virtual ~Offer() = default;
  virtual bool Shown() const = 0;
  virtual int64_t LeftMs() const { return 0; }  // 0: no end is told
  virtual int32_t Priced() const { return 0; }  // a row of the shop: its price stands on the button, else the countdown
  virtual bool Open(LobbyTurn turn) = 0;        // false: nothing opened
};

template <class Model>
class OfferEntry : public LobbyEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    RefreshOn(IAPSuccessEvent::kName);
    LobbyEntry::OnViewOpen(std::move(param));
  }

 protected:
  LobbyFace Face() override {
    const int32_t row = It().Priced();
    return {.text = row ? IAPController::Instance()->GetPrice(row) : "", .leftMs = It().LeftMs()};
  }

 private:
  static Offer& It() { return *Model::Instance(); }
  bool Shown() override { return It().Shown(); }
  void OnTap() override { It().Open({}); }
};
