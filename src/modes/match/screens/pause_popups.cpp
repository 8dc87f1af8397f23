#include "assets/version_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "engine/platform/platform.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "modes/match/screens/difficulty_look.h"
#include "modes/match/screens/level_popups.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/shake_manager.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(UITMatchLevelPauseController);
GAME_VIEW(UITMatchLevelInterruptController);

// --- a pause

void UITMatchLevelPauseController::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  DressForNextLevel(SceneObject());
  versionText_->SetText(VersionManager::Instance().GetResDesplayVersion());
  Platform::Get().Paused.Add({this, [this](bool) { Refresh(); }});  // the notification settings may have changed
  // In the screw puzzle, the settings can be opened from here. They have the same switches, and can change the
  // language.
  EventDispatcher::Instance().AddEventListener(EventName::POPUP_CLOSE, this, &UITMatchLevelPauseController::Refresh);
  Refresh();
}
void UITMatchLevelPauseController::Refresh() {
  userText_->SetText(CommonUtils::UserIdText());
  auto audio = AudioSysManager::Instance();
  musicOff_->SetActive(audio->MusicClose());
  soundOff_->SetActive(audio->SoundClose());
  shockOff_->SetActive(ShakeManager::Instance().ShakeClose());
  noticeOff_->SetActive(!Platform::Get().noticesAllowed);
}
void UITMatchLevelPauseController::OnMusic() {
  const bool close = !AudioSysManager::Instance()->MusicClose();
  GetStorage<StorageGlobal>().musicClose = close;
  AudioSysManager::Instance()->SetMusicClose(close);
  Refresh();
}
void UITMatchLevelPauseController::OnSound() {
  const bool close = !AudioSysManager::Instance()->SoundClose();
  GetStorage<StorageGlobal>().soundEffectClose = close;
  AudioSysManager::Instance()->SetSoundClose(close);
  Refresh();
}
void UITMatchLevelPauseController::OnShock() {
  GetStorage<StorageGlobal>().shakeClose = !ShakeManager::Instance().ShakeClose();
  Refresh();
}
void UITMatchLevelPauseController::OnNotice() { Platform::Get().OpenNoticeSettings(); }
void UITMatchLevelPauseController::OnQuit() {
  DoViewClose();
  UIViewSystem::Instance()->Open<UITMatchLevelInterruptController>();
}

// --- leaving a level

void UITMatchLevelInterruptController::OnViewOpen(ViewParam param) {
  LosingPopup::OnViewOpen(param);
  ShowLosses();
}
void UITMatchLevelInterruptController::OnQuit() {
  if (ShowNextStake()) return;
  DoViewClose();
  if (match_) match_->Lose(Reason());
}
