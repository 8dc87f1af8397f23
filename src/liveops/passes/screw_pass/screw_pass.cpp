#include "liveops/passes/screw_pass/screw_pass.h"

#include <algorithm>

#include "config/hub/modules/screw_golden_pass.h"
#include "config/rows/game.h"
#include "core/composition.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/screw.h"
#include "economy/energy_model.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

using namespace engine;

GAME_SYSTEM(ActivityScrewGoldenPassController);

namespace {
auto& Records() { return GetStorage<StorageScrewActivity>().screwGoldenPass; }
}  // namespace

void ActivityScrewGoldenPassController::Init() {
  EventDispatcher::Instance().Listen(this, &ActivityScrewGoldenPassController::OnSale);
}

// --- tables

const ScrewGoldenPassBase& ActivityScrewGoldenPassController::Base() const {
  static const ScrewGoldenPassBase none;
  if (base_.Rows().empty()) return none;  // don't ask for the player's group yet: the first call chooses it
  auto group = ScrewGoldenPassConfig::Model::Instance().Group();
  auto row = group ? std::ranges::find(base_.Rows(), group->BaseId, &ScrewGoldenPassBase::Id) : base_.Rows().end();
  return row == base_.Rows().end() ? none : *row;
}
const ScrewGoldenPassCyclicRewards& ActivityScrewGoldenPassController::Repeating() const {
  static const ScrewGoldenPassCyclicRewards none;
  for (auto& row : repeating_.Rows())
    if (row.GroupId == Base().Id) return row;
  return none;
}
// The first level needs 0 points, and each further one more than the one before.
bool ActivityScrewGoldenPassController::AreTablesValid() const {
  int32_t before = -1;
  size_t count = 0;
  for (auto& row : rewards_.Rows()) {
    if (row.GroupId != Base().Id) continue;
    if (row.Point <= before || row.Level != int32_t(count) || (count == 0 && row.Point != 0)) return false;
    before = row.Point;
    ++count;
  }
  auto& gift = Repeating();
  return Base().Id != 0 && count > 1 && gift.NeedPoint > 0 && !gift.PayRewardID.empty() &&
         gift.PayRewardCnt.size() == gift.PayRewardID.size() && gift.PayRewardWeight.size() == gift.PayRewardID.size();
}
void ActivityScrewGoldenPassController::OnListed() {
  levels_.clear();
  for (auto& row : rewards_.Rows())
    if (row.GroupId == Base().Id) levels_.push_back(&row);
}

// --- points

Ref<StorageActivityScrewGoldenPass> ActivityScrewGoldenPassController::Record() const {
  // At any level: the player may reach the pass's level in the time for rewards.
  return RecordIn(Records(), [this](auto& fresh) { fresh.isInvalid = IsActiveBetween(Run().end, Run().rewardEnd); });
}
bool ActivityScrewGoldenPassController::IsShown() const {
  return HasTables() && !Record()->isInvalid && PlayerLevel() >= PreviewLevel() &&
         (IsOpen() || IsPreview() || (InReward() && HasClaim()));
}
int32_t ActivityScrewGoldenPassController::Brings() const { return IsOpen() && Record()->canAddPoint ? 1 : 0; }
void ActivityScrewGoldenPassController::OnLevelWon(const PlayedLevel&) {
  if (!Brings()) return;
  ++Record()->collectPoint;
  ++gained_;
}
int32_t ActivityScrewGoldenPassController::LevelAt(int32_t points) const {
  int32_t level = 0;
  for (auto* row : levels_)
    if (row->Point <= points) level = row->Level;
  return level;
}
int32_t ActivityScrewGoldenPassController::Reported() const {
  if (levels_.empty()) return 0;
  const int32_t points = Record()->collectPoint;
  return LevelAt(points) + (points - levels_.back()->Point > Repeating().NeedPoint);
}
std::pair<int32_t, int32_t> ActivityScrewGoldenPassController::ProgressAt(int32_t points) const {
  if (levels_.empty()) return {0, 1};
  const auto level = size_t(LevelAt(points));
  if (level + 1 < levels_.size())
    return {points - levels_[level]->Point, levels_[level + 1]->Point - levels_[level]->Point};
  return {points - RepeatingFrom(), Repeating().NeedPoint};
}

// --- gifts

