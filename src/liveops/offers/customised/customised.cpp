#include "liveops/offers/customised/customised.h"

#include <algorithm>

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "config/hub/modules/customized_gift_pack.h"
#include "config/localization_manager.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/match.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "core/text/enum_name.h"
#include "core/time/units.h"
#include "economy/energy_model.h"
#include "economy/lives_bank_model.h"
#include "engine/data/text.h"
#include "items/rewards.h"
#include "modes/match/difficulty/dynamic_model.h"
#include "progress/clock.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(CustomizedGiftPackController);

namespace {
uint64_t Now() { return ServerTime::Get().NowMs(); }
auto& Records() { return GetStorage<StorageGlobal>().customizedGiftPack; }
constexpr CustomizedGiftPackType kKinds[] = {
    CustomizedGiftPackType::LevelReach, CustomizedGiftPackType::LevelFailNoEnergy, CustomizedGiftPackType::LevelPass};
void Refuse(CustomizedGiftPackType kind, const char* why) {
  DebugUtil::Log("定制推送礼包 => {0} {1}", EnumName(kind), why);
}
}  // namespace

void CustomizedGiftPackController::Init() {
  auto& bus = EventDispatcher::Instance();
  for (auto* begun : {EventName::TMATCH_GAME_ENTER, EventName::TMATCH_GAME_FAIL})
    bus.AddEventListener(begun, {this, [this](auto&) { won_ = false; }});
  bus.AddEventListener(EventName::TMATCH_GAME_WIN, this, &CustomizedGiftPackController::OnWin);
  bus.AddEventListener(EventName::TMATCH_GAME_EXIT, this, &CustomizedGiftPackController::OnExit);
  bus.Listen(this, &CustomizedGiftPackController::OnSale);
}

RowRef<Game::CustomizedGiftPack> CustomizedGiftPackController::Row(Kind kind) const {
  auto group = CustomizedGiftPackConfig::Model::Instance().Group();
  for (auto& row : GameConfigManager::Instance()->CustomizedGiftPackList())
    if (group && row.GroupId == group->GroupId && row.GiftPackType == int32_t(kind)) return &row;
  return nullptr;
}
Ref<StorageCustomizedGiftPack> CustomizedGiftPackController::Record(Kind kind) const {
  return Records().Get(int32_t(kind));
}
bool CustomizedGiftPackController::IsActive(Kind kind) const {
  auto record = Record(kind);
  return record && Row(kind) && record->startTime <= Now() && Now() < record->endTime &&
         !(record->purchased && record->claimedFree);
}
CustomizedGiftPackController::Kind CustomizedGiftPackController::OnOffer() const {
  if (!IsActive(offered_)) {
    auto active = std::ranges::find_if(kKinds, [&](Kind kind) { return IsActive(kind); });
    offered_ = active == std::end(kKinds) ? Kind::Max : *active;
  }
  return offered_;
}
int64_t CustomizedGiftPackController::LeftMs() const {
  auto record = Record(OnOffer());
  return record ? std::max<int64_t>(0, int64_t(record->endTime - Now())) : 0;
}

// --- when a pack starts

