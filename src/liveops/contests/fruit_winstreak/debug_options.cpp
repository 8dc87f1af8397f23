#include "liveops/contests/fruit_winstreak/fruit_winstreak.h"
#include "liveops/framework/debug_record.h"

namespace {

[[maybe_unused]] const bool fruits = AddDebugOptions(
    "[活动]连赢水果机", {Press("FruitWinstreakReset", "清空存档", 0, [] { FruitWinstreakRecords().Clear(); }),
                         Live("FruitWinstreakCnt", "设置连赢数", 0, []() -> auto& {
                           return DebugRecord<FruitWinstreakController>(FruitWinstreakRecords()).winstreakCnt;
                         })});

}  // namespace
