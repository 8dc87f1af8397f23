#pragma once
#include <optional>
#include <string>
#include <vector>
#include "core/enums/shop.h"
#include "engine/object/callback.h"
#include "engine/object/task.h"

struct StoreSale {
  std::string product, transactionId, receipt;  // only send the receipt to the game server, and never log it
};
struct StoreListing {  // a product that the store shall sell
  std::string id;
  StoreProductKind kind = StoreProductKind::Consumable;
};
struct StoreProduct {
  std::string id, priceText, currency;
  double price = 0;
  bool available = false, owned = false;
};

// The platform's store, where players pay with real money. All asynchronous calls return in any case.
class Store : public engine::Object {
 public:
  virtual engine::Task<bool> Open(std::vector<StoreListing> products) = 0;
  // Returns nullopt if it was paid. The sale has then been passed to `paid`.
  virtual engine::Task<std::optional<StoreFailureReason>> Buy(std::string product, std::string paymentId) = 0;
  virtual void Finish(const StoreSale&) = 0;               // until then, the store keeps reporting the sale
  virtual std::vector<StoreProduct> Products() const = 0;  // empty before Open
  // Returns all sales of permanent products and subscriptions to this player, on any device; empty if that can't be
  // found out. Those that aren't finished yet are also passed to `paid`, as at any other time.
  virtual engine::Task<std::vector<StoreSale>> Restore() = 0;
  // What the store said about the last failure to open or to sell, such as its error code. For the statistics.
  virtual std::string Fault() const { return {}; }
  engine::Callback<void(const StoreSale&)> paid;  // also for earlier purchases and those on other devices
};
