#include "economy/shop/shop_book.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "config/hub/group_model.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/launch_steps.h"
#include "core/services/analytics_service.h"
#include "core/services/server_time_service.h"
#include "core/time/time_text.h"
#include "core/time/units.h"
#include "economy/shop/price.h"
#include "engine/data/sort.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {

constexpr int32_t kTestGroup = 1, kForScrews = 1;

// Returns the time since the install in ms, by the server's clock; 0 if that is behind the install.
int64_t Age() {
  return std::max<int64_t>(0, int64_t(ServerTime::Get().NowMs() - GetStorage<StorageCommon>().installedAt));
}

int32_t logins = 0;
// Keeps the row of an offer until the next login, whatever the server says meanwhile, because the player may be paying
// for it.
template <class Row>
class KeptOffer {
 public:
  RowRef<Row> Get(RowRef<Row> (*find)()) {
    if (std::exchange(since_, logins) != logins || !row_) row_ = find();
    return row_;
  }

 private:
  RowRef<Row> row_;
  int32_t since_ = 0;
};
template <class Row, auto group, auto key>
RowRef<Row> Offer() {
  static KeptOffer<Row> kept;
  return kept.Get([] { return HubRow<IAPConfigManager, Row, key>(HubGroup<IAPConfigManager, IAP::Mapping, group>()); });
}
// The rows of a store list, in their order. Those whose shop row is missing are left out.
template <class Module, class Mapping, class Row, class Fill>
std::vector<IAPItemData> ReadStore(Fill fill) {
  int32_t group = HubGroup<Module, Mapping, &Mapping::IapGroup>();
  std::vector<const Row*> rows;
  for (auto& row : Module::Instance().template GetConfig<Row>())
    if (row.IapGroup == group) rows.push_back(&row);
  StableSort(rows, [](auto* a, auto* b) { return a->OrderId < b->OrderId; });
  std::vector<IAPItemData> items;
  for (auto* row : rows)
    if (auto shop = GameConfigManager::Instance()->GetShopCfgById(row->ShopId)) {
      items.push_back({shop});
      fill(*row, items.back());
    }
  return items;
}

}  // namespace

ShopBook::ShopBook() {
  ResetDatas();
  EventDispatcher::Instance().AddEventListener(EventName::LOGIN_SUCCESS, this, &ShopBook::ResetDatas);
}
void ShopBook::ResetDatas() {
  items_.clear();
  ++logins;
}
const std::vector<IAPItemData>& ShopBook::GetIAPItemDatas() {
  if (items_.empty()) items_ = ReadItems();
  return items_;
}
const IAPItemData* ShopBook::Find(int32_t shopId) {
  for (auto& item : GetIAPItemDatas())
    if (item.shopCfg->Id == shopId) return &item;
  return nullptr;
}
bool ShopBook::IsInBundleList(int32_t shopId) {
  return std::ranges::any_of(GetIAPItemDatas(),
                             [&](auto& item) { return std::ranges::count(item.shopCfg->BundleList, shopId) > 0; });
}
const IAPItemData* ShopBook::GetDrivedWithBundleList(int32_t shopId) {
  auto row = GameConfigManager::Instance()->GetShopCfgById(shopId);
  if (!row) return nullptr;
  int32_t beyond = GetPurchasedTimes(shopId) - row->LmtNum;
  if (row->LmtNum < 1 || beyond < 0) return Find(shopId);
  if (row->BundleList.empty()) return nullptr;
  return Find(row->BundleList[std::min(size_t(beyond), row->BundleList.size() - 1)]);
}

int32_t ShopBook::GetNotPayDays() {
  int64_t now = Platform::Get().NowMs();
  if (LastBuyTime() == 0)
    LastBuyTime() = IsPlayerPurchased() ? now : int64_t(uint64_t(GetStorage<StorageCommon>().installedAt));
  if (LastBuyTime() >= now) return 0;
  return CommonUtils::GetTotalDays(uint64_t(now)) - CommonUtils::GetTotalDays(uint64_t(int64_t(LastBuyTime())));
}
float ShopBook::Spent() {
  float sum = 0;
  for (auto [id, count] : Times())
    if (auto row = GameConfigManager::Instance()->GetShopCfgById(id)) sum += PriceOf(*row) * float(count);
  return sum;
}
void ShopBook::AddPurchasedTimes(int32_t shopId, int32_t count) {
  Times().Set(shopId, GetPurchasedTimes(shopId) + count);
  LastBuyTime() = Platform::Get().NowMs();
  if (auto row = GameConfigManager::Instance()->GetShopCfgById(shopId)) Record(*row);
  CheckSend3DayLTV();

  struct Tier {
    float dollars;
    const char* name;
  };
  constexpr Tier kTiers[] = {{3.98f, "IAPLTV_7DAY_1"}, {4.99f, "IAPLTV_7DAY_2"}, {6.97f, "IAPLTV_7DAY_3"}};
  int64_t age = Age();
  auto& told = GetStorage<StorageGlobal>().biSupport.iap7DayLevel;
  if (age < 1 || age > 7 * kDayMs) return;
  float spent = Spent();
  for (int32_t tier = 3; tier > told; --tier)
    if (spent >= kTiers[tier - 1].dollars) {
      told = tier;
      return Analytics::Get().OnThirdPartyTracking(kTiers[tier - 1].name);
    }
}
void ShopBook::CheckSend3DayLTV() {
  struct Mark {
    double dollars;
    const char* name;
  };
  constexpr Mark kMarks[] = {{0.6, "Day3_iaa_iap_0_6"}, {1, "Day3_iaa_iap_1"}, {6, "Day3_iaa_iap_6"}};
  int64_t age = Age();
  if (age < 1 || age > 3 * kDayMs) return;
  double value = double(Spent()) + GetStorage<StorageGlobal>().adTotalRevenue;
  auto& told = GetStorage<StorageGlobal>().biSupport.iapAndAd3Ltv;
  for (int32_t i = 0; i < 3; ++i)
    if (value > kMarks[i].dollars && !told.Contains(i)) {
      told.Add(i);
      Analytics::Get().OnThirdPartyTracking(kMarks[i].name);
    }
}

