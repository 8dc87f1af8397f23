#pragma once
#include "sdk/store.h"

// A store for tests, where no money is taken. It asks the player in a window, unless "store=WORD" sets the result:
//   sell, cancel, decline   immediately
//   later                   pending, as if a parent had to agree; paid after ten seconds
//   slow                    sells after half a minute
//   lost                    paid, but the connection breaks before the game is told; reported at the next start
//   repeat                  also asks, and reports all purchases ever made whenever it opens
//   none                    can't be reached
// The sales, and whether they are finished, are kept when the game ends.
class TestStore : public Store {
 public:
  TestStore();
  engine::Task<bool> Open(std::vector<StoreListing> products) override;
  engine::Task<std::optional<StoreFailureReason>> Buy(std::string product, std::string paymentId) override;
  void Finish(const StoreSale& sale) override;
  std::vector<StoreProduct> Products() const override;
  engine::Task<std::vector<StoreSale>> Restore() override;
  std::string Fault() const override;

 private:
  struct Sale {
    std::string Product, Transaction;
    bool Finished = false;
  };
  engine::Task<> PayLater(std::string product);
  void Sell(const std::string& product, bool tell);
  static StoreSale ReportOf(const Sale& sale) {
    return {sale.Product, sale.Transaction, "receipt of " + sale.Transaction};
  }
  void Keep();
  std::vector<Sale> sales_;
  std::vector<StoreListing> listed_;
};