std::vector<ItemData> ActivityScrewGoldenPassController::Gift(const ScrewGoldenPassRewards& row, bool paid) const {
  auto items = paid ? ItemsOf(row.PayRewardID, row.PayRewardCnt) : ItemsOf(row.FreeRewardID, row.FreeRewardCnt);
  if (!(paid ? row.PayIsBox : row.FreeIsBox) && items.size() > 1) items.resize(1);
  return items;
}
GoldenPassRewardStatus ActivityScrewGoldenPassController::StatusOf(const ScrewGoldenPassRewards& row, bool paid) const {
  auto record = Record();
  if (row.Point > record->lastShowPoint || (paid && !record->isBuy)) return Status::Lock;
  const bool received = (paid ? record->payRecord : record->freeRecord).Contains(row.Level);
  return received || Gift(row, paid).empty() ? Status::Received : Status::Available;
}
bool ActivityScrewGoldenPassController::HasClaim() const {
  if (!HasTables()) return false;
  auto record = Record();
  auto waits = [&](auto& row, bool paid) {
    return !(paid ? record->payRecord : record->freeRecord).Contains(row.Level) && !Gift(row, paid).empty();
  };
  for (auto* row : levels_)
    if (row->Point <= record->collectPoint && (waits(*row, false) || (record->isBuy && waits(*row, true)))) return true;
  return RepeatingDue() > 0;
}
BiUtil::ItemChangeReasonArgs ActivityScrewGoldenPassController::Reason(int32_t level) const {
  return {.reason = BiUtil::ItemChangeReason::ScrewBattlepassBp,
          .data1 = std::to_string(Reported()),
          .data2 = std::to_string(level)};
}
std::vector<ItemData> ActivityScrewGoldenPassController::Claim(const ScrewGoldenPassRewards& row, bool paid) {
  if (StatusOf(row, paid) != Status::Available) return {};
  auto record = Record();
  (paid ? record->payRecord : record->freeRecord).Add(row.Level);
  auto items = Gift(row, paid);
  auto reason = Reason(row.Level);
  reason.data3 = paid ? "1" : "0";
  items = CommonUtils::AddRewards(items, reason);
  BiUtil::SendGameEvent(BiUtil::GameEventScrewBpClaimrewards, row.Level, reason.data3, ItemsAsText(items));
  EventDispatcher::Instance().DispatchEvent(EventClaimedScrewGoldenPassReward());
  return items;
}
int32_t ActivityScrewGoldenPassController::RepeatingFrom() const {
  return std::max(*Record()->cyclicPointRecord, levels_.back()->Point);
}
int32_t ActivityScrewGoldenPassController::RepeatingDue() const {
  return IsBought() ? std::max(0, Record()->collectPoint - RepeatingFrom()) / Repeating().NeedPoint : 0;
}
std::vector<ItemData> ActivityScrewGoldenPassController::ClaimRepeating() {
  std::vector<ItemData> items;
  const int32_t due = RepeatingDue();
  auto& gift = Repeating();
  for (int32_t i = 0; i < due; ++i) {
    const auto place = size_t(std::max(0, DrawPercent(gift.PayRewardWeight)));
    CommonUtils::AddUp(items, {{gift.PayRewardID[place], gift.PayRewardCnt[place]}});
  }
  if (items.empty()) return items;
  const int32_t before = (RepeatingFrom() - levels_.back()->Point) / gift.NeedPoint;
  Record()->cyclicPointRecord = RepeatingFrom() + due * gift.NeedPoint;
  items = CommonUtils::AddRewards(items, Reason(int32_t(levels_.size()) + 1));
  BiUtil::SendGameEvent(BiUtil::GameEventScrewBpLoop, before, ItemsAsText(items), levels_.size() - 1);
  EventDispatcher::Instance().DispatchEvent(EventClaimedScrewGoldenPassReward());
  return items;
}
std::vector<ItemData> ActivityScrewGoldenPassController::AllPaid(bool reached) const {
  std::vector<ItemData> all;
  for (auto* row : levels_)
    if (!reached || row->Point <= Record()->collectPoint)
      CommonUtils::AddUp(all, ItemsOf(row->PayRewardID, row->PayRewardCnt));
  return all;
}
std::vector<ItemData> ActivityScrewGoldenPassController::ClaimAll() {
  std::vector<ItemData> all;
  Record()->lastShowPoint = *Record()->collectPoint;
  for (auto* row : levels_)
    for (bool paid : {false, true}) CommonUtils::AddUp(all, Claim(*row, paid));
  CommonUtils::AddUp(all, ClaimRepeating());
  return all;
}

// --- the purchase: counts no matter which window asked for it, also in the days after the end, and also if it is from
// an earlier season

void ActivityScrewGoldenPassController::OnSale(const IAPSuccessEvent& sale) {
  if (sale.shop->ShopType != int32_t(IAPShopType::ScrewGoldPass)) return;
  if (!HasTables() || RewardLeftMs() <= 0 || Record()->isInvalid || Record()->isBuy) return;
  Record()->isBuy = true;
  sale.gains->unlocked = true;
  GetStorage<StorageScrewActivity>().activityHistoryData.lastGoldenPassBuy = true;
  auto lives = EnergyModel::Instance();
  lives->SetCanBeyondEnergy(Base().EnergyMax, int64_t(Run().rewardEnd), true);
  if (const int32_t missing = lives->MaxEnergy() - lives->EnergyNumber(); missing > 0)
    lives->AddEnergy(missing, {.reason = BiUtil::ItemChangeReason::ScrewIap, .data1 = std::to_string(Base().ShopId1)});
  StorageManager::Instance().SaveChanges();
  EventDispatcher::Instance().DispatchEvent(EventBuyScrewGoldenPassSuccess());
  if (!sale.asker) UIViewSystem::Instance()->Open("UIScrewGoldenPassPurchaseSuccessPopUp");
}
