#include "liveops/offers/lucky/lucky.h"

#include <algorithm>
#include <cstdlib>

#include "config/hub/modules/lucky_pack.h"
#include "core/composition.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "core/events/match.h"
#include "core/services/analytics_service.h"
#include "liveops/framework/draws.h"

using namespace engine;

template <class Controller, int number>
class LuckyCards : public GlobalSystem<Controller, LuckyOffer> {
 public:
  LuckyCards() : GlobalSystem<Controller, LuckyOffer>(kLuckyCopies[number - 1]) {}
};
class LuckyPackController : public LuckyCards<LuckyPackController, 1> {};
class LuckyPack2Controller : public LuckyCards<LuckyPack2Controller, 2> {};
GAME_SYSTEM(LuckyPackController);
GAME_SYSTEM(LuckyPack2Controller);

LuckyOffer::LuckyOffer(const LuckyCopy& copy) : EventOffer(copy.kind), OfCopy(copy) {}
void LuckyOffer::Init() {
  EventDispatcher::Instance().AddEventListener(EventName::BackFromTMatch, {this, [this](auto&) { fromLevel_ = true; }});
}

// Returns true if the full price has no weights, every discount has a weight for each draw, and all of them sell the
// same number of packs.
bool LuckyOffer::AreTablesValid() const {
  return std::ranges::all_of(levels_.Rows(), [&](auto& level) {
    auto full = std::ranges::find_if(levels_.Rows(),
                                     [&](auto& other) { return other.GroupId == level.GroupId && other.Off == 0; });
    return full != levels_.Rows().end() && !level.ShopIds.empty() && level.ShopIds.size() == full->ShopIds.size() &&
           (level.Off == 0 ? level.Rate.empty() : level.Rate.size() >= size_t(kDraws));
  });
}
Ref<StorageActivityLuckyPack> LuckyOffer::Record() const {
  return RecordIn(LuckyPackRecords(), [](auto&) {});
}
std::vector<const LuckyPackBase*> LuckyOffer::Levels() const {
  std::vector<const LuckyPackBase*> levels;
  if (auto group = LuckyPackConfig::Model::Instance().Group())
    for (auto& level : levels_.Rows())
      if (level.GroupId == group->GroupId) levels.push_back(&level);
  return levels;
}
const std::vector<int32_t>& LuckyOffer::RowsAt(int32_t off) const {
  static const std::vector<int32_t> none;
  for (auto* level : Levels())
    if (level->Off == off) return level->ShopIds;
  return none;
}
int32_t LuckyOffer::UnlockLevel() const { return Levels().empty() ? 0 : Levels().front()->OpenLevel; }
bool LuckyOffer::IsOpen() const { return LiveEvent::IsOpen() && Record()->purchasedShopIds.Count() < Rows().size(); }

// --- the draw

std::vector<int32_t> LuckyOffer::Discounts() const {
  std::vector<int32_t> offs;
  for (auto* level : Levels())
    if (level->Off > 0 && !std::ranges::count(offs, level->Off)) offs.push_back(level->Off);
  return offs;
}
int32_t LuckyOffer::Best() const {
  const auto offs = Discounts();
  return offs.empty() ? 0 : std::ranges::max(offs);
}
// If new tables no longer have the player's discount, the nearest one applies.
int32_t LuckyOffer::Discount() const {
  const int32_t drawn = HasTables() ? *Record()->off : 0;
  const auto offs = Discounts();
  if (drawn == 0 || offs.empty()) return 0;
  return *std::ranges::min_element(offs, {}, [=](int32_t off) { return std::abs(off - drawn); });
}
int32_t LuckyOffer::DrawsLeft() const { return HasTables() ? std::max(0, kDraws - Record()->randomIndex) : 0; }
bool LuckyOffer::CanImproveDiscount() const { return Discount() > 0 && DrawsLeft() > 0; }
bool LuckyOffer::Draw() {
  if (DrawsLeft() == 0 || Discounts().empty()) return false;
  auto record = Record();
  std::vector<int32_t> offs, weights;
  for (auto* level : Levels())
    if (level->Off > 0) {
      offs.push_back(level->Off);
      weights.push_back(level->Rate[size_t(std::max(0, *record->randomIndex))]);
    }
  const int32_t place = DrawWeighted(weights);
  ++record->randomIndex;
  record->off = offs[size_t(place)];
  const bool best = record->off == Best();
  if (best) AcceptDiscount();
  BiUtil::SendGameEvent(BiUtil::GameEventCarddiscountReverse, Run().id, record->randomIndex, record->off);
  return best;
}
void LuckyOffer::AcceptDiscount() { Record()->randomIndex = kDraws; }

// --- sales

bool LuckyOffer::IsBought(int32_t row, int32_t fullPriceRow) const {
  auto& bought = Record()->purchasedShopIds;
  return bought.Contains(row) || bought.Contains(fullPriceRow);
}
bool LuckyOffer::Sells(const Shop& row) const {
  return row.ShopType == int32_t(IAPShopType::LuckyPack) &&
         std::ranges::any_of(Levels(), [&](auto* level) { return std::ranges::count(level->ShopIds, row.Id) > 0; });
}
void LuckyOffer::Book(const IAPSuccessEvent& sale) {
  auto& bought = Record()->purchasedShopIds;
  if (bought.Contains(sale.shop->Id)) return;
  bought.Add(sale.shop->Id);
  BiUtil::SendGameEvent(BiUtil::GameEventCarddiscountSuccess, Run().id, sale.shop->Id, Discount(), sale.shop->Price);
}
bool LuckyOffer::TryPop(LobbyTurn turn) {
  if (!IsOpen() || Record()->todayPoped || !fromLevel_ || !Open(std::move(turn))) return false;
  Record()->todayPoped = true;
  fromLevel_ = false;
  BiUtil::SendGameEvent(BiUtil::GameEventCarddiscountShow, Run().id, "pop");
  return true;
}
