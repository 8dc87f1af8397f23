#include "core/game.h"

#include "engine/object/log.h"
#include "engine/object/loop.h"

using engine::Guarded;

namespace Framework {

void Game::Init() {
  fsm_ = engine::New<Framework::Fsm>();
  subSystemManager_.Init();
  OnInit();
}
void Game::Update(float deltaTime) {
  subSystemManager_.Update(deltaTime);
  Guarded("the current state", [&] { fsm_->Update(deltaTime); });
  Guarded("the game", [&] { OnUpdate(deltaTime); });
}
void Game::LateUpdate(float deltaTime) {
  subSystemManager_.LateUpdate(deltaTime);
  Guarded("the current state", [&] { fsm_->LateUpdate(deltaTime); });
  Guarded("the game", [&] { OnLateUpdate(deltaTime); });
}
void Game::FixedUpdate(float deltaTime) {
  subSystemManager_.FixedUpdate(deltaTime);
  Guarded("the game", [&] { OnFixedUpdate(deltaTime); });
}

}  // namespace Framework

void Main::OnCreated() {
  game_ = createGame();
  if (!game_) return engine::Log("Framework.Main: no game instance created");
  node()->SetSurvivesScenes(true);
  // The root object goes before all other components in its parts of the frame.
  using engine::Stage;
  static const bool hooked = [] {
    engine::AtStage(Stage::Physics, "the game's physics pass", [] {
      if (game_) game_->FixedUpdate(engine::Time().fixedDelta);
    });
    engine::AtStage(Stage::Root, "the game's frame pass", [] {
      if (game_) game_->Update(engine::Time().delta);
    });
    engine::AtStage(Stage::AfterFrame, "the game's after-frame pass", [] {
      if (game_) game_->LateUpdate(engine::Time().delta);
    });
    return true;
  }();
  (void)hooked;
  game_->Init();
}
void Main::OnStarted() {
  if (game_) game_->Start();
}
void Main::OnPause(bool paused) {
  if (game_) game_->OnApplicationPause(paused);
}
void Main::OnDestroyed() {
  if (game_) game_->Release();
  game_ = nullptr;
}
