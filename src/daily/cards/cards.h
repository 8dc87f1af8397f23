#pragma once
#include <vector>
#include "config/rows/collect_card.h"
#include "config/table.h"
#include "core/enums/tasks.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"

// The player's album of cards. Packs are opened as soon as they are granted. A card that the player already has turns
// into points.
class CollectCardModel : public GlobalSystem<CollectCardModel>, public IInitable {
 public:
  static bool IsUnlock();

  bool HaveCard(int32_t id) const;
  CardStatus StatusOf(int32_t id) const;
  int32_t CountCards() const;
  struct Dealt {
    RowRef<Card> card;
    bool had = false;
  };
  std::vector<Dealt> OpenPack(const ItemData& pack, const BiUtil::ItemChangeReasonArgs& reason);
  // Opens a granted pack immediately. Its cards wait here for the window that shows them, if one ever does.
  void Grant(const ItemData& pack, const BiUtil::ItemChangeReasonArgs& reason);
  std::vector<Dealt> TakeDealt(const ItemData& pack);          // empty: no such pack is waiting
  void SetCardSource(CardSource source) { source_ = source; }  // where the next cards come from, for statistics

  // --- groups of nine
  struct GroupState {
    int32_t held = 0, unseen = 0, all = 0;
    bool unlocked = false, claimed = false;
    bool CanClaim() const { return unlocked && !claimed && all > 0 && held == all; }
    bool IsComplete() const { return unlocked && (claimed || (all > 0 && held == all)); }
  };
  GroupState StateOf(const CollectCard::Group& group) const;
  void SetSeen(const CollectCard::Group& group);
  std::vector<ItemData> Claim(const CollectCard::Group& group);  // returns what it grants; empty: incomplete or claimed

  // --- points, for cards that the player already had
  int32_t Points() const;
  int32_t ShownPoints() const;  // the points that the album's bar has shown so far
  void SetPointsShown(int32_t points);
  static int32_t GoldPrice();
  bool Exchange();  // buys a gold card, which then waits to be shown; false: too few points, or no such card

  bool HasClaim() const;
  int32_t News() const;  // number of new cards, plus one if a gold card can be bought

  // Draw cards without storing them. A card only repeats among them if the unlocked groups have no other left.
  std::vector<RowRef<Card>> DropNormalCard(int32_t count);
  std::vector<RowRef<Card>> DropGoldCard(int32_t count);

 private:
  struct Pack {
    ItemData item;
    std::vector<Dealt> cards;
  };
  CardType DrawType();
  RowRef<Card> Draw(CardType type, const std::vector<RowRef<Card>>& drawn) const;
  void AddCard(const Card& card, BiUtil::ItemChangeReasonArgs reason);
  std::vector<Pack> dealt_;
  CardSource source_ = CardSource::chip;
};
