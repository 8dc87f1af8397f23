#include "daily/sign_in/sign_in_wheel.h"

#include <algorithm>

#include "config/game_system_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/tasks.h"
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "daily/sign_in/sign_in.h"
#include "economy/purchase/iap_controller.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "progress/clock.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

using namespace engine;

GAME_SYSTEM(SignInWheelController);

namespace {

StorageSignInWheel& Record() { return GetStorage<StorageGlobal>().signInWheel; }
auto& Tables() { return *GameSystemConfigManager::Instance(); }
uint64_t Now() { return ServerTime::Get().NowMs(); }
bool IsToday(uint64_t moment) { return moment != 0 && moment / kDayMs >= Now() / kDayMs && !RanAhead(moment); }

// The stored counters of one of the two wheels.
struct Places {
  Stored<uint64_t>& time;
  Stored<int32_t>&days, &totalDays, &bonusCnt, &bonusScore;
};
Places PlacesOf(bool free) {
  auto& record = Record();
  return free ? Places{record.freeSignTime, record.freeDays, record.freeTotalDays, record.freeBonusCnt,
                       record.freeBonusScore}
              : Places{record.paySignTime, record.payDays, record.payTotalDays, record.payBonusCnt,
                       record.payBonusScore};
}
// Returns the weights for the spin with this number; the last row counts for all later spins.
template <class Row>
const std::vector<int32_t>& WeightsIn(const std::vector<Row>& rows, int32_t place, bool bonus) {
  static const std::vector<int32_t> nothing;
  if (rows.empty()) return nothing;
  auto& row = rows[std::min(size_t(std::max(0, place)), rows.size() - 1)];
  return bonus ? row.Bounsweight : row.Weight;
}

}  // namespace

void SignInWheelController::Init() { EventDispatcher::Instance().Listen(this, &SignInWheelController::OnBought); }

RowRef<SignInRewards> SignInWheelController::RowOf(bool free) const {
  auto& rows = Tables().SignInRewardsList();
  auto own = IAPModel::GetPaySignWheelCfg();
  const int32_t place = free ? 1 : Record().payCfgId != 0 ? *Record().payCfgId : own ? own->SignInRewardsId : 2;
  // Bought spins stay valid even if the table has lost their wheel. It is replaced by the table's last one.
  return place >= 1 && !rows.empty() ? RowRef<SignInRewards>(&rows[std::min(size_t(place), rows.size()) - 1]) : nullptr;
}
std::vector<ItemData> SignInWheelController::Prizes(bool free, bool bonus) const {
  auto row = RowOf(free);
  if (!row) return {};
  return bonus ? ItemsOf(row->BonusRewardIds, row->BonusRewardCnt) : ItemsOf(row->RewardIds, row->RewardCnt);
}
// Returns how many spins bring the next bonus spin; 0: there is none. It doesn't depend on the row that the prizes come
// from. A target of 1 is ignored: a bonus spin counts as a spin, too, so there would be no end of them.
int32_t SignInWheelController::BonusTarget(bool free) const {
  auto& rows = Tables().SignInRewardsList();
  const size_t row = free ? 0 : 1;
  if (row >= rows.size() || rows[row].Bonus.empty()) return 0;
  auto& targets = rows[row].Bonus;
  const int32_t target = targets[std::min(size_t(std::max(0, *PlacesOf(free).bonusCnt)), targets.size() - 1)];
  return target < 2 ? 0 : target;
}
SignInWheelController::Track SignInWheelController::Look(bool free) const {
  const Places at = PlacesOf(free);
  const int32_t target = BonusTarget(free);
  Track track;
  track.spunToday = IsToday(at.time);
  track.left = Record().payLeftCnt;
  track.canSpin = !track.spunToday && (free || track.left >= 1);
  track.progress = target ? std::min(1.f, float(at.bonusScore) / float(target)) : 0;
  track.canBonus = target && at.bonusScore >= target;
  track.bonusNext = track.canBonus && !(free && track.canSpin);
  track.nextSpinMs = track.spunToday ? LeftToday() : 0;
  return track;
}

