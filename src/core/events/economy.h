#pragma once
#include <memory>
#include <string>
#include <vector>
#include "core/events.h"
#include "core/item_data.h"
#include "core/item_types.h"
#include "engine/object/object.h"

struct Shop;
class UIView;

// What the player owns, buys and spends.

// Counters show another number now. The purse tells it by itself, and so does what was `Underway`.
struct ResChangeEvent : GameEvent<"CURRENCY_CHANGED"> {
  ResourceId CurrencyId = ResourceId::None;
};

struct CurrencyFlyAniEnd : GameEvent<"CurrencyFlyAniEnd"> {
  ItemType itemType = ItemType::None;  // of the icon that landed
};

struct EnergyChangedEvent : GameEvent<"ENERGY_CHANGED"> {
  bool IsEnergyUnlimited = false;
  int32_t CurrentNumber = 0;
  int32_t ChangedNumber = 0;
};

struct GameItemUseEvent : GameEvent<"GAME_ITEM_USE"> {
  int32_t itemId = 0;
};

enum class SaleRoad : uint8_t { Live, Late, Web, Video };  // Video: the shop's free item, no purchase

// What the player gets for his money. Whoever books more of a sale than its row and its goods writes that down here.
struct SaleGains {
  std::vector<ItemData> came;  // windows show that
  bool unlocked = false;       // also what is no item, such as a pass
};

// A row of the shop is the player's. Delivered at once, inside the step that books it: what its listeners change is
// saved with it, or not at all. When it brings nothing in the end, coins of the same worth come in its place.
struct IAPSuccessEvent : GameEvent<"IAPSuccess"> {
  const Shop* shop = nullptr;
  engine::Ref<UIView> asker;    // the screen that shows it, while there is one
  std::vector<ItemData> goods;  // promised beyond the row, and granted with it
  std::string run;              // of the event that sold it; empty: none, or nobody knows any more
  SaleRoad road = SaleRoad::Live;
  std::shared_ptr<SaleGains> gains = std::make_shared<SaleGains>();
};

namespace EventName {
inline constexpr char AdResetState[] = "AdResetState";
inline constexpr char BuyEnergyInOutLives[] = "BuyEnergyInOutLives";
inline constexpr char REFRESH_BUY_PROP_ADS[] = "REFRESH_BUY_PROP_ADS";
inline constexpr char RestorePurchasesSuccess[] = "RestorePurchasesSuccess";
}  // namespace EventName
