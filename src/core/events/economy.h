#pragma once
#include "core/events.h"
#include "core/item_types.h"

struct Shop;

// What the player owns, buys and spends.

struct ResChangeEvent : GameEvent<"CURRENCY_CHANGED"> {
  ResourceId CurrencyId = ResourceId::None;
  int32_t IgnoreNumber = 0;   // of the new amount, still on its way to the counter
  bool AnimateChange = true;  // false: shown at once
};

struct CurrencyFlyAniEnd : GameEvent<"CurrencyFlyAniEnd"> {
  ItemType itemType = ItemType::None;  // of the icon that landed
};

struct EnergyChangedEvent : GameEvent<"ENERGY_CHANGED"> {
  bool IsEnergyUnlimited = false;
  int32_t CurrentNumber = 0;
  int32_t ChangedNumber = 0;
};

struct GameItemChangeEvent : GameEvent<"GAME_ITEM_CHANGE"> {
  int32_t itemId = 0;
};

struct GameItemUseEvent : GameEvent<"GAME_ITEM_USE"> {
  int32_t itemId = 0;
};

struct IAPSuccessEvent : GameEvent<"IAPSuccess"> {
  const Shop* shop = nullptr;
  std::any userData;  // what the buyer passed along
};

namespace EventName {
inline constexpr char AdResetState[] = "AdResetState";
inline constexpr char BuyEnergyInOutLives[] = "BuyEnergyInOutLives";
inline constexpr char REFRESH_BUY_PROP_ADS[] = "REFRESH_BUY_PROP_ADS";
inline constexpr char RestorePurchasesSuccess[] = "RestorePurchasesSuccess";
}  // namespace EventName
