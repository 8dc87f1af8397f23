#pragma once
#include "core/enums/shop.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"

// The player's lives. Entering a level costs one, and a win returns it. They refill over time, even while the game is
// closed. All times are in milliseconds, by the device's clock.
class EnergyModel : public GlobalSystem<EnergyModel>, public IUpdatable {
 public:
  int32_t EnergyNumber() const;
  int32_t MaxEnergy() const;  // higher than usual while a season pass has raised it
  bool IsEnergyFull() const { return EnergyNumber() >= MaxEnergy(); }
  bool IsEnergyUnlimited() const { return EnergyUnlimitedLeftTime() > 0; }
  bool IsEnergyEmpty() const { return EnergyNumber() < 1 && !IsEnergyUnlimited(); }
  EnergyState GetEnergyState() const;
  int64_t EnergyUnlimitedLeftTime() const;
  int64_t EnergyUnlimitedLeftShowTime() const;  // without what `Underway` holds back
  int64_t LeftAutoAddEnergyTime() const;        // until the next life
  int64_t MilisecondsBeforeEnergyFull() const;
  bool GetEnterGameIsUnlimitedState() const { return enterGameIsUnlimitedState_; }  // true: the last level cost no life

  bool SetEnergy(int32_t num);
  bool AddEnergy(int32_t addNum, BiUtil::ItemChangeReasonArgs args);  // up to the cap; false: no life was added
  bool CostEnergy(int32_t costNum, const BiUtil::ItemChangeReasonArgs& args);
  void SetEnergyFull();
  bool BuyEnergyWithCoin();  // false: lives are full, or the player lacks coins
  void AddEnergyUnlimitedTime(int64_t ms, const BiUtil::ItemChangeReasonArgs& args);
  void SetEnergyUnlimitedTime(int64_t ms);
  void SetCanBeyondEnergy(int32_t maxEnergy, int64_t endTime, bool onlyLater);  // raises the cap for a season pass
  void InitAutoAddEnergyTime();                                                 // restarts the wait for the next life
  void OnGameResReady() { isReady_ = true; }
  void Update(float deltaTime) override;

 private:
  bool IsTimeToAutoAddEnergy() const;
  void AutoAddEnergy();
  bool isReady_ = false, isEnergyUnlimitedState_ = false, enterGameIsUnlimitedState_ = false;
  float updateTime_ = 0;
};
