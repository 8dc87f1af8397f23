#include "liveops/exchange/growing/growing.h"

#include <algorithm>
#include <numeric>

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/services/server_time_service.h"
#include "economy/currency_model.h"
#include "economy/purchase/iap_controller.h"
#include "economy/shop/shop_popups.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "modes/match/game_bi_manager.h"
#include "net/protocol/brimwell_bi.pb.h"
#include "progress/clock.h"
#include "progress/level_data.h"

using namespace engine;

GAME_SYSTEM(HCEActivityController);
GAME_SYSTEM(CatteryActivityController);
GAME_SYSTEM(CASDActivityController);

namespace {

constexpr uint32_t kListed = 100;  // number of places that the ranking shows
constexpr auto kCoin = ResourceId::Coin;

template <class Event>
bool Join(const ExchangeCopy& copy, const char* tag) {
  return RegisterEventReward(
             copy.item, [] { return Event::Instance()->IsOpen() || Event::Instance()->InReward(); },
             [](auto&, auto& item, auto& reason) { Event::Instance()->Add(item.cnt, reason); }) &&
         RegisterShopTag({tag, [](int32_t shopId) {
                            auto event = Event::Instance();
                            return event && event->IsOpen() ? event->ExtraOf(shopId) : ItemData();
                          }});
}
const char* BoardOf(const ExchangeCopy& copy) {
  return copy.item == ItemType::HCEBell ? "happy_christmas_eve" : copy.theme;
}
const bool joined = Join<HCEActivityController>(kExchanges[0], "UIShop/UIChristmasGiftTag") &&
                    Join<CatteryActivityController>(kExchanges[1], "UIShop/UICatteryGiftTag") &&
                    Join<CASDActivityController>(kExchanges[2], "UIShop/UICASDGiftTag");

// Convert rows whose columns only have other names.
CASDGift Common(const HCEGift& row) { return {row.Id, row.NeedBell, row.RewardIds, row.RewardCnts}; }
CASDExchange Common(const HCEExchange& row) { return {row.Id, row.BellCnt, row.RewardId, row.RewardCnt}; }
CASDTotalCollect Common(const HCETotalBell& row) { return {row.Id, row.BellCnt}; }
template <class Row>
auto Common(const std::vector<Row>& rows) {
  std::vector<decltype(Common(rows[0]))> common;
  for (auto& row : rows) common.push_back(Common(row));
  return common;
}
void Begin(auto& fresh) { fresh.curGiftId = fresh.curExchangeId = 1; }
std::string AsText(const std::vector<ItemData>& items) {
  std::string text;
  for (auto& item : items) text += (text.empty() ? "" : ",") + std::to_string(item.id) + "," + std::to_string(item.cnt);
  return text;
}

}  // namespace

ExchangeEvent& EventOf(const ExchangeCopy& copy) {
  switch (copy.item) {
    case ItemType::HCEBell:
      return *HCEActivityController::Instance();
    case ItemType::CatteryCollect:
      return *CatteryActivityController::Instance();
    default:
      return *CASDActivityController::Instance();
  }
}

ExchangeEvent::ExchangeEvent(const ExchangeCopy& copy)
    : LiveEvent(copy.kind),
      copy(copy),
      ranks(BoardOf(copy), kListed, {this, [this] { return RankedRun{Run().id, Run().end, Spent(), HasJoined()}; }}) {}
bool ExchangeEvent::AreTablesValid() const {
  const CASDBase base = Base();
  const auto ladder = Ladder();
  const auto totals = Totals();
  const bool ladderPays = std::ranges::all_of(
      ladder, [](auto& row) { return row.CollectCnt > 0 && !ItemsOf(row.RewardId, row.RewardCnt).empty(); });
  const bool poolPays =
      std::ranges::all_of(pool_.Rows(), [](auto& row) { return !ItemsOf(row.PayRewardID, row.PayRewardCnt).empty(); });
  return ladder.size() <= copy.shares.size() && ladderPays && poolPays && !base.ItemRandomCnt.empty() &&
         base.NeedCollect > 0 && base.TotalCollectStep > 0 && !totals.empty() &&
         std::ranges::all_of(Gifts(), [](auto& row) { return row.NeedCollect > 0; });
}
void ExchangeEvent::Changed() const { EventDispatcher::Instance().DispatchEvent(copy.changed); }
// Returns true once a day while the event runs. Otherwise, there has to be something to buy, and a minimum time since
// the last popup.
bool ExchangeEvent::PopsUp() const {
  if (IsOpen() && !Record().popUped) return true;
  return (IsOpen() || InReward()) && CanExchange() &&
         ServerTime::Get().NowMs() - popped_ >= uint64_t(Base().PopupCD) * 1000;
}
void ExchangeEvent::OnPopped() {
  Record().popUped = true;
  popped_ = ServerTime::Get().NowMs();
}

