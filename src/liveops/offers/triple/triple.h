#pragma once
#include <string>
#include "config/rows/event_offers.h"
#include "core/enums/shop.h"
#include "liveops/framework/copies.h"
#include "liveops/offers/event_offer.h"
#include "lobby/lobby_entries.h"
#include "storage/event_offers.h"

struct TripleCopy {
  const char* name;
  EActivityType kind;
  const char* packs = "base";  // name of the table with the packs
  std::string ViewName(std::string_view role) const { return std::string(name).append(role); }
  std::string Folder() const { return std::string("Activities/").append(name); }
};
inline constexpr TripleCopy kTripleCopy{"TripleGiftPack", EActivityType::OPS_EVENT_TYPE_TRIPLE_GIFT_PACK};

// Three packs, and a fourth one that contains them all at a lower price. The player can buy one of the four, once. The
// offer of the screw puzzle derives from this class and overrides the differences.
class TripleOffer : public EventOffer, public OfCopy<TripleOffer, TripleCopy> {
 public:
  static constexpr size_t kPacks = 4;  // the last one contains all others
  explicit TripleOffer(const TripleCopy& copy, LevelsOf levels = LevelsOf::Heaps);
  static bool Join(const TripleCopy& copy, std::string button, uint8_t pages);  // registers its button and its window
  bool IsOpen() const override;
  int32_t UnlockLevel() const override;
  bool Open(LobbyTurn turn) override;
  bool TryPop(LobbyTurn turn);                         // once a day
  const TripleGiftPackBase* Gift(size_t place) const;  // null: not for the player's group

 protected:
  struct RecordFields {
    Stored<int32_t>& buyId;
    Stored<std::string>& lastPopupTime;
  };
  virtual RecordFields Record() const;
  virtual std::vector<int32_t> Gifts() const;  // ids of the packs for the player
  virtual IAPShopType ShopKind() const { return IAPShopType::Triple; }

 private:
  bool Sells(const Shop& row) const override { return row.ShopType == int32_t(ShopKind()); }
  void Book(const IAPSuccessEvent& sale) override;
  EventTable<TripleGiftPackBase> packs_{*this, Copy().packs};
};
