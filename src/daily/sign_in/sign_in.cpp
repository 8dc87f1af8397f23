#include "daily/sign_in/sign_in.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/tasks.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/random.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "net/api_manager.h"
#include "progress/clock.h"
#include "sdk/ads/ad_logic_manager.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(SignInModel);

namespace {

constexpr int32_t kWeek = 7;  // days

StorageSignIn& Record() { return GetStorage<StorageGlobal>().signIn; }
auto& Global() { return GameConfigManager::Instance()->GlobalConfig(); }
int64_t Now() { return int64_t(ServerTime::Get().NowMs()); }
int64_t DayOf(int64_t moment) { return moment / kDayMs; }
int64_t Today() { return DayOf(Now()); }
void TellSigned() { EventDispatcher::Instance().DispatchEvent(SignedSuccessEvent{.success = true}); }

}  // namespace

int64_t LeftToday() { return kDayMs - Now() % kDayMs; }

void SignInModel::Init() { EventDispatcher::Instance().Listen(this, &SignInModel::OnBought); }
bool SignInModel::IsOpen() { return Currency::Get().MainLevel() >= Global().DailyBonusUnlcok; }
bool SignInModel::HasPaidPage() { return Currency::Get().MainLevel() >= Global().PaySignUnlock; }

// --- the daily gift

bool SignInModel::SignedToday() { return !NotToday(Record().lastSignTime); }
bool SignInModel::CanSignNow() {
  return IsOpen() && APIManager::Instance().GetLastSyncServerTime() != 0 && !SignedToday();
}
SignInModel::Week SignInModel::ThisWeek() {
  auto& record = Record();
  const int64_t since = Today() - DayOf(record.lastSignTime);
  const int32_t days = record.continueDays;
  if (SignedToday()) return {days + 1, days % kWeek + 1, days - days % kWeek, false};
  const int32_t next = since == 1 ? days + 1 : 1, place = (next - 1) % kWeek + 1;
  return {next, place, next - place, true, since > 1 && days > 0};
}
ItemData SignInModel::RewardOf(int32_t day) {
  auto row = GameConfigManager::Instance()->GetDailyBonusReward(day);
  return row && !row->RewardID.empty() && !row->RewardCnt.empty() ? ItemData{row->RewardID[0], row->RewardCnt[0]}
                                                                  : ItemData();
}
std::vector<ItemData> SignInModel::Sign() {
  const Week week = ThisWeek();
  if (!week.canSign) return {};
  auto& record = Record();
  std::vector<ItemData> items{RewardOf(week.next)};
  if (auto row = GameConfigManager::Instance()->GetDailyBonusReward(week.next); row && week.next % kWeek == 0) {
    DrawItem(items, row->RandomRewardID1, row->RandomRewardCnt1, row->RandomRewardPro1);
    DrawItem(items, row->RandomRewardID2, row->RandomRewardCnt2, row->RandomRewardPro2);
  }
  items = CommonUtils::AddRewards(items,
                                  {.reason = BiUtil::ItemChangeReason::DailyBonus, .data1 = std::to_string(week.next)});
  if (record.lastSignTime == 0 && Currency::Get().MainLevel() == Global().DailyBonusUnlcok)
    BiUtil::SendGameEvent(BiUtil::GameEventFunnelDailyGiftGet);
  record.continueDays = week.next;
  record.lastSignTime = Now();
  BiUtil::SendGameEvent(BiUtil::GameEventDailyGiftGet, week.next, ItemsAsText(items));
  TellSigned();
  return items;
}
SignInModel::Due SignInModel::DueAtHome() {
  if (APIManager::Instance().GetLastSyncServerTime() == 0) return Due::Nothing;  // nothing can be claimed or bought
  if (CanSignNow() && DayOf(Record().lastAutoPopTime) < Today()) return Due::Gift;
  return HasPaidPage() && !Record().popupedPay ? Due::PaidPage : Due::Nothing;
}
void SignInModel::OnShown(bool bySelf) {
  BiUtil::SendGameEvent(BiUtil::GameEventDailyGiftShow);
  auto& record = Record();
  if (!bySelf || !CanSignNow()) return;
  if (record.lastAutoPopTime == 0 && Currency::Get().MainLevel() == Global().DailyBonusUnlcok)
    BiUtil::SendGameEvent(BiUtil::GameEventFunnelDailyGiftShow);
  record.lastAutoPopTime = Now();
}

void SignInModel::OnPaidPage() { Record().popupedPay = true; }

// --- a video