// --- the shop of the triple match

StorageDictionary<int32_t, int32_t>& IAPModel::Times() { return GetStorage<StorageGlobal>().shop.purchasedTimes; }
Stored<int64_t>& IAPModel::LastBuyTime() { return GetStorage<StorageGlobal>().shop.lastBuyTime; }
std::vector<IAPItemData> IAPModel::ReadItems() {
  return ReadStore<IAPConfigManager, IAP::Mapping, IAP::Store>([](auto& row, IAPItemData& item) {
    item.popUp = row.PopUp == 1;
    item.popUp2 = row.PopUp2 == 1;
  });
}
RowRef<IAP::RemoveAd> IAPModel::GetRemoveAdCfg() {
  return Offer<IAP::RemoveAd, &IAP::Mapping::RemoveAdGroup, &IAP::RemoveAd::GroupId>();
}
RowRef<IAP::Piggybank> IAPModel::GetPiggyBankCfg() {
  return Offer<IAP::Piggybank, &IAP::Mapping::PigbankGroup, &IAP::Piggybank::PigbankGroup>();
}
RowRef<IAP::Sign> IAPModel::GetPaySignCfg() {
  return Offer<IAP::Sign, &IAP::Mapping::SignGroup, &IAP::Sign::GroupId>();
}
RowRef<IAP::SignWheel> IAPModel::GetPaySignWheelCfg() {
  return Offer<IAP::SignWheel, &IAP::Mapping::SignWheelGroup, &IAP::SignWheel::GroupId>();
}
RowRef<IAP::AvatarGift> IAPModel::GetAvatarGiftCfg() {
  return Offer<IAP::AvatarGift, &IAP::Mapping::AvatarGiftGroup, &IAP::AvatarGift::GroupId>();
}

// --- the screw shop

StorageDictionary<int32_t, int32_t>& ScrewGameIAPModel::Times() {
  return GetStorage<StorageScrew>().screwShop.purchasedTimes;
}
Stored<int64_t>& ScrewGameIAPModel::LastBuyTime() { return GetStorage<StorageScrew>().screwShop.lastBuyTime; }
std::vector<IAPItemData> ScrewGameIAPModel::ReadItems() {
  return ReadStore<ScrewGameIAPConfigManager, ScrewGameIAP::Mapping, ScrewStore>([this](auto& row, IAPItemData& item) {
    // Once one of the offers for a first purchase is bought, the others count as bought too, which removes them from
    // the shop.
    if (IsFirstChargeItem(row.ShopId) && IsFirstChargePurchased()) Times().Set(row.ShopId, 1);
    item.type = row.Type;
    item.onlyTestGroup = row.IsAbTest == 1;
  });
}
RowRef<IAP::RemoveAd> ScrewGameIAPModel::GetRemoveAdCfg() {
  static KeptOffer<ScrewRemoveAd> kept;
  auto row = kept.Get([] {
    return HubRow<ScrewGameIAPConfigManager, ScrewRemoveAd, &ScrewRemoveAd::GroupId>(
        HubGroup<ScrewGameIAPConfigManager, ScrewGameIAP::Mapping, &ScrewGameIAP::Mapping::RemoveAdGroup>());
  });
  return row.get();
}

// Players who are new to the screw game at their first login are split evenly between two groups. All others are in the
// second group.
static const bool grouped = RegisterLaunchStep("ScrewShopGroup", [] {
  auto& group = GetStorage<StorageScrew>().screwShop.shopInMatchPopAbGroup;
  if (group == kTestGroup || group == 2) return;
  group = ScrewMainLevel() < 2 && GetStorage<StorageCommon>().playerId % 10 >= 5 ? kTestGroup : 2;
});
bool ScrewGameIAPModel::IsTestGroup() {
  return GetStorage<StorageScrew>().screwShop.shopInMatchPopAbGroup == kTestGroup;
}

