#include "liveops/offers/slot/slot.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "config/hub/modules/slot_gift_pack.h"
#include "core/composition.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/told.h"
#include "core/game.h"
#include "economy/purchase/iap_controller.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "modes/match/game_bi_manager.h"
#include "net/protocol/brimwell_bi.pb.h"
#include "progress/level_data.h"
#include "progress/match_model.h"

using namespace engine;

GAME_SYSTEM(SlotGiftPackController);

namespace {
constexpr int32_t kSame = 2;  // the multiple for three of a kind
void Dispatch(std::string_view event) { EventDispatcher::Instance().DispatchEvent(event); }
const std::vector<int32_t>& ReelOf(const SlotGiftPackReward& row, size_t reel) {
  return reel == 0 ? row.Reward1 : reel == 1 ? row.Reward2 : row.Reward3;
}
const std::vector<int32_t>& WeightsOf(const SlotGiftPackReward& row, size_t reel) {
  return reel == 0 ? row.Probability1 : reel == 1 ? row.Probability2 : row.Probability3;
}
}  // namespace

bool SlotGiftPackController::AreTablesValid() const {
  auto& symbols = items_.Rows();
  for (size_t i = 0; i < symbols.size(); ++i)
    if (symbols[i].Id != int32_t(i) + 1) return false;
  auto known = [&](auto& ids) {
    return std::ranges::all_of(ids, [&](int32_t id) { return id > 0 && size_t(id) <= symbols.size(); });
  };
  for (auto& row : rewards_.Rows()) {
    for (size_t reel = 0; reel < kReels; ++reel)
      if (ReelOf(row, reel).empty() || ReelOf(row, reel).size() != WeightsOf(row, reel).size() ||
          !known(ReelOf(row, reel)))
        return false;
    const bool preset = &row == &Normal() || &row == Special();
    if ((preset && (row.FirstSpin.size() != kReels || !known(row.FirstSpin))) || row.Multiple.empty() ||
        (CanMatch(row) && !std::ranges::count(row.Multiple, kSame)) ||
        row.Multiple.size() != row.MultipleProbalility.size())
      return false;
  }
  return base_.First().TokenCost > 0 &&
         std::ranges::any_of(rewards_.Rows(), [](auto& row) { return !row.IsSpecialSpin; });
}
// Returns the types of the items that these symbols stand for.
std::vector<ItemType> SlotGiftPackController::TypesOf(const std::vector<int32_t>& symbols) const {
  std::vector<ItemType> types;
  for (int32_t id : symbols)
    if (auto row = GameConfigManager::Instance()->GetItem(Symbol(id) ? Symbol(id)->RewardId : 0))
      types.push_back(CommonUtils::GetItemType(*row));
  return types;
}
bool SlotGiftPackController::CanMatch(const SlotGiftPackReward& row) const {
  const auto second = TypesOf(row.Reward2), third = TypesOf(row.Reward3);
  return std::ranges::any_of(TypesOf(row.Reward1), [&](ItemType type) {
    return std::ranges::count(second, type) > 0 && std::ranges::count(third, type) > 0;
  });
}
Ref<StorageActivitySlotGiftPack> SlotGiftPackController::Record() const {
  return RecordIn(SlotGiftPackRecords(), [](auto&) {});
}
bool SlotGiftPackController::IsOpen() const {
  return SlotGiftPackConfig::Model::Instance().Group() && LiveEvent::IsOpen();
}

// --- coins

void SlotGiftPackController::OnEachList() {
  if (!HasTables() || Record()->firstGift) return;
  Record()->firstGift = true;
  AddTokens(base_.First().StartCoin, "slots_start");
}
void SlotGiftPackController::AddTokens(int32_t count, const char* from) {
  Record()->tokenCnt += count;
  Dispatch(EventName::SlotGiftPackTokenChange);
  BiUtil::SendGameEvent(BiUtil::GameEventSlotsGiftGetCoin, count, from);
}
// The win that unlocks the machine brings no coin. PlayerLevel() has already risen here.
void SlotGiftPackController::OnLevelWon(const PlayedLevel&) {
  gave_ = IsOpen() && PlayerLevel() > UnlockLevel();
  if (!gave_) return;
  AddTokens(1, "pass_level");
  ++gained_;
  GameBIManager::Instance()->LevelInfo().set_slot_coin(1);
}

// --- what it shows

