#pragma once
#include <string>
#include <vector>

#include "config/game_config_manager.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/text.h"

// A store that sells in euros, each row at a different price. It opens when the test says so, and doesn't deliver.
class LateStore : public Store {
 public:
  // Replaces the game's own store.
  static engine::Own<LateStore> Take() {
    auto store = engine::New<LateStore>();
    std::vector<IAPManager::Product> products;
    for (auto& row : GameConfigManager::Instance()->ShopList())
      products.push_back({row.Product_id_google2, row.Product_id_google2});
    auto& manager = IAPController::Instance()->manager = engine::New<IAPManager>(store, nullptr);
    manager->Init(std::move(products));
    return store;
  }
  engine::Completion<bool> opens;

  engine::Task<bool> Open(std::vector<StoreListing> products) override {
    for (auto& product : products) known_.push_back(product.id);
    co_return co_await opens;
  }
  std::vector<StoreProduct> Products() const override {
    std::vector<StoreProduct> products;
    for (auto& id : known_)
      products.push_back(
          {id, engine::Format("{0} EUR", products.size() + 1), "EUR", double(products.size() + 1), true});
    return products;
  }
  engine::Task<std::optional<StoreFailureReason>> Buy(std::string, std::string) override {
    co_return StoreFailureReason::UserCancelled;
  }
  void Finish(const StoreSale&) override {}
  engine::Task<std::vector<StoreSale>> Restore() override { co_return std::vector<StoreSale>(); }

 private:
  std::vector<std::string> known_;
};