void ScrewGameIAPModel::RemoveUnsedRecord() {
  auto& bought = GetStorage<StorageScrew>().screwShop.shopPurchasedInfos;
  while (bought.Count() && bought[0]->purchasedTimeStamp < int64_t(ServerTime::Get().NowMs()) - 7 * kDayMs)
    bought.RemoveAt(0);
}
int32_t ScrewGameIAPModel::NextStep(std::string_view method, std::string_view column, int32_t usual) {
  if (method != "most" && method != "max") return usual;
  struct Bought {
    int32_t id = 0, times = 0;
    float price = 0;
  };
  std::vector<Bought> rows;
  for (auto info : GetStorage<StorageScrew>().screwShop.shopPurchasedInfos) {
    const bool sold =
        info->shopType == int32_t(IAPShopType::ScrewCoin) || info->shopType == int32_t(IAPShopType::ScrewPack);
    auto item = sold ? Find(info->id) : nullptr;
    if (!item || item->type != kForScrews) continue;
    auto row = std::ranges::find(rows, *info->id, &Bought::id);
    if (row == rows.end()) row = rows.insert(row, {info->id, 0, PriceOf(*item->shopCfg)});
    ++row->times;
  }
  const bool often = method == "most";
  auto best = std::ranges::max_element(
      rows, [often](auto& a, auto& b) { return often && a.times != b.times ? a.times < b.times : a.price < b.price; });
  auto usually = GameConfigManager::Instance()->GetShopCfgById(usual);
  if (best == rows.end() || (usually && best->price < PriceOf(*usually))) return usual;
  const bool second = column == "key2";
  if (!second && column != "key1" && column != "key") return best->id;
  for (auto& map : ScrewGameIAPConfigManager::Instance().GetConfig<PopupMapping>())
    if ((second ? map.Key2 : map.Key1) == best->id) return second ? map.Value2 : map.Value1;
  return best->id;
}
std::vector<int32_t> ScrewGameIAPModel::PopupShopIds(int32_t needCoins) {
  constexpr int32_t kFew = 250, kCheapest = 1010000;
  const bool few = needCoins <= kFew, paid = IsPlayerPurchased();
  std::vector<int32_t> ids;
  for (auto& row : ScrewGameIAPConfigManager::Instance().GetConfig<PopUp>()) {
    // Either "1010001", a row, or "most,key1,1010001": a step above what the player bought most often in the last week,
    // but at least that row. With "max" instead of "most": a step above their most expensive purchase of that week.
    const auto words = Split(paid ? (few ? row.Pay1 : row.Pay2) : (few ? row.NoPay1 : row.NoPay2), ',');
    int32_t id = 0;
    if (!ParseNumber(words.back(), id)) continue;
    ids.push_back(words.size() == 3 ? NextStep(words[0], words[1], id) : id);
  }
  if (ids.size() > 1 && ids[0] == ids[1]) ids[1] = std::max(kCheapest, ids[1] - 1);
  return ids;
}

// --- the offer for a first purchase

bool ScrewGameIAPModel::IsFirstChargeItem(int32_t shopId) {
  auto& rows = ScrewGameIAPConfigManager::Instance().GetConfig<ScrewBreakIce>();
  return std::ranges::find(rows, shopId, &ScrewBreakIce::ShopId) != rows.end();
}
bool ScrewGameIAPModel::IsFirstChargePurchased() {
  return std::ranges::any_of(ScrewGameIAPConfigManager::Instance().GetConfig<ScrewBreakIce>(),
                             [this](auto& row) { return GetPurchasedTimes(row.ShopId) > 0; });
}
RowRef<ScrewBreakIce> ScrewGameIAPModel::GetFirstChargeCfg() {
  return HubRow<ScrewGameIAPConfigManager, ScrewBreakIce, &ScrewBreakIce::BreakIceGroup>(
      HubGroup<ScrewGameIAPConfigManager, ScrewGameIAP::Mapping, &ScrewGameIAP::Mapping::BreakIceGroup>());
}
RowRef<Shop> ScrewGameIAPModel::GetFirstPurchase() {
  auto offer = GetFirstChargeCfg();
  auto row = offer ? GameConfigManager::Instance()->GetShopCfgById(offer->ShopId) : nullptr;
  const bool sold = IsFirstChargePurchased() || (row && row->LmtNum > 0 && GetPurchasedTimes(row->Id) >= row->LmtNum);
  return sold ? nullptr : row;
}
void ScrewGameIAPModel::Record(const Shop& row) {
  auto info = GetStorage<StorageScrew>().screwShop.shopPurchasedInfos.Add(New<StorageScrewShopPurchaseInfo>());
  info->id = row.Id;
  info->price = row.Price;
  info->shopType = row.ShopType;
  info->purchasedTimeStamp = int64_t(ServerTime::Get().NowMs());
}
