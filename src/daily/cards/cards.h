#pragma once
#include <vector>
#include "config/rows/collect_card.h"
#include "config/table.h"
#include "core/enums/tasks.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"

// The player's album of cards. Packs are opened as soon as they are his; a card that he has already turns into points.
class CollectCardModel : public GlobalSystem<CollectCardModel>, public IInitable {
 public:
  void Init() override {}
  void Release() override {}

  bool HaveCard(int32_t id) const;
  struct Dealt {
    RowRef<Card> card;
    bool had = false;
  };
  std::vector<Dealt> OpenPack(const ItemData& pack, const BiUtil::ItemChangeReasonArgs& reason);

  // Nothing is stored yet. No card comes twice; fewer than asked for when the opened groups have no more.
  std::vector<RowRef<Card>> DropNormalCard(int32_t count);
  std::vector<RowRef<Card>> DropGoldCard(int32_t count);

 private:
  CardType DrawType();
  RowRef<Card> Draw(CardType type, const std::vector<RowRef<Card>>& drawn) const;
  void AddCard(const Card& card, BiUtil::ItemChangeReasonArgs reason);
};
