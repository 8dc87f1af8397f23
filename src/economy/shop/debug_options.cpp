#include "core/debug_options.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "core/services/server_time_service.h"
#include "core/text/enum_name.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/text.h"
#include "sdk/sdk.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/developer/overlays.h"
#include "ui/notices/notice.h"

using namespace engine;

namespace {

StorageShop& Record() { return GetStorage<StorageGlobal>().shop; }
void ClearPopup() {
  Record().partNotBuyTimes = 0;
  Record().stopRecordPartNotBuyTimes = false;
}
// Simulates a payment that the store reports unasked. If `good` is false, nothing was paid.
void ReportPayment(bool good) {
  if (CloseDebugMenu) CloseDebugMenu();
  auto shop = IAPController::Instance();
  auto& store = SDK::GetInstance().store;
  if (!store || !shop->manager->IsInitialized()) return OpenNotice({.text = "&key.UI_cannot_connect_to_google_play"});
  if (good)
    store->paid({GameConfigManager::Instance()->GetShopCfgById(1)->Product_id_google2,
                 Format("debug-{0}", ServerTime::Get().NowMs()), "receipt"});
  shop->DeliverLate();
}

std::string OwnedProducts() {
  std::string lines;
  if (auto shop = IAPController::Instance())
    for (auto& product : shop->manager->GetAllProductInfo()) {
      if (!product.owned) continue;
      const auto& rows = GameConfigManager::Instance()->ShopList();
      const auto row = std::ranges::find(rows, product.id, &Shop::Product_id_google2);
      const auto kind = row == rows.end() ? StoreProductKind::Consumable : StoreProductKind(row->PurchaseType);
      lines += Format("{0} : {1}\n", product.id, EnumName(kind));
    }
  return lines;
}
[[maybe_unused]] const bool told = (ShowNetwork::OwnedProducts = &OwnedProducts, true);

[[maybe_unused]] const bool shop = AddDebugOptions(
    "[常用]内购", {{.member = "ClearIAPStorage", .label = "清除内购存档", .press = [] { Clear(Record()); }},
                   {.member = "TestUnfulfilledPaymentPendingSuccess",
                    .label = "模拟补单给奖励-成功",
                    .press = [] { ReportPayment(true); }},
                   {.member = "TestUnfulfilledPaymentPendingFail",
                    .label = "模拟补单给奖励-失败",
                    .press = [] { ReportPayment(false); }},
                   {.member = "ClearShopPartNotBuyStorage", .label = "清除小弹窗未购买次数记录", .press = &ClearPopup},
                   {.member = "ShopPartNotBuyTimes",
                    .label = "小弹窗未购买次数",
                    .show = [] { return std::to_string(Record().partNotBuyTimes); },
                    .set =
                        [](std::string_view text) {
                          int32_t times;
                          if (ParseNumber(text, times)) Record().partNotBuyTimes = times;
                        }},
                   {.member = "ClearShopPopRecord", .label = "清空商城弹窗购买记录", .press = [] {
                      GetStorage<StorageGlobal>().shopIapRecord.Clear();
                    }}});

}  // namespace
