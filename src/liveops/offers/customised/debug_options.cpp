#include "core/debug_values.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

[[maybe_unused]] static const bool customised = AddDebugOptions(
    "[活动]定制推送礼包",
    {Press("CustomizedGiftPackReset", "重置存档", 1, [] { GetStorage<StorageGlobal>().customizedGiftPack.Clear(); })});
