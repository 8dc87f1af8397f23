/*
 * Keeps the saved record of a coin offer that goes step by step, and decides when its popup comes
 * up. Enrol puts the player on step 1, Save takes the step's coins and draws the prize, and Claim
 * pays it out after the day has changed and moves on a step. A rewardCnt above 0 means that a
 * prize waits, and a purchaseTime other than 0 that the player may save; Save spends that
 * permission, and OnSale gives it again.
 */
#include "liveops/offers/beginner_rebate/beginner_rebate.h"

#include <algorithm>

#include "config/game_system_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/match.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "engine/object/log.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "progress/clock.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(BeginnerRebateController);

namespace {
auto& Record() { return GetStorage<StorageGlobal>().beginnerRebate; }
auto& Rules() { return GameSystemConfigManager::Instance()->GlobalConfig(); }
uint64_t Now() { return ServerTime::Get().NowMs(); }
const bool day = RegisterDayReset("BeginnerRebate", [] { BeginnerRebateController::Instance()->OnNewDay(); });
}  // namespace

void BeginnerRebateController::Init() {
  EventDispatcher::Instance().Listen(this, &BeginnerRebateController::OnSale);
  EventDispatcher::Instance().AddEventListener(EventName::BackFromTMatch, {this, [this](auto&) { ++levels_; }});
}
// Leaves poped alone, so the first popup comes once, and purchaseTime, so an unused permission
// outlasts the day.
void BeginnerRebateController::OnNewDay() {
  Record().todayPoped = false;
  Record().purchasePoped = false;
  Record().todayPurchased = false;
}

// --- when

void BeginnerRebateController::Enrol() {
  auto& record = Record();
  const uint64_t installed = GetStorage<StorageCommon>().installedAt, now = Now();
  // The test installed > now has to precede the subtraction, which is unsigned and would wrap to a
  // huge number.
  if (record.curId > 0 || Rules().BeginnerRebateLength < 1 || installed == 0 || installed > now ||
      now - installed > uint64_t(Rules().BeginnerrebateThreshold) * kDayMs)
    return;
  record.curId = 1;
  // The day of the install counts as the first: with a length of 7, an install on day 100 at 15:00
  // ends at the start of day 107.
  record.endTime = installed / kDayMs * kDayMs + uint64_t(Rules().BeginnerRebateLength) * kDayMs;
  record.purchaseTime = now;
}
RowRef<BeginnerRebate> BeginnerRebateController::GetCurCfg() const {
  for (auto& row : GameSystemConfigManager::Instance()->BeginnerRebateList())
    if (row.Id == Record().curId) return &row;
  return nullptr;
}
bool BeginnerRebateController::IsActivity() const {
  return GetCurCfg() && GetStorage<StorageCommon>().installedAt <= Now() && Now() < Record().endTime;
}
bool BeginnerRebateController::IsOpen() const {
  return IsActivity() && Currency::Get().MainLevel() >= Rules().BeginnerRebateOpenLevel;
}
bool BeginnerRebateController::IsInPreview() const {
  const int32_t level = Currency::Get().MainLevel();
  return IsActivity() && level >= Rules().BeginnerRebatePreviewLevel && level < Rules().BeginnerRebateOpenLevel;
}
int32_t BeginnerRebateController::GetRewardCnt() const { return Record().rewardCnt; }
int64_t BeginnerRebateController::UnlockLeftMs() const {
  // An unlock time of 1000 at 1500 wraps as unsigned, becomes -500 in the cast, and is raised to
  // 0.
  return std::max<int64_t>(0, int64_t(Record().coinUnlockTime - Now()));
}
int64_t BeginnerRebateController::EndMs() const { return int64_t(*Record().endTime); }
// Doesn't ask whether the offer still runs, so a saved prize can be claimed after the end.
bool BeginnerRebateController::HaveReward() const {
  return Record().curId != 0 && Record().rewardCnt > 0 && UnlockLeftMs() == 0;
}
bool BeginnerRebateController::HaveSaveChance() const {
  return Record().purchaseTime != 0 && Record().purchaseTime <= Now();
}
void BeginnerRebateController::OnSale(const IAPSuccessEvent&) {
  if (!IsOpen()) return;
  Record().todayPurchased = true;
  Record().purchaseTime = Now();
}

// --- coins

BeginnerRebateController::Refusal BeginnerRebateController::MaySave() const {
  auto row = GetCurCfg();
  // Waits covers a missing row, so after any other answer the row can be used.
  if (!row || Record().rewardCnt > 0) return Refusal::Waits;
  if (!Currency::Get().CanAfford(ResourceId::Coin, row->CostCoin)) return Refusal::NoCoins;
  return HaveSaveChance() ? Refusal::None : Refusal::NoChance;
}
bool BeginnerRebateController::Save(const std::string& source) {
  auto row = GetCurCfg();
  if (MaySave() != Refusal::None) return false;
  // Drawn before the coins are taken, so that a table without a fitting prize costs the player
  // nothing.
  const auto drawn = size_t(DrawWeighted(row->RewardWeight));
  if (drawn >= row->RewardCoin.size())
    return LogFault(Format("the beginners' rebate {0} lacks prizes", row->Id)), false;
  const BiUtil::ItemChangeReasonArgs reason{.reason = BiUtil::ItemChangeReason::NewUserLoginActivitySave,
                                            .data1 = std::to_string(row->Id)};
  if (!Currency::Get().Cost(ResourceId::Coin, row->CostCoin, reason)) return false;
  // The prize unlocks at the next day boundary: coins saved at 23:50 wait ten minutes.
  Record().coinUnlockTime = Now() / kDayMs * kDayMs + kDayMs;
  Record().purchaseTime = 0;
  Record().rewardCnt = row->RewardCoin[drawn];
  BiUtil::SendGameEvent(BiUtil::GameEventNewUserLoginActivitySave, row->CostCoin, row->Id, source);
  return true;
}
int32_t BeginnerRebateController::Claim(const std::string& source) {
  if (!HaveReward()) return 0;
  // The record is cleared and moved on before the coins are granted, so a second call in between
  // finds nothing to claim.
  const ItemData coins{kCoinItem, Record().rewardCnt};
  const int32_t step = Record().curId;
  Record().rewardCnt = 0;
  Record().curId = step + 1;
  CommonUtils::AddRewards(
      {&coins, 1}, {.reason = BiUtil::ItemChangeReason::NewUserLoginActivityReceive, .data1 = std::to_string(step)});
  BiUtil::SendGameEvent(BiUtil::GameEventNewUserLoginActivityReceive, coins.cnt, step, source);
  return coins.cnt;
}

// --- popups

bool BeginnerRebateController::TryPop(LobbyTurn turn) {
  auto& record = Record();
  const char* source = nullptr;
  if (HaveReward())
    source = "reward";
  else if (!IsOpen())
    return false;
  else if (!record.poped)
    source = "first";
  else if (levels_ >= 2 && !record.todayPoped)
    source = "daily";
  else if (record.todayPurchased && !record.purchasePoped)
    source = "shop";
  // The flags below change only if the popup opened, so a refused one is tried again.
  if (!source || !OpenBeginnerRebate(source, std::move(turn))) return false;
  if (source == std::string_view("first")) BiUtil::SendGameEvent(BiUtil::GameEventNewUserLoginActivityFirstPop);
  // The daily popup leaves this flag alone, so one about the purchase can still follow on the same
  // day.
  if (source == std::string_view("shop")) record.purchasePoped = true;
  record.poped = true;
  record.todayPoped = true;
  return true;
}
