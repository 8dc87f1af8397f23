#pragma once
#include <map>
#include "core/services/currency_service.h"
#include "decoration/manager.h"

// A purse with stars and island coins to spend. Counts the coins that it gets.
class Purse : public CurrencyService {
 public:
  int64_t stars = 0, islandCoins = 0, coins = 0;
  int32_t level = 3;
  int64_t Amount(int32_t resource) const override {
    return resource == 501 ? stars : resource == 606 || resource == 613 ? islandCoins : 0;
  }
  bool Cost(int32_t resource, int64_t amount, const BiUtil::ItemChangeReasonArgs&) override {
    if (Amount(resource) < amount) return false;
    (resource == 501 ? stars : islandCoins) -= amount;
    return true;
  }
  void Add(int32_t resource, int64_t amount, const BiUtil::ItemChangeReasonArgs&) override {
    if (resource == 201) coins += amount;
  }
  int32_t MainLevel() const override { return level; }

 private:
  Service<CurrencyService> service_{this};
};
