#include "liveops/offers/rebate/rebate.h"

#include <algorithm>

#include "config/hub/modules/recharge_rebate.h"
#include "config/rows/game.h"
#include "core/composition.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/match.h"
#include "core/services/analytics_service.h"
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "economy/purchase/iap_controller.h"
#include "economy/shop/shop_popups.h"
#include "engine/data/text.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "progress/clock.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(RechargeRebateController);

namespace {
constexpr float kHalfCent = 0.005f;  // tolerance, because sums of floats are not exact
auto& Hub() { return RechargeRebateConfig::Model::Instance(); }
uint64_t Now() { return ServerTime::Get().NowMs(); }
}  // namespace

void RechargeRebateController::Init() {
  EventDispatcher::Instance().Listen(this, &RechargeRebateController::OnSale);
  EventDispatcher::Instance().AddEventListener(EventName::TMATCH_GAME_ENTER, this, &RechargeRebateController::OnEnter);
}
bool RechargeRebateController::AreTablesValid() const {
  return std::ranges::all_of(grades_.Rows(), [](auto& grade) { return Target(grade) > 0; });
}
Ref<StorageActivityRechargeRebate> RechargeRebateController::Record() const {
  return RecordIn(RechargeRebateRecords(), [](auto&) {});
}

// --- when

bool RechargeRebateController::IsOldEnough() const {
  const uint64_t installed = GetStorage<StorageCommon>().installedAt;
  return installed != 0 && installed + uint64_t(base_.First().InstallDay) * kDayMs < Now();
}
// The very first purchase counts, too, although players don't see the offer before it.
bool RechargeRebateController::Counts() const {
  return HasTables() && Run().start < Now() && Now() < Run().end && PlayerLevel() >= UnlockLevel() && IsOldEnough();
}
bool RechargeRebateController::IsOpen() const {
  return LiveEvent::IsOpen() && IAPController::Instance()->HasPurchased() && IsOldEnough() && Hub().Available();
}
bool RechargeRebateController::InReward() const { return LiveEvent::InReward() && HasClaim(); }

// --- what was paid

void RechargeRebateController::OnSale(const IAPSuccessEvent& sale) {
  if (sale.road == SaleRoad::Video || !Counts()) return;
  auto record = Record();
  float price = 0;
  if (ParseNumber(sale.shop->Price, price)) record->totalCharge += price;
  record->isPurchased = true;
  if (NotToday(record->lastPayTime)) {
    NoteNow(record->lastPayTime);
    ++record->dailyReachIndex;
  }
  if (ShopBaseView::SourceOf(sale) == ShopPartSource::rechargerebate)
    BiUtil::SendGameEvent(BiUtil::GameEventRechargeRebateShopBuy, sale.shop->Id, BiGroup(), BiNeed(), BiItems());
}
float RechargeRebateController::TakeShown() {
  auto record = Record();
  const float shown = record->showedTotalCharge;
  record->showedTotalCharge = *record->totalCharge;
  return shown;
}

// The player's group, which stays the same for the whole run.
int32_t RechargeRebateController::Group() const {
  auto record = Record();
  if (record->groupId == 0) record->groupId = Hub().Group();
  return record->groupId;
}
std::vector<const RechargeRebateGrade*> RechargeRebateController::Grades() const {
  std::vector<const RechargeRebateGrade*> grades;
  for (auto& grade : grades_.Rows())
    if (grade.Group == Group()) grades.push_back(&grade);
  return grades;
}
std::vector<const RechargeRebateDailyGrade*> RechargeRebateController::Days() const {
  std::vector<const RechargeRebateDailyGrade*> days;
  for (auto& day : days_.Rows())
    if (day.Group == Group()) days.push_back(&day);
  return days;
}
float RechargeRebateController::Target(const RechargeRebateGrade& grade) {
  float target = 0;
  ParseNumber(grade.TotalCharge, target);
  return target;
}
bool RechargeRebateController::Reaches(float total, const RechargeRebateGrade& grade) {
  return total >= Target(grade) - kHalfCent;
}
bool RechargeRebateController::IsClaimed(const RechargeRebateGrade& grade) const {
  return Record()->gainRecord.Get(grade.GradeNum, false);
}
bool RechargeRebateController::IsClaimed(const RechargeRebateDailyGrade& day) const {
  return Record()->dailyClaimRecord.Contains(day.Day);
}
bool RechargeRebateController::HasAnyCanClaim() const {
  return HasTables() &&
         std::ranges::any_of(Grades(), [&](auto* grade) { return IsReached(*grade) && !IsClaimed(*grade); });
}
bool RechargeRebateController::HasDailyRewardClaim() const {
  return HasTables() &&
         std::ranges::any_of(Days(), [&](auto* day) { return PaidDays() >= day->Day && !IsClaimed(*day); });
}
bool RechargeRebateController::IsAllFinish() const {
  return std::ranges::all_of(Grades(), [&](auto* grade) { return IsClaimed(*grade); }) &&
         std::ranges::all_of(Days(), [&](auto* day) { return IsClaimed(*day); });
}
float RechargeRebateController::Part() const {
  for (auto* grade : Grades())
    if (!IsClaimed(*grade)) return IsReached(*grade) ? 1 : Total() / Target(*grade);
  return 1;
}