// --- items

int32_t ExchangeEvent::ItemId() const { return CommonUtils::FirstItemOf(copy.item); }
void ExchangeEvent::Add(int32_t count, const BiUtil::ItemChangeReasonArgs& reason) {
  auto record = Record();
  record.held += count;
  BiUtil::SendItemChangeEvent(BiUtil::Item::ChristmasCoin, count, record.held, reason);
  ranks.Upload();
  Changed();
}
void ExchangeEvent::OnLevelBegins(const PlayedLevel&) {
  pieces_.Drop(*this, ItemId(), IsOpen() ? CommonUtils::GetRandomData(Base().ItemRandomCnt) : 0);
}
void ExchangeEvent::OnLevelWon(const PlayedLevel& level) {
  const uint32_t here = LevelPieces::CollectedSoFar(ItemId());
  auto& info = GameBIManager::Instance()->LevelInfo();
  if (here && !info.christmas_count()) info.set_christmas_count(here);
  const int32_t count = pieces_.Won(*this, ItemId(), level);
  if (count <= 0) return;
  Add(count, {.reason = BiUtil::ItemChangeReason::PassLevelChristmasActivity, .data1 = std::to_string(level.index)});
  gained_ += count;
}
int32_t ExchangeEvent::TakeGained() {
  if (!HasTables()) return 0;
  const int32_t bought = Record().bought;
  if (bought) Record().bought = 0;
  return bought + std::exchange(gained_, 0);
}
bool ExchangeEvent::Buy() {
  const CASDBase base = Base();
  if (!IsOpen() || !CurrencyModel::Instance()->CostRes(kCoin, base.CollectSaleCoin,
                                                       {.reason = BiUtil::ItemChangeReason::BuyItem,
                                                        .data1 = std::to_string(ItemId()),
                                                        .data2 = std::to_string(base.CollectSaleCnt)}))
    return false;
  Add(base.CollectSaleCnt,
      {.reason = BiUtil::ItemChangeReason::BuyItem, .data1 = std::to_string(base.CollectSaleCoin)});
  return true;
}
ItemData ExchangeEvent::ExtraOf(int32_t shopId) const {
  auto row = extras_.Find(&CASDShopExtra::ShopId, shopId);
  return {ItemId(), row ? row->Cnt : 0};
}
void ExchangeEvent::OnSold(const IAPSuccessEvent& sale) {
  if (!IsOpen() && !InReward()) return;
  ItemData extra = ExtraOf(sale.shop->Id);
  // If the window of the purchase offered these items, they have already been granted with it.
  const auto came = std::ranges::find(sale.goods, extra.id, &ItemData::id);
  if (came != sale.goods.end())
    extra = *came;
  else if (extra.cnt > 0)
    IAPController::GrantBesides(sale, {&extra, 1}, {.reason = BiUtil::ItemChangeReason::Iap});
  if (extra.cnt > 0) Record().bought += extra.cnt;
}

// --- exchanges

int32_t ExchangeEvent::Stage() const {
  return HasTables() ? std::min(*Record().step, int32_t(Ladder().size()) + 1) : 1;
}
int32_t ExchangeEvent::Price() const {
  if (!HasTables()) return 0;
  const auto ladder = Ladder();
  const auto step = std::ranges::find(ladder, *Record().step, &CASDExchange::Id);
  return step == ladder.end() ? Base().NeedCollect : step->CollectCnt;
}
std::vector<ItemData> ExchangeEvent::Exchange() {
  if (!CanExchange() || !(IsOpen() || InReward())) return {};
  const auto ladder = Ladder();
  const auto step = std::ranges::find(ladder, *Record().step, &CASDExchange::Id);
  std::vector<ItemData> items;
  if (step != ladder.end()) {
    items = ItemsOf(step->RewardId, step->RewardCnt);
  } else {
    std::vector<int32_t> weights;
    for (auto& row : pool_.Rows()) weights.push_back(row.PayRewardWeight);
    auto& row = pool_.Rows()[size_t(DrawWeighted(weights))];
    items = ItemsOf(row.PayRewardID, row.PayRewardCnt);
  }
  const int32_t price = Price(), id = Stage();
  auto record = Record();
  record.held -= price;
  record.spent += price;
  ++record.step;
  ranks.Upload();
  items = CommonUtils::AddRewards(items,
                                  {.reason = BiUtil::ItemChangeReason::ChristmasReward, .data1 = std::to_string(id)});
  BiUtil::SendGameEvent(BiUtil::GameEventChristmasReward, id, AsText(items));
  Changed();
  return items;
}

