#include "core/debug_values.h"
#include "storage/event_offers.h"

[[maybe_unused]] static const bool teamLives = AddDebugOptions(
    "[活动]公会礼包", {Press("ActivityGuildLifeReset", "重置存档", 1, [] { GuildLifeGiftPackRecords().Clear(); })});