bool CustomizedGiftPackController::MayStart(Kind kind) const {
  auto row = Row(kind);
  if (!row || row->ShopIds.empty() || IsActive(kind)) return false;
  auto record = Record(kind);
  if (!record || Now() >= record->endTime + uint64_t(row->CdTimeLength) * 1000 || RanAhead(record->startTime))
    return true;
  DebugUtil::Log("定制推送礼包 => {0} 触发失败：cd时间不够，上次结束时间：{1},当前时间：{2}", EnumName(kind),
                 *record->endTime, Now());
  return false;
}
// If the last pack was not bought, offers the next shop row.
void CustomizedGiftPackController::Start(Kind kind) {
  auto row = Row(kind);
  const bool first = !Record(kind);
  auto record = Records().GetOrAdd(int32_t(kind));
  const auto last = int32_t(row->ShopIds.size()) - 1;
  const int32_t next = first ? 0 : record->purchased ? *record->shopIndex : record->shopIndex + 1;
  record->shopIndex = std::clamp(next, 0, last);
  record->shopId = row->ShopIds[size_t(*record->shopIndex)];
  record->startTime = Now();
  record->endTime = Now() + uint64_t(row->ShowTimeLength) * 1000;
  record->purchased = false;
  record->claimedFree = false;
  record->poped = false;
  record->levelId = Currency::Get().MainLevel();
  record->firstPopLevelId = 0;
  DebugUtil::Log("定制推送礼包 => 触发 {0}礼包", EnumName(kind));
}
// MainLevel() has already risen here, so a milestone is reached by winning the level before it.
void CustomizedGiftPackController::OnWin() {
  won_ = true;
  using enum CustomizedGiftPackType;
  if (MayStart(LevelPass))
    DynamicModel::Instance()->IsReduceMoreDifficulty ? Start(LevelPass) : Refuse(LevelPass, "未触发降难度条件");
  if (MayStart(LevelReach))
    std::ranges::count(Row(LevelReach)->Conditions, Currency::Get().MainLevel()) ? Start(LevelReach)
                                                                                 : Refuse(LevelReach, "未达到主线条件");
}
void CustomizedGiftPackController::OnExit() {
  constexpr auto kKind = Kind::LevelFailNoEnergy;
  if (won_ || !MayStart(kKind)) return;
  auto& lives = *EnergyModel::Instance();
  auto& conditions = Row(kKind)->Conditions;
  const uint64_t age = Now() - GetStorage<StorageCommon>().installedAt;
  const char* why = conditions.empty()                         ? "配置条件出错"
                    : lives.EnergyNumber() > 0                 ? "体力大于0"
                    : LivesBankModel::Instance()->Count() != 0 ? "体力银行有体力"
                    : lives.EnergyUnlimitedLeftTime() > 0      ? "有无限体力"
                    : int64_t(age) < conditions[0] * kDayMs    ? "生命周期小于配置"
                                                               : nullptr;
  why ? Refuse(kKind, why) : Start(kKind);
}
bool CustomizedGiftPackController::TryPop(LobbyTurn turn) {
  const Kind kind = OnOffer();
  if (kind == Kind::Max || Record(kind)->poped || !Open(std::move(turn))) return false;
  Record(kind)->poped = true;
  BiUtil::SendGameEvent(BiUtil::GameEventCustomizedGiftIcon, EnumName(kind), "pop", Record(kind)->shopId);
  return true;
}

// --- contents

std::string CustomizedGiftPackController::Desc(Kind kind) const {
  auto row = Row(kind);
  auto record = Record(kind);
  auto& texts = LocalizationManager::Instance();
  if (!row || !record) return {};
  if (kind != Kind::LevelReach) return texts.GetLocalizedString(row->Desc);
  if (record->firstPopLevelId == 0) record->firstPopLevelId = Currency::Get().MainLevel();
  return FilledText(row->Desc, std::max(*record->firstPopLevelId, *record->levelId));
}
std::string CustomizedGiftPackController::RunOf(Kind kind) const {
  return Record(kind) ? Format("{0}-{1}", EnumName(kind), *Record(kind)->startTime) : "";
}
Pack CustomizedGiftPackController::PackOf(Kind kind) const {
  return {Record(kind) ? *Record(kind)->shopId : 0, {}, RunOf(kind)};
}
std::vector<ItemData> CustomizedGiftPackController::FreeItems(Kind kind) const {
  return Row(kind) ? ItemsOf(Row(kind)->FreeRewardIds, Row(kind)->FreeRewardCnts) : std::vector<ItemData>();
}
std::vector<ItemData> CustomizedGiftPackController::ClaimFree(Kind kind) {
  auto record = Record(kind);
  if (!record || record->claimedFree) return {};
  record->claimedFree = true;
  if (record->purchased) record->endTime = Now();
  auto items = CommonUtils::AddRewards(FreeItems(kind), {.reason = BiUtil::ItemChangeReason::CustomizedGift});
  EventDispatcher::Instance().DispatchEvent(EventName::ClaimFreeCustomizedGiftPack);
  return items;
}
// The payment names its pack in `run`. Payments from older versions of the game count for the pack on offer, otherwise
// for the first one that sells the row.
void CustomizedGiftPackController::OnSale(const IAPSuccessEvent& sale) {
  if (sale.shop->ShopType != int32_t(IAPShopType::Customized)) return;
  auto sells = [&](Kind kind) {
    return IsActive(kind) &&
           (sale.run.empty() ? std::ranges::count(Row(kind)->ShopIds, sale.shop->Id) > 0 : sale.run == RunOf(kind));
  };
  Kind sold = sells(OnOffer()) ? OnOffer() : Kind::Max;
  for (Kind kind : kKinds)
    if (sold == Kind::Max && sells(kind)) sold = kind;
  if (sold == Kind::Max) return;
  Record(sold)->purchased = true;
  if (Record(sold)->claimedFree) Record(sold)->endTime = Now();
}