const SlotGiftPackReward& SlotGiftPackController::Normal() const {
  auto row = std::ranges::find(rewards_.Rows(), false, &SlotGiftPackReward::IsSpecialSpin);
  return row == rewards_.Rows().end() ? rewards_.First() : *row;
}
const SlotGiftPackReward* SlotGiftPackController::Special() const {
  auto row = std::ranges::find(rewards_.Rows(), true, &SlotGiftPackReward::IsSpecialSpin);
  return row == rewards_.Rows().end() ? nullptr : &*row;
}
const SlotGiftPackReward& SlotGiftPackController::Row() const {
  for (auto& row : rewards_.Rows())
    if (row.IsSpecialSpin && std::ranges::count(row.SpecialSpinTimes, Record()->packBuyCnt + 1)) return row;
  return Normal();
}
bool SlotGiftPackController::IsCheaperNext() const {
  return std::ranges::any_of(rewards_.Rows(), [&](auto& row) {
    return row.IsSpecialSpin && std::ranges::count(row.SpecialSpinTimes, Record()->packBuyCnt + 2);
  });
}
const SlotGiftPackItems* SlotGiftPackController::Symbol(int32_t id) const {
  return id > 0 && size_t(id) <= Symbols().size() ? &Symbols()[size_t(id) - 1] : nullptr;
}
std::vector<int32_t> SlotGiftPackController::Reels() const {
  std::vector<int32_t> reels;
  if (HasTables())
    for (size_t i = 0; i < Record()->currentRewards.Count(); ++i) reels.push_back(Record()->currentRewards[i]);
  return reels.size() == kReels ? reels : std::vector<int32_t>();
}
std::vector<ItemData> SlotGiftPackController::Rewards() const {
  std::vector<ItemData> items;
  for (int32_t id : Reels())
    if (auto symbol = Symbol(id)) items.push_back({symbol->RewardId, symbol->RewardCnt * Multiple()});
  return items;
}
std::vector<int32_t> SlotGiftPackController::GroupsOf(const std::vector<ItemData>& rewards) const {
  std::vector<int32_t> groups;
  for (auto& item : rewards) {
    auto symbol = std::ranges::find(Symbols(), item.id, &SlotGiftPackItems::RewardId);
    groups.push_back(symbol == Symbols().end() ? -int32_t(groups.size()) - 1 : symbol->Group);
  }
  return groups;
}
Pack SlotGiftPackController::PackNow() const { return {Row().ShopId, Rewards(), Run().id}; }
std::string SlotGiftPackController::AsText() const { return Reels().empty() ? "null" : ItemsAsText(Rewards()); }

// --- a turn

bool SlotGiftPackController::HasFreeRoll() const { return HasTables() && (Record()->isAutoRoll || Reels().empty()); }
void SlotGiftPackController::SetReels(std::vector<int32_t> symbols) {
  auto& reels = Record()->currentRewards;
  reels.Clear();
  for (int32_t symbol : symbols) reels.Add(symbol);
}
bool SlotGiftPackController::Play(Roll roll) {
  if (roll == Roll::Free ? !HasFreeRoll() : !CanRoll()) return false;
  auto record = Record();
  if (roll != Roll::Free) {
    record->tokenCnt -= TokenCost();
    Dispatch(EventName::SlotGiftPackTokenChange);
  }
  // The very first turn, the lesson's turn and the one after the first purchase have fixed results.
  const bool bought = record->isAutoRoll;
  const SlotGiftPackReward* set = nullptr;
  if (roll == Roll::Lesson || Reels().empty())
    set = &Normal();
  else if (bought && record->packBuyCnt == 1)
    set = Special();
  record->isAutoRoll = false;
  if (set) {
    SetReels(set->FirstSpin);
    record->currentMultiple = set->FirstSpinMul;
  } else {
    auto& row = Row();
    std::vector<int32_t> drawn;
    for (size_t reel = 0; reel < kReels; ++reel)
      drawn.push_back(ReelOf(row, reel)[size_t(DrawWeighted(WeightsOf(row, reel)))]);
    SetReels(std::move(drawn));
    DrawMultiple();
  }
  if (roll != Roll::Free || bought)
    BiUtil::SendGameEvent(BiUtil::GameEventSlots, AsText(), Multiple(), Tokens(), roll == Roll::Free ? "pop" : "click");
  return true;
}
void SlotGiftPackController::DrawMultiple() {
  auto& row = Row();
  Record()->currentMultiple =
      LuckOf() == Luck::Same ? kSame : row.Multiple[size_t(DrawWeighted(row.MultipleProbalility))];
}
SlotGiftPackController::Luck SlotGiftPackController::LuckOf() const {
  const auto reels = Reels();
  if (reels.empty()) return Luck::None;
  const auto types = TypesOf(reels);
  if (types.size() == kReels && std::ranges::count(types, types[0]) == std::ptrdiff_t(kReels)) return Luck::Same;
  for (size_t reel = 0; reel < kReels; ++reel) {
    auto& symbols = ReelOf(Row(), reel);
    auto& weights = WeightsOf(Row(), reel);
    int32_t least = 0;
    for (int32_t weight : weights)
      if (weight > 0 && (least == 0 || weight < least)) least = weight;
    for (size_t i = 0; i < symbols.size(); ++i)
      if (symbols[i] == reels[reel] && weights[i] == least) return Luck::Rare;
  }
  return Luck::None;
}

// --- sales

bool SlotGiftPackController::Sells(const Shop& row) const { return row.ShopType == int32_t(IAPShopType::SlotGiftPack); }
void SlotGiftPackController::Book(const IAPSuccessEvent& sale) {
  if (sale.goods.empty())  // payments on the web or from an older version of the game don't include the items
    IAPController::GrantBesides(sale, Rewards(),
                                {.reason = BiUtil::ItemChangeReason::Iap, .data1 = std::to_string(sale.shop->Id)});
  BiUtil::SendGameEvent(BiUtil::GameEventSlotsBuySucceed, ItemsAsText(sale.goods.empty() ? Rewards() : sale.goods),
                        Multiple(), Tokens(), IAPController::Instance()->GetPrice(sale.shop->Id));
  ++Record()->packBuyCnt;
  Record()->isAutoRoll = true;
  EventDispatcher::Instance().DispatchEvent(EventName::SlotGiftPackBuySuccess);
}
bool SlotGiftPackController::TryPop(LobbyTurn turn) {
  auto game = Main::Game();
  auto before = game ? game->Fsm().PreviousState() : nullptr;
  if (!before || before->Type() != FsmStateType::TripleMatch || !IsOpen() || Record()->firstPopup ||
      !Open(std::move(turn)))
    return false;
  BiUtil::SendGameEvent(BiUtil::GameEventSlotsPageFirstShow);
  BiUtil::SendGameEvent(BiUtil::GameEventSlotsPage, "pop");
  return true;
}
