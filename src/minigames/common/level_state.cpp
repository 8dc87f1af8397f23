#include "minigames/common/level_state.h"

#include "engine/ui/touch.h"
#include "minigames/hub/little_game_manager.h"
#include "progress/home_param.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/view_system.h"

using namespace engine;

// Succeeds even if there is no level or it can't be built: EnterFinish then leads home.
Task<bool> LevelStateBase::PreEnterAsync(std::shared_ptr<FsmParam> param) {
  auto wish = std::dynamic_pointer_cast<MiniGameParam>(param);
  auto* level = wish ? ModelOf(game_).Find(wish->level) : nullptr;
  finger_.emplace();
  AudioSysManager::Instance()->StopAllMusic();
  open_ = false;
  if (!level) co_return true;
  auto& views = *UIViewSystem::Instance();
  auto opened = views.Open(screen_, std::make_shared<LevelScreenParam>(game_, *level));
  auto* screen = dynamic_cast<LevelScreen*>(opened.get());
  open_ = screen && screen->Begun();
  if (!open_) views.Close(opened);
  co_return true;
}
void LevelStateBase::EnterFinish() {
  if (open_) return;
  auto home = LittleGameManager::Instance()->WayHome(game_);
  home->brief = true;  // so that the lobby neither advertises nor offers anything
  GoHome(home);
}
void LevelStateBase::Exit(FsmStateType next) {
  // Home appears at once, and an impatient player's further taps on the cross aren't meant for the button behind it.
  if (next == FsmStateType::Decoration) Touches::IgnoreRepeats(0.8);
  finger_.reset();
  AudioSysManager::Instance()->ResumeAllMusic();
  // Hide the level at once, because the next one opens in this same frame.
  if (auto screen = UIViewSystem::Instance()->Get(screen_)) screen->SceneObject()->SetActive(false);
  UIViewSystem::Instance()->CloseAll(
      {UIViewLayer::Lobby, UIViewLayer::Notice, UIViewLayer::Loading, UIViewLayer::TopNotice});
}
