#include "daily/cards/cards.h"

#include <algorithm>
#include <string>

#include "config/feature_config_managers.h"
#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/enum_name.h"
#include "core/item_types.h"
#include "engine/data/random.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(CollectCardModel);

namespace {
auto& Kept() { return GetStorage<StorageGlobal>().collectCard; }
auto Tables() { return CollectCardConfigManager::Instance(); }
}  // namespace

bool CollectCardModel::HaveCard(int32_t id) const { return Kept().cards.ContainsKey(id); }

// --- packs

std::vector<CollectCardModel::Dealt> CollectCardModel::OpenPack(const ItemData& pack,
                                                                const BiUtil::ItemChangeReasonArgs& reason) {
  auto row = GameConfigManager::Instance()->GetItem(pack.id);
  const bool normal = row && ItemType(row->ItemType) == ItemType::CardNormal;
  std::vector<Dealt> dealt;
  for (auto& card : normal ? DropNormalCard(pack.cnt) : DropGoldCard(pack.cnt))
    dealt.push_back({card, HaveCard(card->Id)});
  for (auto& [card, had] : dealt) AddCard(*card, reason);
  return dealt;
}
std::vector<RowRef<Card>> CollectCardModel::DropNormalCard(int32_t count) {
  std::vector<RowRef<Card>> drawn;
  for (int32_t i = 0; i < count; ++i) {
    const CardType type = DrawType();
    Kept().getNormalTimes = type == CardType::Gold ? 0 : Kept().getNormalTimes + 1;
    if (auto card = Draw(type, drawn)) drawn.push_back(card);
  }
  return drawn;
}
std::vector<RowRef<Card>> CollectCardModel::DropGoldCard(int32_t count) {
  std::vector<RowRef<Card>> drawn;
  for (int32_t i = 0; i < count; ++i)
    if (auto card = Draw(CardType::Gold, drawn)) drawn.push_back(card);
  return drawn;
}
// The first row is gold: it can't come soon after the last gold card, and must come after a long while.
CardType CollectCardModel::DrawType() {
  const auto& global = Tables()->GlobalConfig();
  const auto& rows = Tables()->DropList();
  if (Kept().getNormalTimes >= global.MaxContinueNormalCard) return CardType::Gold;
  const bool soon = Kept().getNormalTimes < global.MinContinueNormalCard;
  int32_t drawn = Chance().Range(soon && !rows.empty() ? rows[0].Weight : 0, 100);
  for (auto& row : rows) {
    if (drawn < row.Weight) return CardType(row.CardType);
    drawn -= row.Weight;
  }
  return CardType::Copper;
}
RowRef<Card> CollectCardModel::Draw(CardType type, const std::vector<RowRef<Card>>& drawn) const {
  const auto& global = Tables()->GlobalConfig();
  const auto cards = Tables()->GetAllCardByType(int32_t(type), drawn);
  auto weight = [&](const RowRef<Card>& card) {
    return HaveCard(card->Id) ? global.OwnedCardWeight : global.NotOwnedCardWeight;
  };
  int32_t sum = 0;
  for (auto& card : cards) sum += weight(card);
  int32_t at = Chance().Range(0, sum);
  for (auto& card : cards)
    if ((at -= weight(card)) < 0) return card;
  return cards.empty() ? nullptr : cards.front();
}

// --- the album

void CollectCardModel::AddCard(const Card& card, BiUtil::ItemChangeReasonArgs reason) {
  auto& kept = Kept();
  reason.boostId = uint32_t(card.Id);
  BiUtil::SendItemChangeEvent(BiUtil::Item::Card, 1, int64_t(kept.cards.Count()) + 1, reason);
  if (HaveCard(card.Id)) {
    kept.point += card.CardPoint;
    BiUtil::SendItemChangeEvent(BiUtil::Item::CardCoin, card.CardPoint, kept.point,
                                {.reason = BiUtil::ItemChangeReason::ChipCardCoin,
                                 .data1 = std::to_string(card.Id),
                                 .boostId = uint32_t(card.Id)});
    BiUtil::SendGameEvent(BiUtil::GameEventCardChip, card.Id, card.CardPoint, *kept.point);
  } else {
    kept.cards.Set(card.Id, int32_t(CardStatus::Get));
    std::string group;
    for (auto& other : Tables()->GetAllCardByGroup(card.GroupId))
      if (HaveCard(other->Id)) group += (group.empty() ? "" : ",") + std::to_string(other->Id);
    BiUtil::SendGameEvent(BiUtil::GameEventGetCardBagAdd, card.Id, card.GroupId, "[" + group + "]");
  }
  BiUtil::SendGameEvent(BiUtil::GameEventGetCard, card.Id, card.GroupId, EnumName(CardSource::chip));
}
