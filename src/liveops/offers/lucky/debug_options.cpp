#include "core/debug_values.h"
#include "storage/event_offers.h"

[[maybe_unused]] static const bool lucky =
    AddDebugOptions("[活动]翻牌礼包", {Press("LuckyPackReset", "清空存档", 0, [] { LuckyPackRecords().Clear(); })});
