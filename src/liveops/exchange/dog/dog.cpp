#include "liveops/exchange/dog/dog.h"

#include <algorithm>

#include "config/hub/modules/shiba_inu_gift_pack.h"
#include "config/rewards.h"
#include "config/rows/game.h"
#include "core/composition.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/economy.h"
#include "core/events/told.h"
#include "engine/data/text.h"
#include "items/rewards.h"
#include "modes/match/game_bi_manager.h"
#include "net/protocol/brimwell_bi.pb.h"

using namespace engine;

GAME_SYSTEM(ShibaInuController);

namespace {

int32_t Bone() { return CommonUtils::FirstItemOf(ItemType::ShibaInu); }
bool CanFeed() { return ShibaInuController::Instance()->IsOpen() || ShibaInuController::Instance()->InReward(); }
const bool bones = RegisterEventReward(ItemType::ShibaInu, &CanFeed, [](auto&, auto& item, auto& reason) {
  ShibaInuController::Instance()->AddIntegral(item.cnt, reason);
});

}  // namespace

bool ShibaInuController::AreTablesValid() const {
  return !base_.First().ItemRandomCnt.empty() &&
         std::ranges::all_of(rows_.Rows(), [](auto& row) { return row.Integral > 0 && row.ItemCount > 0; });
}

// --- times

Ref<StorageActivityShibaInu> ShibaInuController::Record() const {
  return RecordIn(ShibaInuRecords(), [](StorageActivityShibaInu& fresh) { fresh.mainPopupedCnt = 1; });
}
bool ShibaInuController::CanShow() const {
  return IsOpen() ? *Record()->popuped : InReward() && (Record()->popuped || Record()->integral > 0);
}
void ShibaInuController::OnPopped() {
  Record()->popuped = true;
  EventDispatcher::Instance().DispatchEvent(EventName::ShibaInuPopup);
}
bool ShibaInuController::InvitesAgain() const {
  if (!IsOpen() || !Record()->popuped || Record()->mainPopupedCnt >= base_.First().PopMax) return false;
  return CanExchangeCnt() != shown_ || (Record()->mainPopupedCnt == 0 && won_);
}
void ShibaInuController::OnInvited() {
  ++Record()->mainPopupedCnt;
  shown_ = CanExchangeCnt();
}
void ShibaInuController::OnNewDay() {
  auto record = Record();
  if (record->popuped) record->mainPopupedCnt = 0;
}

// --- bones

int32_t ShibaInuController::GetIntegral() const { return HasTables() ? *Record()->integral : 0; }
void ShibaInuController::AddIntegral(int32_t count, const BiUtil::ItemChangeReasonArgs& reason) {
  auto record = Record();
  record->integral += count;
  BiUtil::SendItemChangeEvent(BiUtil::Item::ActivityExchange, count, record->integral, reason);
}
void ShibaInuController::OnLevelBegins(const PlayedLevel&) {
  won_ = false;
  pieces_.Drop(*this, Bone(), IsOpen() ? CommonUtils::GetRandomData(base_.First().ItemRandomCnt) : 0);
}
void ShibaInuController::OnLevelWon(const PlayedLevel& level) {
  won_ = true;
  if (IsOpen()) GameBIManager::Instance()->LevelInfo().set_pointscarnival_count(LevelPieces::CollectedSoFar(Bone()));
  const int32_t count = pieces_.Won(*this, Bone(), level);
  if (count <= 0) return;
  AddIntegral(count, {.reason = BiUtil::ItemChangeReason::ActivityExchange});
  gained_ += count;
}

// --- rewards

