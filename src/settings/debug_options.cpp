#include "core/debug_values.h"
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "engine/platform/platform.h"
#include "launch/account/account_manager.h"
#include "settings/social/announcements.h"
#include "settings/social/fb_model.h"
#include "settings/support/rate_us.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

namespace {

// Pretends that the player has been away for this long.
template <int64_t days>
void ComeBackAfter() {
  constexpr uint64_t kAway = days * kDayMs;
  auto& save = GetStorage<StorageGlobal>();
  save.lastLoginServerTime = ServerTime::Get().NowMs() - kAway;
  save.lastLoginLocalTime = ServerTime::Get().NowMs() - kAway;
  save.lastLoginTime = uint64_t(engine::Platform::Get().NowMs()) - kAway;
}
void ForgetMail() { Clear(GetStorage<StorageGlobal>().mailBack); }

[[maybe_unused]] const bool mail =
    AddDebugOptions("[常驻活动]邮件召回", {Press("ClearMailBackStorage", "清除存档", 0, &ForgetMail),
                                           Press("SetLastLoginTime7Day", "上次登录时间7天前", 0, &ComeBackAfter<7>),
                                           Press("SetLastLoginTime15Day", "上次登录时间15天前", 0, &ComeBackAfter<15>),
                                           Press("SetLastLoginTime30Day", "上次登录时间30天前", 0, &ComeBackAfter<30>),
                                           Press("LogoutMail", "解绑邮箱", 0, [] {
                                             AccountManager::Instance().Unbind(Provider::Email).Detach();
                                             ForgetMail();
                                           })});

}  // namespace

[[maybe_unused]] static const bool prompts = AddDebugOptions(
    "[常用]Common",
    {Press("ShowRateUs", "弹出RateUs", 0, [] { RateUsModel::Instance().PopUpRateUs(); }),
     Press("ClearRateUs", "清空RateUs存档", 0,
           [] {
             GetStorage<StorageGlobal>().rateUs.finished = false;
             GetStorage<StorageGlobal>().rateUs.lastPopUpTime = 0;
           }),
     Press("ShowLikeUsPopup", "弹出LikeUs弹窗", 0, [] { UIViewSystem::Instance()->Open("FBLikeUsController"); }),
     Press("ResetFBLikeState", "清空FBLike存档", 0, [] { FBModel::Instance().Reset(); }),
     Press("FacebookLike", "FacebookLike", 0, [] { FBModel::Instance().LikeUs(); }),
     Press("OpenNewEvent", "打开公告弹窗", 0, [] { NewEventModel::Instance().Debug_Show(); })});
