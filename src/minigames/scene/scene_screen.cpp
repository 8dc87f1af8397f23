#include "minigames/scene/scene_screen.h"

#include "engine/object/loop.h"
#include "ui/audio/audio_sys_manager.h"

using namespace engine;

Task<bool> SceneScreen::PlayScene(Ref<Node> root, SceneScript script) {
  if (!root) co_return false;
  root_ = root;
  done_ = false;
  scene_ = New<ScriptedScene>(root, *area_, std::move(script), *this);
  co_await scene_->Play();
  ShowFireworks(true);
  co_await Seconds(1.4f);
  ShowFireworks(false);
  co_return true;
}
void SceneScreen::LeaveScene() {
  if (auto scene = std::exchange(scene_, nullptr)) Destroy(root_);
  NoHand();
  Quiet();
  ShowFireworks(false);
  bar_->node()->SetActive(false);
}

void SceneScreen::Progress(float part) {
  bar_->node()->SetActive(true);
  bar_->SetValue(part);
  if (part >= 1 && !std::exchange(done_, true)) OnSceneDone();
}
void SceneScreen::Sound(const std::string& name, bool loop) {
  const int32_t id = AudioSysManager::Instance()->PlaySound(name, loop);
  if (loop) sounds_.push_back(id);
}
void SceneScreen::Quiet() {
  for (int32_t id : std::exchange(sounds_, {})) AudioSysManager::Instance()->StopSoundById(id);
}
