#include "daily/cards/cards.h"

#include <algorithm>
#include <string>

#include "assets/resources.h"
#include "config/feature_config_managers.h"
#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/tasks.h"
#include "core/item_types.h"
#include "core/services/currency_service.h"
#include "core/text/enum_name.h"
#include "engine/data/random.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "lobby/chests/level_chest_model.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(CollectCardModel);

namespace {
auto& Record() { return GetStorage<StorageGlobal>().collectCard; }
auto Tables() { return CollectCardConfigManager::Instance(); }
constexpr int32_t kGoldPack = 10002;  // item id
void TellAlbum() { EventDispatcher::Instance().DispatchEvent(EventName::CollectCardRefresh); }

void Grant(const Game::Item&, const ItemData& pack, const BiUtil::ItemChangeReasonArgs& reason) {
  auto& album = *CollectCardModel::Instance();
  if (reason.reason == BiUtil::ItemChangeReason::Iap) album.SetCardSource(CardSource::customized);
  album.Grant(pack, reason);
}
bool TakesCards(CardSource from) {
  if (CollectCardModel::IsUnlock()) CollectCardModel::Instance()->SetCardSource(from);
  return CollectCardModel::IsUnlock();
}
[[maybe_unused]] const bool joined = RegisterReward(ItemType::CardNormal, &Grant) &&
                                     RegisterReward(ItemType::CardGold, &Grant) &&
                                     (LevelChestModel::takesCards = &TakesCards);
}  // namespace

