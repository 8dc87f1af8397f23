#include "economy/energy_model.h"

#include <algorithm>
#include <string>

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/game.h"
#include "economy/currency_model.h"
#include "engine/platform/platform.h"
#include "items/rewards.h"
#include "items/underway.h"
#include "storage/currency.h"
#include "storage/storage_manager.h"

GAME_SYSTEM(EnergyModel);

namespace {

const Game::Global& Rules() { return GameConfigManager::Instance()->GlobalConfig(); }
StorageCurrency& Record() { return GetStorage<StorageCurrency>(); }
int64_t Now() { return int64_t(engine::Platform::Get().NowMs()); }
int64_t RefillMs() { return int64_t(Rules().EnergyRefillTime) * 1000; }

const bool unlimited = RegisterReward(ItemType::EnergyInfinity, [](auto& row, auto& item, auto& reason) {
  EnergyModel::Instance()->AddEnergyUnlimitedTime(CommonUtils::RewardTimeMs(row, item), reason);
});

}  // namespace

int32_t EnergyModel::EnergyNumber() const { return Record().energy; }
int32_t EnergyModel::MaxEnergy() const {
  return Now() < Record().unlimitMaxEnergyEndTime ? *Record().maxEnergy : Rules().MaxUserEnergy;
}
EnergyState EnergyModel::GetEnergyState() const {
  if (IsEnergyUnlimited()) return EnergyState::Unlimited;
  if (IsEnergyFull()) return EnergyState::Full;
  return EnergyNumber() == 0 ? EnergyState::Zero : EnergyState::NotFull;
}
int64_t EnergyModel::EnergyUnlimitedLeftTime() const {
  return std::max<int64_t>(0, Record().unlimitEnergyEndUTCTimeInSeconds * 1000 - Now());
}
int64_t EnergyModel::EnergyUnlimitedLeftShowTime() const {
  return std::max<int64_t>(0, EnergyUnlimitedLeftTime() - Underway::Of(ResourceId::Energy_Infinity));
}
int64_t EnergyModel::LeftAutoAddEnergyTime() const {
  return std::max<int64_t>(0, Record().lastAddEnergyTime + RefillMs() - Now());
}
bool EnergyModel::IsTimeToAutoAddEnergy() const {
  return Record().lastAddEnergyTime >= 1 && LeftAutoAddEnergyTime() < 1;
}
int64_t EnergyModel::MilisecondsBeforeEnergyFull() const {
  return IsEnergyFull() ? 0 : LeftAutoAddEnergyTime() + (MaxEnergy() - EnergyNumber() - 1) * RefillMs();
}

bool EnergyModel::SetEnergy(int32_t num) {
  if (num < 0) return false;
  const bool wasFull = IsEnergyFull();
  const int32_t old = EnergyNumber();
  Record().energy = num;
  if (wasFull && !IsEnergyFull()) InitAutoAddEnergyTime();
  EnergyChangedEvent changed;
  changed.IsEnergyUnlimited = IsEnergyUnlimited();
  changed.CurrentNumber = num;
  changed.ChangedNumber = num - old;
  EventDispatcher::Instance().DispatchEvent(changed);
  EventDispatcher::Instance().DispatchEvent(ResChangeEvent{.CurrencyId = ResourceId::Energy});
  return true;
}
bool EnergyModel::AddEnergy(int32_t addNum, BiUtil::ItemChangeReasonArgs args) {
  // After a raised cap has ended, there may be more lives than the cap for up to a second. Then Update() removes them.
  if (addNum < 1 || IsEnergyFull()) return false;
  addNum = int32_t(std::min<int64_t>(addNum, MaxEnergy() - EnergyNumber()));
  SetEnergy(EnergyNumber() + addNum);
  BiUtil::SendItemChangeEvent(BiUtil::Item::Energy, addNum, EnergyNumber(), args);
  return true;
}
bool EnergyModel::CostEnergy(int32_t costNum, const BiUtil::ItemChangeReasonArgs& args) {
  if (costNum < 1) return false;
  if (IsEnergyUnlimited()) return enterGameIsUnlimitedState_ = true;
  if (EnergyNumber() < costNum) return false;
  SetEnergy(EnergyNumber() - costNum);
  enterGameIsUnlimitedState_ = false;
  BiUtil::SendItemChangeEvent(BiUtil::Item::Energy, -costNum, EnergyNumber(), args);
  return true;
}
void EnergyModel::SetEnergyFull() {
  if (!IsEnergyFull()) SetEnergy(MaxEnergy());
}

