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

// A purchase in progress. It is stored on the device until the game server knows that it was delivered.
struct UnfulfilledPayment {
  std::string PaymentId;                   // from the game server; empty: the store reported the sale unasked
  std::string ProductId;                   // as in the rows of the shop
  std::string TransactionId, Receipt;      // set once it is paid. Only the game server may get the receipt
  std::vector<int32_t> GoodsId, GoodsCnt;  // promised in addition to the row's items
  std::string Run;                         // run of the live event that sells it
  uint64_t Player = 0;                     // who has received the goods; 0: nobody yet
  bool Pending = false;                    // the store has yet to confirm the payment
  int64_t PendingSince = 0;                // ms
  int64_t Begun = 0;                       // ms: when it began; 0: the store has refused it, or reported it unasked
  float Dollars = 0;                       // amount paid, from the game server; 0: unknown
  bool IsTest = false;                     // a test purchase: no money was paid
  std::string VerifiedId;                  // the transaction's id at the game server; empty: unknown

  bool IsPaid() const { return !Receipt.empty(); }
};

// Takes a payment through its steps: prepared by the game server, paid at the store, verified by the server, delivered,
// and confirmed to both. If the game is closed at any step, it continues there after the next start. Delivered payments
// are noted in the save (`completePayment`), together with the goods. They are confirmed only once the server has that
// save: until then, the goods can still be restored if the device is lost.
class IAPManager : public engine::Object {
 public:
  // Grants the row's items and the promised goods. Returns false if that isn't possible now, for example because the
  // disk is full; then it is called again later.
  using Deliver = std::function<bool(const UnfulfilledPayment&, SaleRoad)>;

  IAPManager(engine::Ref<Store> store, Deliver deliver);
  struct Product {
    std::string id, storeId;
    StoreProductKind kind = StoreProductKind::Consumable;
  };
  void Init(std::vector<Product> products);  // retries until the store is open
  bool IsInitialized() const { return !products_.empty(); }
  engine::Completion<bool> Opened() const { return opened_; }  // set once the store is open

  const StoreProduct* GetProduct(std::string_view id) const;  // null if the store isn't open or doesn't sell this
  const std::vector<StoreProduct>& GetAllProductInfo() const { return products_; }
  bool HasOwnedProduct(std::string_view id) const;
  bool IsProductAlreadyOwned(std::string_view id) const;  // paid, but not delivered yet
  bool AwaitsConsent(std::string_view id) const;  // bought less than a day ago; the store or a parent has yet to agree

  // Buys a product. Returns nullopt once it is paid and verified, even if the goods can only be granted later;
  // otherwise the reason for the failure. If the player has already paid for it, the goods are delivered without a new
  // payment.
  engine::Task<std::optional<StoreFailureReason>> PurchaseProduct(std::string id, std::vector<ItemData> goods,
                                                                  std::string run = {});
  void VerifyUnfulfilledPayments();  // delivers and confirms everything that was paid earlier
  // Returns the permanent products and subscriptions that the player owns, bought on any device. Returns nullopt if
  // none is known, but the server couldn't confirm one that the store has reported.
  engine::Task<std::optional<std::vector<std::string>>> RestorePurchases();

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
  std::string buying_;  // id of the payment that is being made at the store; empty: none
  engine::Guard Reserve(const std::string& id);
  engine::Completion<bool> opened_;
  std::set<std::string> busy_;  // ids of products, payments and transactions that a task is handling
};
