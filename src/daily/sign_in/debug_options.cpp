#include "core/debug_values.h"
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "daily/sign_in/sign_in.h"
#include "daily/sign_in/sign_in_wheel.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

namespace {

auto& Days() { return GetStorage<StorageGlobal>().signIn; }
auto& Wheel() { return GetStorage<StorageGlobal>().signInWheel; }

[[maybe_unused]] const bool signing =
    AddDebugOptions(
        "[其它]签到",
        {Press("SetSignInTimeToYesterday", "设置可以签到", 0,
               [] { Days().lastSignTime = int64_t(ServerTime::Get().NowMs()) - kDayMs; }),
         Live("SetSignInContinueDays", "设置当前连续签到天数", 0, []() -> auto& { return Days().continueDays; }),
         Press("ResetSignInPopupTime", "清空主动弹窗时间", 0, [] { Days().lastAutoPopTime = 0; })}) &&
    AddDebugOptions(
        "[其它]签到转盘",
        {Press("OpenSignInWheel", "打开转盘窗口", 0, [] { UIViewSystem::Instance()->Open("SignInWheelPopup"); }),
         Live("ShowSignInWheelButton", "大厅显示转盘按钮", 0,
              []() -> auto& { return SignInWheelController::hasButton; }),
         Press("ResetSignInWheel", "清空存档", 0, [] { Clear(Wheel()); }),
         Press("ResetSignInWheelFreeTime", "设置可以免费签到", 0, [] { Wheel().freeSignTime = 0; }),
         Press("ResetSignInWheelPayTime", "付费签到时间置0", 0, [] { Wheel().paySignTime = 0; }),
         Live("SignInWheelFreeDays", "FreeDays", 0, []() -> auto& { return Wheel().freeDays; }),
         Live("SignInWheelFreeBonusScore", "FreeBonusScore", 0, []() -> auto& { return Wheel().freeBonusScore; }),
         Live("SignInWheelFreeBonusCnt", "FreeBonusCnt", 0, []() -> auto& { return Wheel().freeBonusCnt; }),
         Live("SignInWheelPayDays", "PayDays", 0, []() -> auto& { return Wheel().payDays; }),
         Live("SignInWheelPayBonusScore", "PayBonusScore", 0, []() -> auto& { return Wheel().payBonusScore; }),
         Live("SignInWheelPayBonusCnt", "PayBonusCnt", 0, []() -> auto& { return Wheel().payBonusCnt; })}) &&
    AddDebugOptions(
        "[其它]付费签到",
        {Live("SellSignInPacks", "显示付费签到首次购买", 0, []() -> auto& { return SignInModel::sellsPacks; }),
         Press("ResetPaySignStorage", "清除存档(包括普通签到)", 0, [] { Clear(Days()); })});

}  // namespace
