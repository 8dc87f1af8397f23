#pragma once
#include "core/item_types.h"
#include "core/services/currency_service.h"
#include "core/sub_system.h"

// How much the player has of each resource, such as coins and boosters; `EnergyModel` counts the lives. Each change
// raises an event, so that counters on the screen refresh. `Underway` leaves gains out of the counters until they have
// been shown.
class CurrencyModel : public GlobalSystem<CurrencyModel>, public IInitable, public CurrencyService {
 public:
  int32_t GetRes(ResourceId id) const;
  bool CanAford(ResourceId id, int32_t num) const { return GetRes(id) >= num; }
  void SetRes(ResourceId id, int32_t amount);  // sends no statistics and doesn't advance tasks
  void AddRes(ResourceId id, int32_t amount, const BiUtil::ItemChangeReasonArgs& args);
  bool CostRes(ResourceId id, int32_t amount, const BiUtil::ItemChangeReasonArgs& args);  // false: nothing was taken

  // CurrencyService, for lower folders. Lives are passed on to the EnergyModel.
  int64_t Amount(int32_t resource) const override;
  void Add(int32_t resource, int64_t amount, const BiUtil::ItemChangeReasonArgs& args) override;
  bool Cost(int32_t resource, int64_t amount, const BiUtil::ItemChangeReasonArgs& args) override;
  int32_t MainLevel() const override;

 private:
  Service<CurrencyService> service_{this};
};
