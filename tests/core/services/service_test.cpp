#include "core/services/service.h"

#include <gtest/gtest.h>

#include <optional>

#include "core/services/currency_service.h"

namespace {

class Purse : public CurrencyService {
 public:
  explicit Purse(int64_t coins) : coins_(coins) {}
  int64_t Amount(int32_t resource) const override { return resource == 201 ? coins_ : 0; }

 private:
  int64_t coins_;
  Currency service_{this};
};

TEST(Service, ReturnsDefaultsWithoutAnImplementation) {
  EXPECT_FALSE(Currency::Get().CanAfford(201, 1));
  std::optional<Purse> first(5);
  EXPECT_TRUE(Currency::Get().CanAfford(201, 5));
  Purse second(7);  // takes over; the end of the first one no longer matters
  first.reset();
  EXPECT_TRUE(Currency::Get().CanAfford(201, 7));
}

}  // namespace