// --- claims

std::vector<ItemData> RechargeRebateController::Take(const RechargeRebateGrade& grade) {
  if (!HasTables() || !IsReached(grade) || IsClaimed(grade)) return {};
  Record()->gainRecord.Set(grade.GradeNum, true);
  return ItemsOf(grade.RewardIds, grade.RewardCnts);
}
std::vector<ItemData> RechargeRebateController::Take(const RechargeRebateDailyGrade& day) {
  if (!HasTables() || PaidDays() < day.Day || IsClaimed(day)) return {};
  Record()->dailyClaimRecord.Add(day.Day);
  return ItemsOf(day.RewardIds, day.RewardCnts);
}
std::vector<ItemData> RechargeRebateController::Grant(const std::vector<ItemData>& items, const std::string& step,
                                                      const std::string& kind) {
  if (items.empty()) return {};
  const std::string group = BiGroup();
  auto came = CommonUtils::AddRewards(
      items, {.reason = BiUtil::ItemChangeReason::RebatePackageReward, .data1 = group, .data2 = step, .data3 = kind});
  BiUtil::SendGameEvent(BiUtil::GameEventRechargeRebateReward, group, step, ItemsAsText(came), kind);
  return came;
}
std::vector<ItemData> RechargeRebateController::Claim(const RechargeRebateGrade& grade) {
  return Grant(Take(grade), grade.TotalCharge, "normal");
}
std::vector<ItemData> RechargeRebateController::Claim(const RechargeRebateDailyGrade& day) {
  return Grant(Take(day), std::to_string(day.Day), "daily");
}
std::vector<ItemData> RechargeRebateController::ClaimAllWhenInReward() {
  if (!InReward()) return {};
  std::vector<ItemData> all;
  std::string last;  // the highest total that is claimed
  for (auto* grade : Grades())
    if (auto items = Take(*grade); !items.empty()) CommonUtils::AddUp(all, items), last = grade->TotalCharge;
  for (auto* day : Days()) CommonUtils::AddUp(all, Take(*day));
  return Grant(all, last, "");
}

// --- popups

bool RechargeRebateController::TryPop(LobbyTurn turn) {
  if (!Shown()) return false;
  auto record = Record();
  const uint64_t last = record->lastPopupTime;
  if (!record->isPurchased && last != 0 && (!NotToday(record->lastPopupTime) || levels_ < 1)) return false;
  if (!Open(std::move(turn))) return false;
  if (last == 0) BiUtil::SendGameEvent(BiUtil::GameEventRechargeRebateFirstPop, BiGroup());
  record->lastPopupTime = Now();
  record->isPurchased = false;
  BiUtil::SendGameEvent(BiUtil::GameEventRechargeRebatePage, BiGroup(), "pop", Total(), BiNeed());
  return true;
}
bool RechargeRebateController::CheckPopAfterPurchase() {
  if (!Shown() || !Record()->isPurchased || !Open()) return false;
  Record()->lastPopupTime = Now();
  Record()->isPurchased = false;
  return true;
}

// --- statistics

std::string RechargeRebateController::BiGroup() const {
  auto& rows = RechargeRebate::RechargeRebateConfigManager::Instance().GetConfig<RechargeRebate::Mapping>();
  return IsOpen() && !rows.empty() ? std::to_string(rows.front().UserGroup) : "0";
}
const RechargeRebateGrade* RechargeRebateController::Present() const {
  for (auto& grade : grades_.Rows())
    if (IsOpen() && Target(grade) >= Total()) return &grade;
  return nullptr;
}
std::string RechargeRebateController::BiNeed() const {
  return Present() ? Format("{0}", Target(*Present()) - Total()) : "";
}
std::string RechargeRebateController::BiItems() const {
  return Present() ? ItemsAsText(ItemsOf(Present()->RewardIds, Present()->RewardCnts)) : "";
}
