#include "settings/look/look_cell.h"

#include "config/filled_text.h"
#include "config/localization_manager.h"
#include "lobby/guide/guide_sub_system.h"
#include "ui/widgets/head.h"

using namespace engine;

void LookCell::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(param);
  param_ = std::static_pointer_cast<LookCellParam>(param);
  CommonUtils::UpdateAvatarShow(picture_, Id(), Id(), Id());  // each template only has a place for its own kind
  auto& guides = *GuideSubSystem::Instance();
  if (param_->kind == AvatarModel::Kind::Badge && AvatarModel::Instance()->HaveRedPoint(param_->kind, Id()) &&
      !guides.IsFinished("GUIDE_2303"))
    guides.RegisterTarget(GuideTargetType::SeasonBadgeSelect, picture_);
}
void LookCell::Refresh(int32_t selectedId) {
  auto& looks = *AvatarModel::Instance();
  const bool open = looks.IsUnlocked(Id());
  redPoint_->SetActive(looks.HaveRedPoint(param_->kind, Id()));
  lock_->SetActive(!open);
  choose_->SetActive(open && selectedId == Id());
  tick_->SetActive(open && selectedId == Id());
}
std::string LookCell::LockText() const {
  auto& row = param_->row;
  auto& texts = LocalizationManager::Instance();
  return AvatarModel::UnLockType(row.Unlock_type) == AvatarModel::UnLockType::Level
             ? FilledText(row.Lock_desc, row.Unlock_param)
             : texts.GetLocalizedString(row.Lock_desc);
}
void LookCell::OnClick() {
  AvatarModel::Instance()->CloseRedPoint(param_->kind, Id());
  param_->onClick(Id());
  if (param_->kind == AvatarModel::Kind::Badge)
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::SeasonBadgeSelect);
}