SignInWheelController::Spin SignInWheelController::Turn(bool free) {
  const Track track = Look(free);
  if (!track.canSpin && !track.canBonus) return {};
  Places at = PlacesOf(free);
  Spin spin;
  spin.bonus = track.bonusNext;
  spin.before = at.totalDays;
  const int32_t place = spin.bonus ? at.bonusCnt : at.days;
  const auto prizes = Prizes(free, spin.bonus);
  const size_t rows = free ? Tables().FreeWheelProbList().size() : Tables().PayWheelProbList().size();
  const int32_t drawn = DrawWeighted(free ? WeightsIn(Tables().FreeWheelProbList(), place, spin.bonus)
                                          : WeightsIn(Tables().PayWheelProbList(), place, spin.bonus));
  spin.segment = std::max(0, drawn) + 1;
  if (size_t(spin.segment) > prizes.size()) return {};
  spin.won = prizes[size_t(spin.segment) - 1];

  auto advance = [&](Stored<int32_t>& counter) {
    if (size_t(counter) + 1 < rows) ++counter;
  };
  if (spin.bonus) {
    at.bonusScore -= BonusTarget(free);
    advance(at.bonusCnt);
  } else {
    if (!free) --Record().payLeftCnt;
    at.time = Now();
    ++at.totalDays;
    advance(at.days);
  }
  ++at.bonusScore;
  const std::string before = std::to_string(spin.before), road = free ? "free" : "iap",
                    kind = spin.bonus ? "bonus" : "normal";
  spin.won = CommonUtils::AddReward(
      spin.won, {.reason = BiUtil::ItemChangeReason::NewDaily, .data1 = before, .data2 = road, .data3 = kind});
  BiUtil::SendGameEvent(BiUtil::GameEventNewDailyGiftGet, before, road, ItemsAsText({spin.won}), kind);
  EventDispatcher::Instance().DispatchEvent(EventName::SignInWheelSignSuccess);
  return spin;
}

// Searches all rows for the purchase, because the player's group may have changed since they paid.
void SignInWheelController::OnBought(const IAPSuccessEvent& sale) {
  if (!sale.shop) return;
  auto sells = [&](const SignInRewards& row) {
    return std::ranges::find(row.ShopIds, sale.shop->Id) != row.ShopIds.end();
  };
  auto& rows = Tables().SignInRewardsList();
  auto row = RowOf(false);
  if (!row || !sells(*row)) {
    auto other = std::ranges::find_if(rows, sells);
    if (other == rows.end()) return;
    row = RowRef<SignInRewards>(&*other);
  }
  auto& record = Record();
  if (record.payCfgId == 0) record.payCfgId = int32_t(row.get() - rows.data()) + 1;
  sale.gains->unlocked = true;
  const bool one = sale.shop->Id == row->ShopIds[0];
  record.payLeftCnt += one ? 1 : 7;
  if (!one && row->Extra > 0) record.payBonusScore += row->Extra;
  EventDispatcher::Instance().DispatchEvent(EventName::SignInWheelBuySuccess);
}

bool SignInWheelController::HasSpin(bool free) const {
  const Track track = Look(free);
  return track.canSpin || track.canBonus;
}
bool SignInWheelController::IsShown() {
  auto& record = Record();
  if (!SignInModel::IsOpen()) return false;
  if (!record.enterNew && SignInModel::LeftClaims() < 1 && !SignInModel::ClaimedToday() && SignInModel::CanSignNow())
    record.enterNew = true;
  return record.enterNew;
}
bool SignInWheelController::TryOpenView() {
  if (IsToday(Record().lastAutoPopTime) || !(HasSpin(true) || HasSpin(false)) ||
      !UIViewSystem::Instance()->Open("SignInWheelPopup"))
    return false;
  BiUtil::SendGameEvent(BiUtil::GameEventNewDailyPage, "pop");
  Record().lastAutoPopTime = Now();
  return true;
}