std::vector<ShibaInuExchange> ShibaInuController::GetNormalExchangeCfgs() const {
  std::vector<ShibaInuExchange> rows;
  std::ranges::copy_if(rows_.Rows(), std::back_inserter(rows), [](auto& row) { return !row.IsUnlimit; });
  return rows;
}
const ShibaInuExchange* ShibaInuController::GetUnlimitExchangeCfg() const {
  auto row = std::ranges::find(rows_.Rows(), true, &ShibaInuExchange::IsUnlimit);
  return row == rows_.Rows().end() ? nullptr : &*row;
}
bool ShibaInuController::IsExchanged(const ShibaInuExchange& row) const {
  return HasTables() && Record()->exchangedList.Contains(row.Id);
}
int32_t ShibaInuController::GetNormalExchangedCnt() const {
  return int32_t(std::ranges::count_if(rows_.Rows(), [&](auto& row) { return !row.IsUnlimit && IsExchanged(row); }));
}
bool ShibaInuController::IsExchangeAll() const {
  return std::ranges::all_of(rows_.Rows(), [&](auto& row) { return row.IsUnlimit || IsExchanged(row); });
}
int32_t ShibaInuController::CanExchangeCnt() const {
  if (!CanFeed()) return 0;
  const int32_t held = GetIntegral();
  if (IsExchangeAll()) {
    auto endless = GetUnlimitExchangeCfg();
    return endless ? held / endless->Integral : 0;
  }
  return int32_t(std::ranges::count_if(
      rows_.Rows(), [&](auto& row) { return !row.IsUnlimit && row.Integral <= held && !IsExchanged(row); }));
}
std::vector<ItemData> ShibaInuController::DoExchange(const ShibaInuExchange& row) {
  if (!CanShow() || (!row.IsUnlimit && IsExchanged(row)) || GetIntegral() < row.Integral) return {};
  Record()->exchangedList.Add(row.Id);
  AddIntegral(-row.Integral, {.reason = BiUtil::ItemChangeReason::ActivityExchange});
  shown_ = CanExchangeCnt();
  std::vector<ItemData> items{{row.ItemId, row.ItemCount}};
  items = CommonUtils::AddRewards(items, {.reason = BiUtil::ItemChangeReason::Pointscarnival, .data1 = "normal"});
  BiUtil::SendGameEvent(BiUtil::GameEventStarPointscarnivalGet, Format("{0},{1}", row.ItemId, row.ItemCount), "normal");
  if (!row.IsUnlimit) RewardSpecial();
  EventDispatcher::Instance().DispatchEvent(EventName::ShibaInuExchangeSuc);
  return items;
}
std::vector<ItemData> ShibaInuController::GetSpecialRewards() const {
  return CommonUtils::AsGranted(Rewards(base_.First().BoxRewardIds, base_.First().BoxRewardCnts));
}
void ShibaInuController::RewardSpecial() {
  if (Record()->rewarded || !IsExchangeAll()) return;
  Record()->rewarded = true;
  special_ = CommonUtils::AddRewards(GetSpecialRewards(),
                                     {.reason = BiUtil::ItemChangeReason::Pointscarnival, .data1 = "finish"});
  for (auto& item : special_)
    BiUtil::SendGameEvent(BiUtil::GameEventStarPointscarnivalGet, Format("{0},{1}", item.id, item.cnt), "finish");
}

// --- the pack

bool ShibaInuController::OffersPack() const {
  return CanShow() && RewardLeftMs() >= kPackNeedsMs && !Record()->purchased && PackShopId();
}
int32_t ShibaInuController::PackShopId() const {
  auto group = ShibaInuGiftPackConfig::Model::Instance().Group();
  if (!group) return 0;
  auto pack = std::ranges::find(packs_.Rows(), group->GroupId, &ShibaInu::ShibaInuGiftPack::Id);
  return pack == packs_.Rows().end() ? 0 : pack->ShopId;
}
void ShibaInuController::OnSold(const IAPSuccessEvent& sale) {
  if (sale.shop->ShopType != int32_t(IAPShopType::ShibaInu)) return;
  Record()->purchased = true;
  EventDispatcher::Instance().DispatchEvent(EventName::ShibaInuPopup);
}
