#include "ui/leave_game.h"

#include "core/game.h"
#include "engine/platform/platform.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/notices/notice.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

void CookingDataUtils::BackToLogin() {
  auto game = Main::Game();
  if (game && game->IsIn(FsmStateType::Login)) return;  // its screen would close, and nothing would open it again
  if (auto views = UIViewSystem::Instance())
    views->CloseAll({UIViewLayer::Notice, UIViewLayer::Loading, UIViewLayer::TopNotice});
  if (StopVideo) StopVideo();
  if (game) game->Fsm().ChangeState(FsmStateType::Login);
}
void CookingDataUtils::OpenQuitGame(Callback<void()> cancelAction) {
  // Reminders need not be scheduled here, because that happens whenever the game quits.
  Confirm({.text = "&key.UI_quit_game_tips_text",
           .ok = "&key.UI_button_yes",
           .onOk = {this, [] { Platform::Get().Quit(); }},
           .onNo = std::move(cancelAction)});
}

void CookingDataUtils::SetStorageExtensionData(const std::string& k, std::string v) {
  GetStorage<StorageGlobal>().extension.Set(k, std::move(v));
}
std::string CookingDataUtils::GetStorageExtensionData(const std::string& k) const {
  return GetStorage<StorageGlobal>().extension.Get(k);
}
void CookingDataUtils::TransformDelayWork(Ref<Node> transform, float delayTime, Callback<void()> action) {
  CommonUtils::TransformDelayWork(transform, delayTime, std::move(action));
}
