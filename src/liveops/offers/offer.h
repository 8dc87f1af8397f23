#pragma once
#include "core/events/economy.h"
#include "economy/purchase/iap_controller.h"
#include "lobby/lobby_entry.h"

// Something that the lobby sells, usually for a limited time. Its button, the lobby's check and its window all ask the
// same object, so that they agree on what is sold:
//   class NewIceBreakModel : public GlobalSystem<NewIceBreakModel>, public Offer { … };
//   RegisterLobbyEntry({"ButtonNewIceBreakingPack", &kViewKind<OfferEntry<NewIceBreakModel>>});
class Offer {
 public:
  virtual ~Offer() = default;
  virtual bool Shown() const = 0;
  virtual int64_t LeftMs() const { return 0; }  // 0: no countdown
  virtual int32_t Priced() const { return 0; }  // shop row whose price the button shows; 0: it shows the countdown
  virtual bool Open(LobbyTurn turn) = 0;        // false: it could not open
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
