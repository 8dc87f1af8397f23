// Offers for a paying player who lacks coins to continue a level: packs and coins. Their prices depend on the purchases
// of the last week, and range from the most frequent one to two steps above the most expensive one.
#include <algorithm>
#include <map>

#include "config/game_config_manager.h"
#include "config/game_system_config_manager.h"
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "economy/shop/price.h"
#include "economy/shop/shop_book.h"
#include "sdk/ads/ad_logic_manager.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

namespace {

using Row = RowRef<Shop>;

Row RowOf(int32_t id) { return GameConfigManager::Instance()->GetShopCfgById(id); }

// Rows from the cheapest to the most expensive.
struct Ladder {
  std::vector<Row> rungs;
  Row At(size_t step) const { return rungs.empty() ? Row() : rungs[std::min(step, rungs.size() - 1)]; }
  Row Above(Row paid, size_t steps) const {  // the row of this price, or one that is `steps` above it
    size_t own = rungs.size();
    while (own > 1 && PriceOf(*rungs[own - 1]) > PriceOf(*paid)) --own;
    return At(own + steps - (own > 0));
  }
  // Never cheaper than the usual row.
  Row Offer(Row paid, size_t steps, size_t usual) const {
    Row wish = paid ? Above(paid, steps) : Row();
    return wish && PriceOf(*wish) >= PriceOf(*At(usual)) ? wish : At(usual);
  }
};

struct Week {
  Row dearest, most;
};
Week BoughtThisWeek() {
  Week week;
  std::map<int32_t, int32_t> times;
  int64_t now = int64_t(ServerTime::Get().NowMs());
  for (auto [time, id] : GetStorage<StorageGlobal>().shopIapRecord)
    if (Row row = RowOf(id); row && now - int64_t(time) < kWeekMs) {
      ++times[id];
      if (!week.dearest || PriceOf(*row) > PriceOf(*week.dearest)) week.dearest = row;
    }
  for (auto [id, count] : times) {
    Row row = RowOf(id);
    int32_t best = week.most ? times[week.most->Id] : 0;
    if (count > best || (count == best && PriceOf(*row) > PriceOf(*week.most))) week.most = row;
  }
  return week;
}

}  // namespace

void IAPModel::Record(const Shop& row) {
  auto& record = GetStorage<StorageGlobal>().shopIapRecord;
  uint64_t now = ServerTime::Get().NowMs();
  std::vector<uint64_t> old;
  for (auto [time, id] : record)
    if (int64_t(now - time) >= kWeekMs) old.push_back(time);
  for (auto time : old) record.Remove(time);
  record.Set(now, row.Id);
}

std::vector<Row> IAPModel::GetShowShopCfgs(int32_t needCoins) {
  auto& global = GameSystemConfigManager::Instance()->GlobalConfig();
  Ladder coins, packs;
  for (int32_t id : global.ReliveCoinShopId)
    if (Row row = RowOf(id)) coins.rungs.push_back(row);
  for (int32_t id : global.RelivePackShopId) {
    Row row = RowOf(id);
    if (row && row->LmtNum > 0 && GetPurchasedTimes(id) >= row->LmtNum && !row->BundleList.empty())
      row = RowOf(row->BundleList[0]);
    if (row) packs.rungs.push_back(row);
  }
  auto& ads = AdLogicManager::Instance();
  bool video = ads.IsRewardUnlock(eAdReward::Shop) && ads.GetRewardLastCount(eAdReward::Shop) > 0;
  Week week = BoughtThisWeek();

  std::vector<Row> shown{packs.Offer(week.dearest, 1, 1), GetPurchasedTimes(ICEBREAK_SHOPID) < 1
                                                              ? RowOf(ICEBREAK_SHOPID)
                                                              : packs.Offer(week.most, 0, 0)};
  if (video) shown.push_back(RowOf(1));
  shown.push_back(needCoins <= 100 ? RowOf(1) : coins.At(0));
  shown.push_back(coins.Offer(week.most, 0, 0));
  shown.push_back(coins.Offer(week.dearest, 1, 1));
  if (!video) shown.push_back(coins.Offer(week.dearest, 2, 2));
  std::erase_if(shown, [](Row row) { return !row; });
  return shown;
}
