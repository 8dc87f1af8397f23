#pragma once
#include <cstdint>

// The enums of net/protocol/bi.proto and brimwell_bi.proto. The build copies them, because the headers of the messages
// would cost each file a second of compile time. GAME_EVENT_LOADING_START is BiUtil::GameEventLoadingStart here,
// ITEM_COIN is BiUtil::Item::Coin.
namespace BiUtil {
#include "core/enums/bi_generated.h"
using enum GameEventType;  // allows BiUtil::GameEventLoadingStart
}  // namespace BiUtil