// --- the server's gift

// Not a real count: a table defines how the total grows over time.
int32_t ExchangeEvent::Total() const {
  const auto totals = Totals();
  const uint64_t now = IsOpen() ? ServerTime::Get().NowMs() : Run().end;
  if (totals.empty() || now < Run().start + 1000) return 0;
  const auto seconds = int64_t((now - Run().start) / 1000), length = int64_t(Base().TotalCollectStep);
  const auto step = size_t(seconds / length);
  if (step >= totals.size()) return totals.back().CollectCnt / 10 * 10;
  const int32_t before = step ? totals[step - 1].CollectCnt : 0;
  const float part = float(seconds - int64_t(step) * length) / float(length);
  return (before + int32_t(part * float(totals[step].CollectCnt - before))) / 10 * 10;
}
std::optional<CASDGift> ExchangeEvent::Gift() const {
  if (!HasTables()) return {};
  const auto gifts = Gifts();
  const auto gift = std::ranges::find(gifts, *Record().gift, &CASDGift::Id);
  return gift == gifts.end() ? std::nullopt : std::optional(*gift);
}
CASDGift ExchangeEvent::LastGift() const {
  const auto gifts = Gifts();
  return gifts.empty() ? CASDGift() : gifts.back();
}
bool ExchangeEvent::HasGift() const {
  if (!IsOpen()) return false;
  const auto gift = Gift();
  return gift && Total() >= gift->NeedCollect;
}
std::vector<ItemData> ExchangeEvent::ClaimGift() {
  if (!HasGift()) return {};
  const CASDGift gift = *Gift();
  auto items = ItemsOf(gift.RewardIds, gift.RewardCnts);
  ++Record().gift;
  items = CommonUtils::AddRewards(
      items, {.reason = BiUtil::ItemChangeReason::ChristmasAllServersReward, .data1 = std::to_string(gift.Id)});
  BiUtil::SendGameEvent(BiUtil::GameEventChristmasAllServersReward, gift.Id, AsText(items));
  Changed();
  return items;
}

// --- ranks

bool ExchangeEvent::HasRankReward() const { return InReward() && HasJoined() && !Record().claimedRank; }
std::vector<ItemData> ExchangeEvent::ClaimRank(int32_t rank) {
  if (!HasRankReward()) return {};
  Record().claimedRank = true;
  auto items = CommonUtils::AddRewards(
      Look().rewards(rank), {.reason = BiUtil::ItemChangeReason::ChristmasRankReward, .data1 = std::to_string(rank)});
  BiUtil::SendGameEvent(BiUtil::GameEventChristmasRankReward, rank);
  Changed();
  return items;
}

// --- the differences between the events

CASDBase HCEActivityController::Base() const {
  auto& row = base_.First();
  return {row.Id,           row.OpenLevel,     row.PopupCD,       row.BellSaleCnt,
          row.BellSaleCoin, row.ItemRandomCnt, row.TotalBellStep, row.NeedBell};
}
std::vector<CASDExchange> HCEActivityController::Ladder() const { return Common(ladder_.Rows()); }
std::vector<CASDGift> HCEActivityController::Gifts() const { return Common(gifts_.Rows()); }
std::vector<CASDTotalCollect> HCEActivityController::Totals() const { return Common(totals_.Rows()); }
ExchangeRecord HCEActivityController::Record() const {
  auto& r = *RecordIn(HappyChristmasEveRecords(), [](auto& fresh) { Begin(fresh); });
  return {r.popUped, r.claimedRankReward, r.curGiftId, r.curExchangeId, r.bellCnt, r.costBellCnt, r.iapBellCnt};
}
ExchangeRecord CollectExchange::RecordOf(StorageActivityCattery& r) {
  return {r.popUped,    r.claimedRankReward, r.curGiftId,    r.curExchangeId,
          r.collectCnt, r.costCollectCnt,    r.iapCollectCnt};
}
ExchangeRecord CatteryActivityController::Record() const {
  return RecordOf(*RecordIn(CatteryRecords(), [](auto& fresh) { Begin(fresh); }));
}
ExchangeRecord CASDActivityController::Record() const {
  return RecordOf(*RecordIn(CASDRecords(), [](auto& fresh) { Begin(fresh); }));
}
