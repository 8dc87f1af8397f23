#include "lobby/frames/top_bar.h"

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "items/avatar_model.h"
#include "lobby/guide/guide_sub_system.h"
#include "progress/clock.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/view_system.h"
#include "ui/widgets/head.h"

using namespace engine;

namespace {

// The latest portrait on the screen. New avatars, frames and badges fly there.
Ref<UILobbyPortrait> portrait;
Ref<Node> Head() { return portrait ? portrait->GetTopView() : nullptr; }
const bool targets = RegisterFlyTarget({&Head, ItemType::Avatar}) &&
                     RegisterFlyTarget({&Head, ItemType::AvatarFrame}) && RegisterFlyTarget({&Head, ItemType::Badge});

}  // namespace

void UILobbyTopView::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(std::move(param));
  AddChildView<UILobbyPortrait>(portrait_);
}
void UILobbyTopView::OnSettings() { UIViewSystem::Instance()->Open("UISettingPopup"); }

void UILobbyPortrait::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(std::move(param));
  portrait = this;
  auto& guides = *GuideSubSystem::Instance();
  guides.RegisterTarget(GuideTargetType::AvatarView, SceneObject(), "1");
  guides.RegisterTarget(GuideTargetType::SeasonBadgeHead, SceneObject());
  EventDispatcher::Instance().AddEventListener(EventName::PortraitChange, this, &UILobbyPortrait::Refresh);
  Refresh();
  TimeTickModel::Instance()->Register({this, [] { AvatarModel::Instance()->CheckAllLimit(); }});
}
void UILobbyPortrait::Refresh() {
  auto& looks = *AvatarModel::Instance();
  auto avatar = looks.UsingAvatar();
  auto frame = looks.UsingFrame();
  CommonUtils::UpdateAvatarShow(head_, avatar ? avatar->Item_id : 0, frame ? frame->Item_id : 0,
                                looks.UsingBadgeItemId());
  mark_->SetActive(looks.ShouldShowRedPoint());
}
void UILobbyPortrait::OnTap() {
  if (!AvatarModel::Instance()->IsActivity())
    return FlySystem::Instance().ShowTip(
        FilledText("&key.UI_common_function_locked_tip", GameConfigManager::Instance()->GlobalConfig().AvatarUnlock));
  UIViewSystem::Instance()->Open("UIPortraitSetView");
  GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::AvatarView);
  GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::SeasonBadgeHead);
}
