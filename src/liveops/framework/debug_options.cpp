#include "core/debug_options.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

namespace {
[[maybe_unused]] const bool exclusive = AddDebugOptions(
    "[活动]互斥活动", {{.member = "ActivityMutuallyExclusiveReset", .label = "重置存档", .sort = 1, .press = [] {
                          GetStorage<StorageGlobal>().activityMutuallyExclusive.Clear();
                        }}});
}  // namespace
