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

// The amount that counters show has changed. CurrencyModel raises this when a balance changes, and `Underway` when it
// releases an amount that it held back.
struct ResChangeEvent : GameEvent<"CURRENCY_CHANGED"> {
  ResourceId CurrencyId = ResourceId::None;
};

struct CurrencyFlyAniEnd : GameEvent<"CurrencyFlyAniEnd"> {
  ItemType itemType = ItemType::None;  // of the icon that has landed
};

struct EnergyChangedEvent : GameEvent<"ENERGY_CHANGED"> {
  bool IsEnergyUnlimited = false;
  int32_t CurrentNumber = 0;
  int32_t ChangedNumber = 0;
};

struct GameItemUseEvent : GameEvent<"GAME_ITEM_USE"> {
  int32_t itemId = 0;
};

enum class SaleRoad : uint8_t { Live, Late, Web, Video };  // Video: the shop's free item for watching an ad

// What the player received for a purchase. A listener that grants more than the shop's row and `goods` must add it
// here.
struct SaleGains {
  std::vector<ItemData> came;  // the items that were received, for the windows that show them
  bool unlocked = false;       // something that isn't an item was unlocked, such as a pass
};

// Raised when the player has bought a row of the shop. Delivered immediately, in the same step that books the purchase,
// so that the changes of its listeners are saved together with it or not at all. If the player would receive nothing,
// they get coins of the same value instead.
struct IAPSuccessEvent : GameEvent<"IAPSuccess"> {
  const Shop* shop = nullptr;
  engine::Ref<UIView> asker;    // the screen that shows the result; null if it is gone
  std::vector<ItemData> goods;  // promised in addition to the row, and granted with it
  std::string run;              // id of the live event's run that sold it; empty: no event, or unknown by now
  SaleRoad road = SaleRoad::Live;
  std::shared_ptr<SaleGains> gains = std::make_shared<SaleGains>();
};

namespace EventName {
inline constexpr char AdResetState[] = "AdResetState";
inline constexpr char BuyEnergyInOutLives[] = "BuyEnergyInOutLives";
inline constexpr char REFRESH_BUY_PROP_ADS[] = "REFRESH_BUY_PROP_ADS";
inline constexpr char RestorePurchasesSuccess[] = "RestorePurchasesSuccess";
}  // namespace EventName
