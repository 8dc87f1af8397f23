#include "core/debug_values.h"
#include "items/avatar_model.h"
#include "social/ranks/badge_views.h"
#include "ui/view_system.h"

[[maybe_unused]] static const bool badge =
    AddDebugOptions("[常用]徽章", {Press("ShowGetSeasonBadge", "弹出获取徽章界面", 0, [] {
                      auto param = std::make_shared<BadgeRewardParam>();
                      param->badge = 1208;  // of a season's winner
                      param->rank = 1;
                      AvatarModel::Instance()->UnLock(param->badge);
                      UIViewSystem::Instance()->Open("LeaderBoardBageRewardView", param);
                    })});