bool CollectCardModel::IsUnlock() { return Currency::Get().MainLevel() >= Tables()->GlobalConfig().UnlockLevel; }
bool CollectCardModel::HaveCard(int32_t id) const { return Record().cards.ContainsKey(id); }
CardStatus CollectCardModel::StatusOf(int32_t id) const { return CardStatus(Record().cards.Get(id, 0)); }
int32_t CollectCardModel::CountCards() const { return int32_t(Record().cards.Count()); }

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
void CollectCardModel::Grant(const ItemData& pack, const BiUtil::ItemChangeReasonArgs& reason) {
  constexpr size_t kMost = 20;  // older packs are dropped, because not every window shows the cards
  if (dealt_.size() == kMost) dealt_.erase(dealt_.begin());
  dealt_.push_back({pack, OpenPack(pack, reason)});
  PrepareAtlas("CardAtlas");  // loads early: the window with the reward comes before the cards
  TellAlbum();
}
std::vector<CollectCardModel::Dealt> CollectCardModel::TakeDealt(const ItemData& pack) {
  // Takes the latest match, because an earlier pack may have stayed here unseen.
  const auto found = std::ranges::find(dealt_.rbegin(), dealt_.rend(), pack, &Pack::item);
  if (found == dealt_.rend()) return {};
  auto cards = std::move(found->cards);
  dealt_.erase(std::next(found).base());
  return cards;
}
std::vector<RowRef<Card>> CollectCardModel::DropNormalCard(int32_t count) {
  std::vector<RowRef<Card>> drawn;
  for (int32_t i = 0; i < count; ++i) {
    const CardType type = DrawType();
    Record().getNormalTimes = type == CardType::Gold ? 0 : Record().getNormalTimes + 1;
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
// The first row is gold. A gold card can't follow the last one too soon, and must come after a certain number of other
// cards.
CardType CollectCardModel::DrawType() {
  const auto& global = Tables()->GlobalConfig();
  const auto& rows = Tables()->DropList();
  if (Record().getNormalTimes >= global.MaxContinueNormalCard) return CardType::Gold;
  const bool soon = Record().getNormalTimes < global.MinContinueNormalCard;
  int32_t drawn = Chance().Range(soon && !rows.empty() ? rows[0].Weight : 0, 100);
  for (auto& row : rows) {
    if (drawn < row.Weight) return CardType(row.CardType);
    drawn -= row.Weight;
  }
  return CardType::Copper;
}
RowRef<Card> CollectCardModel::Draw(CardType type, const std::vector<RowRef<Card>>& drawn) const {
  const auto& global = Tables()->GlobalConfig();
  auto cards = Tables()->GetAllCardByType(int32_t(type), drawn);
  // If the pack already has all cards of this type, take one of another type, or else repeat one.
  for (CardType other : {CardType::Copper, CardType::Silver, CardType::Gold})
    if (cards.empty()) cards = Tables()->GetAllCardByType(int32_t(other), drawn);
  if (cards.empty()) cards = Tables()->GetAllCardByType(int32_t(type));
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
  auto& record = Record();
  reason.boostId = uint32_t(card.Id);
  BiUtil::SendItemChangeEvent(BiUtil::Item::Card, 1, int64_t(record.cards.Count()) + 1, reason);
  if (HaveCard(card.Id)) {
    record.point += card.CardPoint;
    BiUtil::SendItemChangeEvent(BiUtil::Item::CardCoin, card.CardPoint, record.point,
                                {.reason = BiUtil::ItemChangeReason::ChipCardCoin,
                                 .data1 = std::to_string(card.Id),
                                 .boostId = uint32_t(card.Id)});
    BiUtil::SendGameEvent(BiUtil::GameEventCardChip, card.Id, card.CardPoint, record.point);
  } else {
    record.cards.Set(card.Id, int32_t(CardStatus::Get));
    std::string group;
    for (auto& other : Tables()->GetAllCardByGroup(card.GroupId))
      if (HaveCard(other->Id)) group += (group.empty() ? "" : ",") + std::to_string(other->Id);
    BiUtil::SendGameEvent(BiUtil::GameEventGetCardBagAdd, card.Id, card.GroupId, "[" + group + "]");
  }
  BiUtil::SendGameEvent(BiUtil::GameEventGetCard, card.Id, card.GroupId, EnumName(source_));
}

// --- groups

CollectCardModel::GroupState CollectCardModel::StateOf(const CollectCard::Group& group) const {
  GroupState state;
  state.unlocked = Currency::Get().MainLevel() >= group.UnlockLevel;
  state.claimed = Record().claimedGroup.Contains(group.Id);
  for (auto& card : Tables()->GetAllCardByGroup(group.Id)) {
    const CardStatus status = StatusOf(card->Id);
    ++state.all;
    state.held += status != CardStatus::No;
    state.unseen += status == CardStatus::Get;
  }
  return state;
}
void CollectCardModel::SetSeen(const CollectCard::Group& group) {
  for (auto& card : Tables()->GetAllCardByGroup(group.Id))
    if (HaveCard(card->Id)) Record().cards.Set(card->Id, int32_t(CardStatus::Showed));
  TellAlbum();
}
std::vector<ItemData> CollectCardModel::Claim(const CollectCard::Group& group) {
  if (!StateOf(group).CanClaim()) return {};
  auto items = ItemsOf(group.RewardId, group.RewardCnt);
  Record().claimedGroup.Add(group.Id);
  items = CommonUtils::AddRewards(items,
                                  {.reason = BiUtil::ItemChangeReason::CardReward, .data1 = std::to_string(group.Id)});
  BiUtil::SendGameEvent(BiUtil::GameEventCardReward, group.Id, ItemsAsText(items));
  TellAlbum();
  return items;
}

// --- points

int32_t CollectCardModel::Points() const { return Record().point; }
// A full bar buys a card immediately, so the points shown stay below the price. The stored value may be higher, for
// example because gold cards have become cheaper.
int32_t CollectCardModel::ShownPoints() const { return std::min<int32_t>(Record().showedPoint, GoldPrice() - 1); }
void CollectCardModel::SetPointsShown(int32_t points) { Record().showedPoint = points; }
int32_t CollectCardModel::GoldPrice() { return std::max(1, Tables()->GlobalConfig().ExchangePoint); }
bool CollectCardModel::Exchange() {
  auto& record = Record();
  auto gold = Tables()->GetAllCardByType(int32_t(CardType::Gold));
  if (record.point < GoldPrice() || gold.empty()) return false;
  auto fresh = gold;
  std::erase_if(fresh, [&](auto& card) { return HaveCard(card->Id); });
  auto& from = fresh.empty() ? gold : fresh;
  const auto card = from[size_t(Chance().Range(0, int32_t(from.size())))];
  const bool had = HaveCard(card->Id);
  record.point -= GoldPrice();
  record.showedPoint = 0;
  source_ = CardSource::chip;
  AddCard(*card, {.reason = BiUtil::ItemChangeReason::ChipCard});
  BiUtil::SendItemChangeEvent(BiUtil::Item::CardCoin, -GoldPrice(), record.point,
                              {.reason = BiUtil::ItemChangeReason::ChipCard, .boostId = uint32_t(card->Id)});
  dealt_.push_back({{kGoldPack, 1}, {{card, had}}});
  TellAlbum();
  return true;
}

bool CollectCardModel::HasClaim() const {
  return Points() >= GoldPrice() ||
         std::ranges::any_of(Tables()->GroupList(), [&](auto& group) { return StateOf(group).CanClaim(); });
}
int32_t CollectCardModel::News() const {
  int32_t news = Points() >= GoldPrice();
  for (auto [card, status] : Record().cards) news += CardStatus(status) == CardStatus::Get;
  return news;
}
