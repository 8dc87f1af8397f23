#include "assets/application_events.h"

#include "assets/resources_manager.h"
#include "core/device/native_bridge.h"
#include "core/services/notification_service.h"
#include "engine/data/preferences.h"
#include "engine/platform/platform.h"
#include "ui/audio/audio_sys_manager.h"

using namespace engine;

GAME_COMPONENT(ApplicationEventHandler);

void ApplicationEventHandler::OnCreated() {
  Platform::Get().MemoryLow.Add({this, &ApplicationEventHandler::OnLowMemory});
  Platform::Get().Quitting.Add({this, &ApplicationEventHandler::OnQuit});
}
void ApplicationEventHandler::OnPause(bool paused) {
  if (paused) {
    Notifications::Get().RegistLocalNotifications();
    Preferences::Get().Flush();
    return TavikNativeBridge::PauseAllSound();
  }
  if (auto audio = AudioSysManager::Instance()) audio->ResumeAllMusic();
  TavikNativeBridge::ResumeAllSound();
  Notifications::Get().ClearNotifications();
}
void ApplicationEventHandler::OnFocus(bool focused) {
  if (focused) Notifications::Get().ClearNotifications();
}
void ApplicationEventHandler::OnQuit() {
  TavikNativeBridge::ResumeAllSound();
  Notifications::Get().RegistLocalNotifications();
}
void ApplicationEventHandler::OnLowMemory() { ResourcesManager::Instance().UnLoadAllCache(); }
