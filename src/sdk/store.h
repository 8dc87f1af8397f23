#pragma once
#include <optional>
#include <string>
#include <vector>
#include "core/enums/shop.h"
#include "engine/object/callback.h"
#include "engine/object/task.h"

struct StoreSale {
  std::string product, transactionId, receipt;  // the receipt goes to the game server alone, never into a log
};
struct StoreProduct {
  std::string id, priceText, currency;
  double price = 0;
  bool available = false, owned = false;
};

// The platform's shop, where real money is paid. Each call that waits answers in any case.
class Store : public engine::Object {
 public:
  virtual engine::Task<bool> Open(std::vector<std::string> consumable, std::vector<std::string> lasting) = 0;
  // No answer value: it was paid, and the sale has come through `paid`.
  virtual engine::Task<std::optional<StoreFailureReason>> Buy(std::string product, std::string paymentId) = 0;
  virtual void Finish(const StoreSale&) = 0;               // until then the store reports the sale again and again
  virtual std::vector<StoreProduct> Products() const = 0;  // none before it is open
  virtual engine::Task<bool> Restore() = 0;                // earlier ones come through `paid`
  engine::Callback<void(const StoreSale&)> paid;           // also unasked: earlier purchases, other devices
};
