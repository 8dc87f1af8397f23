#pragma once
#include <functional>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>
#include "core/enums/shop.h"
#include "core/item_data.h"
#include "engine/object/completion.h"
#include "engine/object/guard.h"
#include "engine/object/task.h"
#include "sdk/store.h"

enum class SaleRoad : uint8_t;

// A purchase on its way. The device keeps it until the game server knows that it was delivered.
struct UnfulfilledPayment {
  std::string PaymentId;                   // of the game server; empty: the store reported it unasked
  std::string ProductId;                   // as the shop's rows call it
  std::string TransactionId, Receipt;      // once it is paid. The receipt goes to the game server alone
  std::vector<int32_t> GoodsId, GoodsCnt;  // promised beyond the row
  std::string Run;                         // of the event that sells it
  uint64_t Player = 0;                     // who has got it; 0: nobody yet
  bool Pending = false;                    // the store has yet to say whether it is paid
  int64_t PendingSince = 0;                // ms
  int64_t Begun = 0;                       // ms; 0: nobody waits for it any more
  float Dollars = 0;                       // paid, as the game server says; 0: it doesn't
  bool IsTest = false;                     // nobody has paid

  bool IsPaid() const { return !Receipt.empty(); }
};

// The road of a payment: prepared by the game server, paid at the store, verified, delivered, confirmed to both. Killed
// anywhere, it goes on from there in a later run. What was delivered stands in the save (completePayment), together
// with the goods. Both hear of it once the server has that save: until then a lost device can still be made good.
class IAPManager : public engine::Object {
 public:
  // Books the row and what goes with it. False: not now, such as when the disk is full; it is asked again later.
  using Deliver = std::function<bool(const UnfulfilledPayment&, SaleRoad)>;

  IAPManager(engine::Ref<Store> store, Deliver deliver);
  struct Product {
    std::string id, storeId;
    bool lasting = false;
  };
  void Init(std::vector<Product> products);  // tries again by itself until the store is open
  bool IsInitialized() const { return !products_.empty(); }
  engine::Completion<bool> Opened() const { return opened_; }  // the store

  const StoreProduct* GetProduct(std::string_view id) const;  // none before the store is open
  const std::vector<StoreProduct>& GetAllProductInfo() const { return products_; }
  bool HasOwnedProduct(std::string_view id) const;
  bool IsProductAlreadyOwned(std::string_view id) const;  // paid, not delivered yet
  bool AwaitsConsent(std::string_view id) const;          // bought lately, and a parent hasn't said yes or no

  // Answers when the goods are there, or why they aren't. Whoever has paid already gets them without paying again.
  engine::Task<std::optional<StoreFailureReason>> PurchaseProduct(std::string id, std::vector<ItemData> goods,
                                                                  std::string run = {});
  void VerifyUnfulfilledPayments();  // all that was paid earlier
  // The lasting products that the player owns, on any device; none when that can't be told.
  engine::Task<std::vector<std::string>> RestorePurchases();

 private:
  using End = std::optional<StoreFailureReason>;
  engine::Task<> TryInit();
  engine::Task<> Remind();
  engine::Task<std::string> Prepare(std::string id);
  engine::Task<std::string> FindPaymentId(std::string id);
  engine::Task<End> Complete(std::string transaction, SaleRoad road);
  engine::Task<> CompleteLate(UnfulfilledPayment payment);
  engine::Task<End> Verify(UnfulfilledPayment payment);
  engine::Task<> Settle(UnfulfilledPayment payment);
  void OnPaid(const StoreSale& sale);
  void Keep();
  UnfulfilledPayment* Find(std::string UnfulfilledPayment::* member, std::string_view value);
  void Remove(const std::string& transaction);
  const Product* Known(std::string Product::* member, std::string_view value) const;
  std::string StoreId(std::string_view id) const;

  engine::Ref<Store> store_;
  Deliver deliver_;
  std::vector<Product> known_;
  std::vector<StoreProduct> products_;
  std::vector<UnfulfilledPayment> payments_;
  std::string buying_;  // the payment under way at the store
  engine::Guard Reserve(const std::string& id);
  engine::Completion<bool> opened_;
  std::set<std::string> busy_;  // products, payments and transactions that somebody works on
  bool restoring_ = false;
  std::vector<StoreSale> restored_;
};
