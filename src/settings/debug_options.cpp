#include "core/debug_values.h"
#include "settings/social/announcements.h"
#include "settings/social/fb_model.h"
#include "settings/support/rate_us.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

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