bool EnergyModel::BuyEnergyWithCoin() {
  const int32_t price = Rules().EnergyGemPrice, missing = MaxEnergy() - EnergyNumber();
  BiUtil::ItemChangeReasonArgs args{.reason = BiUtil::ItemChangeReason::BuyItem};
  args.data1 = "Energy";
  args.data2 = std::to_string(missing);
  if (auto game = Main::Game(); game && game->IsInMatch())
    args.data3 = std::to_string(CurrencyModel::Instance()->MainLevel());
  if (missing < 1 || !CurrencyModel::Instance()->CostRes(ResourceId::Coin, price, args)) return false;
  return AddEnergy(missing, {.reason = BiUtil::ItemChangeReason::BuyItem, .data1 = std::to_string(price)});
}

void EnergyModel::AddEnergyUnlimitedTime(int64_t ms, const BiUtil::ItemChangeReasonArgs& args) {
  SetEnergyUnlimitedTime(EnergyUnlimitedLeftTime() + ms);
  BiUtil::SendItemChangeEvent(BiUtil::Item::EnergyInfinity, ms / 1000, EnergyUnlimitedLeftTime() / 1000, args);
}
void EnergyModel::SetEnergyUnlimitedTime(int64_t ms) {
  if (ms < 0) return;
  Record().unlimitEnergyEndUTCTimeInSeconds = (Now() + ms) / 1000;
  EventDispatcher::Instance().DispatchEvent(ResChangeEvent{.CurrencyId = ResourceId::Energy_Infinity});
}
void EnergyModel::SetCanBeyondEnergy(int32_t maxEnergy, int64_t endTime, bool onlyLater) {
  auto& record = Record();
  record.maxEnergy = maxEnergy;
  if (!onlyLater || record.unlimitMaxEnergyEndTime < endTime) record.unlimitMaxEnergyEndTime = endTime;
}
void EnergyModel::InitAutoAddEnergyTime() { Record().lastAddEnergyTime = Now(); }

void EnergyModel::AutoAddEnergy() {
  auto& record = Record();
  const int64_t period = RefillMs(), now = Now();
  const int64_t periods = period > 0 ? (now - record.lastAddEnergyTime) / period : 0;
  if (periods < 1) return;
  int64_t gained = periods * Rules().EnergyRefillAmount;
  const int64_t room = MaxEnergy() - EnergyNumber();
  const bool fills = gained >= room;
  gained = std::min(gained, room);
  record.lastAddEnergyTime = fills ? now : record.lastAddEnergyTime + periods * period;
  AddEnergy(int32_t(gained), {.reason = BiUtil::ItemChangeReason::EnregyTime, .data1 = std::to_string(gained)});
}
void EnergyModel::Update(float deltaTime) {
  if (!isReady_ || (updateTime_ += deltaTime) < 1) return;
  updateTime_ = 0;
  auto& record = Record();
  if (record.lastAddEnergyTime > Now()) InitAutoAddEnergyTime();  // the device's clock was set back
  if (!IsEnergyFull() && IsTimeToAutoAddEnergy()) AutoAddEnergy();
  if (EnergyNumber() > MaxEnergy()) record.energy = MaxEnergy();
  if (IsEnergyUnlimited() == isEnergyUnlimitedState_) return;
  isEnergyUnlimitedState_ = IsEnergyUnlimited();
  EnergyChangedEvent changed;
  changed.IsEnergyUnlimited = isEnergyUnlimitedState_;
  changed.CurrentNumber = EnergyNumber();
  EventDispatcher::Instance().DispatchEvent(changed);
}