bool SignInModel::HasVideo() {
  auto& ads = AdLogicManager::Instance();
  return ads.IsRewardUnlock(eAdReward::SignIn) && !ads.IsRewardCountdMeetCap(eAdReward::SignIn);
}
int32_t SignInModel::VideoCoins() {
  auto& record = Record();
  if (DayOf(int64_t(record.lastRandomAdsTime)) != Today()) {
    auto& range = Global().SignInAdCoinsRange;
    record.lastRandomAdsTime = uint64_t(Now());
    record.randomAdsCoin = range.size() < 2 ? 0 : Chance().Range(range[0], range[1] + 1);
  }
  return record.randomAdsCoin;
}
Task<AdEnd> SignInModel::WatchVideo() {
  const int32_t coins = VideoCoins();  // the promised amount, even if the day ends during the video
  const AdEnd end = co_await AdLogicManager::Instance().TryShowRewardedVideo(eAdReward::SignIn);
  if (end != AdEnd::Earned) co_return end;
  const ItemData item{kCoinItem, coins};
  CommonUtils::AddRewards({&item, 1}, {.reason = BiUtil::ItemChangeReason::Ads, .data1 = "SignIn"});
  TellSigned();
  co_return end;
}

// --- packs

int32_t SignInModel::LeftClaims() {
  if (Record().buy7DaysTime == 0) return 0;
  const int64_t left = DayOf(Record().buy7DaysTime) + kWeek - Today();
  return int32_t(std::max<int64_t>(0, left - (left >= 1 && ClaimedToday())));
}
bool SignInModel::ClaimedToday() { return !NotToday(Record().lastClaimTime); }
bool SignInModel::HasPaidClaim() { return HasPaidPage() && LeftClaims() >= 1 && !ClaimedToday(); }
bool SignInModel::ShowsPaidWheel() { return HasPaidPage() && !sellsPacks && LeftClaims() <= 0 && !ClaimedToday(); }

// The offer of the first purchase (shop rows, discount, group) stays valid for all later ones.
int32_t SignInModel::ShopIdOf(bool week) {
  auto row = IAPModel::GetPaySignCfg();
  const int32_t record = week ? *Record().shopId2 : *Record().shopId1;
  return record || !row ? record : week ? row->ShopId2 : row->ShopId1;
}
int32_t SignInModel::Discount() {
  auto row = IAPModel::GetPaySignCfg();
  return Record().discount || !row ? *Record().discount : row->Discount;
}
RowRef<PaySign> SignInModel::PaidRow(int32_t claim) {
  auto own = IAPModel::GetPaySignCfg();
  const int32_t group = Record().userGroup || !own ? *Record().userGroup : own->GroupId;
  if (claim == 0) claim = Record().payClaimedTimes + 1;
  for (auto& row : GameConfigManager::Instance()->PaySignList()) {
    if (row.UserGroup != group || row.Times.empty()) continue;
    if (row.Times.size() == 1 ? claim == row.Times[0] : claim >= row.Times[0] && claim < row.Times[1]) return &row;
  }
  return nullptr;
}
std::vector<ItemData> SignInModel::GrantPaid(bool bought) {
  auto& record = Record();
  ++record.payClaimedTimes;
  record.lastClaimTime = Now();
  auto row = PaidRow(record.payClaimedTimes);
  if (!row) return {};
  std::vector<ItemData> items{{kCoinItem, row->CoinCnt}};
  DrawItem(items, row->RandomRewardID1, row->RandomRewardCnt1, row->RandomRewardPro1);
  DrawItem(items, row->RandomRewardID2, row->RandomRewardCnt2, row->RandomRewardPro2);
  const std::string claim = bought ? "1" : std::to_string(kWeek - LeftClaims());
  items = CommonUtils::AddRewards(
      items, {.reason = bought ? BiUtil::ItemChangeReason::Iap : BiUtil::ItemChangeReason::DailyIapGift,
              .data1 = bought ? "" : claim});
  BiUtil::SendGameEvent(BiUtil::GameEventDailyIapGiftGet, claim);
  TellSigned();
  return items;
}
std::vector<ItemData> SignInModel::ClaimPaid() { return HasPaidClaim() ? GrantPaid(false) : std::vector<ItemData>(); }
// Called for every purchase, whichever screen made it and however late it arrives.
void SignInModel::OnBought(const IAPSuccessEvent& sale) {
  const int32_t day = ShopIdOf(false), week = ShopIdOf(true);
  if (!sale.shop || (sale.shop->Id != day && sale.shop->Id != week)) return;
  auto& record = Record();
  BiUtil::SendGameEvent(BiUtil::GameEventDailyIapGiftBuy, sale.shop->Id);
  auto items = GrantPaid(true);
  CommonUtils::AddUp(sale.gains->came, items);
  bought_ = sale.asker ? std::move(items) : std::vector<ItemData>();  // otherwise a notice shows them
  if (sale.shop->Id == week) record.buy7DaysTime = Now();
  record.shopId1 = day;
  record.shopId2 = week;
  record.discount = Discount();
  if (auto own = IAPModel::GetPaySignCfg(); own && record.userGroup == 0) record.userGroup = own->GroupId;
}
