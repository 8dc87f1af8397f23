#include "sdk/desktop/test_store.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "core/text/enum_name.h"
#include "engine/data/fields.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"
#include "sdk/desktop/cover.h"
#include "sdk/sdk.h"

using namespace engine;

namespace {
constexpr const char* kBooks = "test_store";
std::string Word() { return std::string(SDK::GetInstance().Word("store")); }
RowRef<Shop> RowOf(std::string_view storeId) {
  for (auto& row : GameConfigManager::Instance()->ShopList()) {
    auto& real = row.Product_really_id_google2;
    if ((real.empty() ? row.Product_id_google2 : real) == storeId) return &row;
  }
  return nullptr;
}
}  // namespace

TestStore::TestStore() {
  JsonReader in(Preferences::Get().GetText(kBooks, "[]"));
  sales_ = ReadRows<Sale>(in);
}
void TestStore::Keep() {
  JsonWriter out;
  out.BeginArray();
  for (auto& sale : sales_) WriteFields(&sale, FieldsOf<Sale>(), out);
  out.EndArray();
  Preferences::Get().SetText(kBooks, out.Text());
}

Task<bool> TestStore::Open(std::vector<StoreListing> products) {
  co_await Milliseconds(200);
  if (Word() == "none") co_return false;
  listed_ = std::move(products);
  for (auto sale : std::vector(sales_))
    if (!sale.Finished || Word() == "repeat") paid(ReportOf(sale));
  co_return true;
}
std::vector<StoreProduct> TestStore::Products() const {
  std::vector<StoreProduct> products;
  for (auto& [id, kind] : listed_) {
    auto row = RowOf(id);
    double price = 0;
    if (!row || !ParseNumber(row->Price, price)) continue;
    bool owned = kind != StoreProductKind::Consumable && std::ranges::count(sales_, id, &Sale::Product) > 0;
    products.push_back({id, "$" + row->Price, "USD", price, true, owned});
  }
  return products;
}
std::string TestStore::Fault() const {
  return Word() == "none" ? std::string(EnumName(StoreInitFailureReason::PurchasingUnavailable)) : "no connection";
}

void TestStore::Sell(const std::string& product, bool tell) {
  sales_.push_back({product, Format("test-{0}-{1}", Platform::Get().NowMs(), sales_.size())});
  Keep();
  if (tell) paid(ReportOf(sales_.back()));
}
Task<> TestStore::PayLater(std::string product) {
  co_await Milliseconds(10000);
  Sell(product, true);
}
Task<std::optional<StoreFailureReason>> TestStore::Buy(std::string product, std::string /*paymentId*/) {
  auto row = RowOf(product);
  if (!row) co_return StoreFailureReason::ProductUnavailable;
  std::string word = Word();
  constexpr const char* kAnswers[] = {"sell", "cancel", "decline", "later"};
  if (word.empty() || word == "repeat") {
    auto end = co_await ShowCover({.title = "Test store",
                                   .text = Format("{0} for ${1}. No money is taken.", product, row->Price),
                                   .buttons = {"Pay", "Cancel", "Card declined", "Ask my parents"},
                                   .icon = "cart"});
    word = end.button < 0 ? "cancel" : kAnswers[end.button];
  }
  if (word == "slow") co_await Milliseconds(30000);
  if (word == "cancel") co_return StoreFailureReason::UserCancelled;
  if (word == "decline") co_return StoreFailureReason::PaymentDeclined;
  if (word == "later") {
    PayLater(product).Detach();
    co_return StoreFailureReason::ExistingPurchasePending;
  }
  Sell(product, word != "lost");
  if (word == "lost") co_return StoreFailureReason::Unknown;
  co_return std::nullopt;
}
void TestStore::Finish(const StoreSale& finished) {
  for (auto& sale : sales_)
    if (sale.Transaction == finished.transactionId) sale.Finished = true;
  Keep();
}
Task<std::vector<StoreSale>> TestStore::Restore() {
  co_await Milliseconds(500);
  std::vector<StoreSale> owned;
  for (auto& [id, kind] : std::vector(listed_))
    for (auto& sale : std::vector(sales_)) {
      if (kind == StoreProductKind::Consumable || sale.Product != id) continue;
      owned.push_back(ReportOf(sale));
      if (!sale.Finished) paid(ReportOf(sale));
    }
  co_return owned;
}
