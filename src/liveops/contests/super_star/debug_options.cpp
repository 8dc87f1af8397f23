#include "liveops/contests/super_star/super_star.h"
#include "liveops/framework/debug_record.h"

namespace {

StorageActivitySuperStar& Record() { return DebugRecord<SuperStarController>(SuperStarRecords()); }

[[maybe_unused]] const bool cups =
    AddDebugOptions("[活动]超级明星", {Press("SuperStarReset", "重置存档", 1, [] { Clear(Record()); }),
                                       Value(
                                           "SetSuperStarScore", "设置当前的自己分数", 2, [] { return *Record().score; },
                                           [](int32_t score) {
                                             Record().score = score;
                                             SuperStarController::Instance()->ranks.Upload();
                                           })});

}  // namespace
