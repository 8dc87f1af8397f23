#include "config/localization_manager.h"
#include "engine/platform/platform.h"
#include "modes/screw/windows/windows.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(ScrewFront);
GAME_VIEW(ScrewEndPopup);

void ScrewFront::OnViewOpen(ViewParam) {
  auto level = ScrewLevel::Current();
  const int32_t index = level ? level->Played().index : 1;
  level_->SetText(LocalizationManager::Instance().GetLocalizedStringWithFormat("UI_return_reward_help_target",
                                                                               std::to_string(index)));
}
void ScrewFront::Pause() {
  auto level = ScrewLevel::Current();
  if (level && level->Rules().State() == ScrewGameState::InProgress) OpenScrewEnd(ScrewEnd::Leaving);
}

namespace {
struct EndLook {
  const char *title, *icon, *text, *button;
};
constexpr EndLook kLooks[] = {
    {"&key.UI_screw_won", "UIIconAllAtlas/toolbox", "&key.UI_screw_won_text", "&key.UI_common_ok"},
    {"&key.UI_screw_lost", "UIIconAllAtlas/screw", "&key.UI_screw_lost_text", "&key.UI_tm_retry"},
    {"&key.UI_tm_quit_title", "UIIconAllAtlas/heart", "&key.UI_screw_leave_text", "&key.UI_tm_leave"},
};
struct EndParam : UIViewParam {
  explicit EndParam(ScrewEnd end) : end(end) {}
  ScrewEnd end;
};
}  // namespace

void OpenScrewEnd(ScrewEnd end) { UIViewSystem::Instance()->Open<ScrewEndPopup>(std::make_shared<EndParam>(end)); }

ViewParam ScrewEndPopup::Sample() { return std::make_shared<EndParam>(ScrewEnd::Lost); }
void ScrewEndPopup::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  if (auto told = std::dynamic_pointer_cast<EndParam>(param)) end_ = told->end;
  auto& look = kLooks[size_t(end_)];
  title_->SetKey(look.title);
  icon_->SetSprite(LoadShownSprite(look.icon));
  text_->SetKey(look.text);
  button_text_->SetKey(look.button);
}
// Who closes the window of a level that is over goes home.
void ScrewEndPopup::OnClose() {
  DoViewClose();
  if (auto level = ScrewLevel::Current(); level && end_ != ScrewEnd::Leaving) level->Leave();
}
void ScrewEndPopup::OnButton() {
  DoViewClose();
  auto level = ScrewLevel::Current();
  if (!level) return;
  if (end_ == ScrewEnd::Lost)
    level->TryAgain();
  else
    level->Leave();
}
