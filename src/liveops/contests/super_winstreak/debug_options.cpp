#include "core/debug_values.h"
#include "liveops/contests/super_winstreak/super_winstreak.h"

namespace {

[[maybe_unused]] const bool trail = AddDebugOptions(
    "[活动]超级连赢",
    {Press("SuperWinstreakReset", "重置存档", 1, [] { SuperWinstreakRecords().Clear(); }),
     Value(
         "SuperWinstreakCnt", "设置连赢次数", 2, [] { return SuperWinstreakController::Instance()->Wins(); },
         [](int32_t wins) { SuperWinstreakController::Instance()->SetWins(wins); })});

}  // namespace
