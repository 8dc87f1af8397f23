#pragma once
#include <string>
#include "config/rows/game.h"
#include "config/table.h"
#include "core/enums/shop.h"
#include "liveops/offers/offer.h"
#include "liveops/offers/pack_view.h"
#include "storage/offers.h"

// Packs for special moments: the player reaches a milestone, loses a level and has no lives left, or finally wins a
// hard level. Each has a free and a paid part and lasts for a limited time. Then there is a pause before the next pack
// of this kind. Only one pack is on offer at a time.
class CustomizedGiftPackController : public GlobalSystem<CustomizedGiftPackController>, public Offer, public IInitable {
 public:
  using Kind = CustomizedGiftPackType;
  void Init() override;
  bool Shown() const override { return OnOffer() != Kind::Max; }
  int64_t LeftMs() const override;
  bool Open(LobbyTurn turn) override;
  bool TryPop(LobbyTurn turn);  // opens each pack once

  Kind OnOffer() const;  // stays the same until that pack ends; Max: none
  bool IsActive(Kind kind) const;
  RowRef<Game::CustomizedGiftPack> Row(Kind kind) const;
  engine::Ref<StorageCustomizedGiftPack> Record(Kind kind) const;  // null: there has never been one
  std::string Desc(Kind kind) const;
  Pack PackOf(Kind kind) const;
  std::vector<ItemData> FreeItems(Kind kind) const;
  std::vector<ItemData> ClaimFree(Kind kind);  // grants them; empty: they were claimed before

 private:
  bool MayStart(Kind kind) const;
  void Start(Kind kind);
  void OnWin();
  void OnExit();
  void OnSale(const IAPSuccessEvent& sale);
  std::string RunOf(Kind kind) const;
  mutable Kind offered_ = Kind::Max;
  bool won_ = false;  // the last level was won
};
