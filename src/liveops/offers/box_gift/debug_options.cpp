#include "core/debug_values.h"
#include "storage/event_offers.h"

[[maybe_unused]] static const bool boxGift = AddDebugOptions(
    "[活动]疯狂扭蛋机礼包", {Press("ActivityCrazyBoxGiftReset", "重置存档", 1, [] { CrazyBoxGiftRecords().Clear(); })});
