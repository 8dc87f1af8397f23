#include "liveops/framework/debug_record.h"
#include "liveops/offers/selectable/selectable.h"

[[maybe_unused]] static const bool selectable = AddDebugOptions(
    "[活动]自选礼包", {Press("SelectablePackReset", "重置存档", 1,
                             [] { Clear(DebugRecord<SelectablePackController>(SelectablePackRecords())); })});
