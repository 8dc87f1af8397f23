#pragma once
#include "core/enums/shop.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"

// The player's lives: a level costs one, time brings them back, also while the game is closed. All times are the
// device's, in milliseconds since 1970.
class EnergyModel : public GlobalSystem<EnergyModel>, public IUpdatable {
 public:
  int32_t EnergyNumber() const;
  int32_t MaxEnergy() const;  // the raised cap while it lasts
  bool IsEnergyFull() const { return EnergyNumber() >= MaxEnergy(); }
  bool IsEnergyUnlimited() const { return EnergyUnlimitedLeftTime() > 0; }
  bool IsEnergyEmpty() const { return EnergyNumber() < 1 && !IsEnergyUnlimited(); }
  EnergyState GetEnergyState() const;
  int64_t EnergyUnlimitedLeftTime() const;
  int64_t EnergyUnlimitedLeftShowTime() const;  // without what still flies to the counter
  int64_t LeftAutoAddEnergyTime() const;        // until the next life
  int64_t MilisecondsBeforeEnergyFull() const;
  bool GetEnterGameIsUnlimitedState() const { return enterGameIsUnlimitedState_; }  // the level being played was free

  bool SetEnergy(int32_t num);
  bool AddEnergy(int32_t addNum, BiUtil::ItemChangeReasonArgs args);  // up to the cap; false: it was full
  bool CostEnergy(int32_t costNum, const BiUtil::ItemChangeReasonArgs& args);
  void SetEnergyFull();
  bool BuyEnergyWithCoin();  // false: it is full, or coins are missing
  void AddEnergyUnlimitedTime(int64_t ms, const BiUtil::ItemChangeReasonArgs& args);
  void SetEnergyUnlimitedTime(int64_t ms);
  void SetCanBeyondEnergy(int32_t maxEnergy, int64_t endTime, bool onlyLater);  // the raised cap of a season pass
  void InitAutoAddEnergyTime();                                                 // a new player: time counts from now on
  void OnGameResReady() { isReady_ = true; }
  void Update(float deltaTime) override;

 private:
  bool IsTimeToAutoAddEnergy() const;
  void AutoAddEnergy();
  bool isReady_ = false, isEnergyUnlimitedState_ = false, enterGameIsUnlimitedState_ = false;
  float updateTime_ = 0;
};
