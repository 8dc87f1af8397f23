#pragma once
#include <string>
#include "config/rows/game.h"
#include "config/table.h"
#include "core/enums/shop.h"
#include "liveops/offers/offer.h"
#include "liveops/offers/pack_view.h"
#include "storage/offers.h"

// Packs for a moment of the player's own: a milestone of his road, no life left after a lost level, a hard one won at
// last. Each has something free and something to buy, for some hours; then its kind rests. One is on offer at a time.
class CustomizedGiftPackController : public GlobalSystem<CustomizedGiftPackController>, public Offer, public IInitable {
 public:
  using Kind = CustomizedGiftPackType;
  void Init() override;
  bool Shown() const override { return OnOffer() != Kind::Max; }
  int64_t LeftMs() const override;
  bool Open(LobbyTurn turn) override;
  bool TryPop(LobbyTurn turn);  // once a showing

  Kind OnOffer() const;  // it keeps its place while it lasts; Max: none
  bool IsActive(Kind kind) const;
  RowRef<Game::CustomizedGiftPack> Row(Kind kind) const;
  engine::Ref<StorageCustomizedGiftPack> Kept(Kind kind) const;  // none: it was never shown
  std::string Desc(Kind kind) const;
  Pack PackOf(Kind kind) const;
  std::vector<ItemData> FreeItems(Kind kind) const;
  std::vector<ItemData> ClaimFree(Kind kind);  // granted; nothing: it was claimed before

 private:
  bool MayStart(Kind kind) const;
  void Start(Kind kind);
  void OnWin();
  void OnExit();
  void OnSale(const IAPSuccessEvent& sale);
  std::string RunOf(Kind kind) const;
  mutable Kind offered_ = Kind::Max;
  bool won_ = false;  // the level that was played last
};
