#pragma once
#include "sdk/store.h"

// A store to buy in without money. By itself it asks the player in a window; "store=WORD" answers in his place:
//   sell, cancel, decline   at once
//   later                   pending, as when a parent has to agree: paid after ten seconds
//   slow                    sells after half a minute
//   lost                    is paid, but the line breaks before the game hears of it: told at the next start
//   repeat                  reports all that was ever bought whenever it opens
//   none                    can't be reached
// What it sold and what was never finished outlives the game.
class TestStore : public Store {
 public:
  TestStore();
  engine::Task<bool> Open(std::vector<std::string> consumable, std::vector<std::string> lasting) override;
  engine::Task<std::optional<StoreFailureReason>> Buy(std::string product, std::string paymentId) override;
  void Finish(const StoreSale& sale) override;
  std::vector<StoreProduct> Products() const override;
  engine::Task<bool> Restore() override;

 private:
  struct Sale {
    std::string Product, Transaction;
    bool Finished = false;
  };
  engine::Task<> PayLater(std::string product);
  void Sell(const std::string& product, bool tell);
  void Tell(const Sale& sale) { paid({sale.Product, sale.Transaction, "receipt of " + sale.Transaction}); }
  void Keep();
  std::vector<Sale> sales_;
  std::vector<std::string> consumable_, lasting_;
};
