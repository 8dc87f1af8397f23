#pragma once
#include "core/events.h"
#include "core/item_types.h"

// The amount of a currency or resource changed.
struct ResChangeEvent : NamedEvent<ResChangeEvent> {
  static constexpr const char* kName = "CURRENCY_CHANGED";
  ResourceId CurrencyId = ResourceId::None;
  int32_t IgnoreNumber = 0;  // of the new amount, not to be shown yet
  bool AnimateChange = true;
};

// The amount of an item changed.
struct GameItemChangeEvent : NamedEvent<GameItemChangeEvent> {
  static constexpr const char* kName = "GAME_ITEM_CHANGE";
  int32_t itemId = 0;
};

// An icon of this kind has landed at its counter.
struct CurrencyFlyAniEnd : NamedEvent<CurrencyFlyAniEnd> {
  static constexpr const char* kName = "CurrencyFlyAniEnd";
  ItemType itemType = ItemType::None;
};
