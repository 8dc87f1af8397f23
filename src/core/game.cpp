/*
 * Connects the game to the engine. Main creates the game and passes on start, pause and
 * destruction, while three stage hooks drive the updates and do nothing as long as there is no
 * game. In each pass the subsystems run first; the state and the game's own hook are guarded
 * separately, so that an exception in one doesn't skip the other.
 */
#include "core/game.h"

#include "engine/object/log.h"
#include "engine/object/loop.h"

using engine::AtStage, engine::Guarded, engine::Stage, engine::Time;

namespace Framework {

void Game::Init() {
  // Created first, so that the subsystems and OnInit can already use the state machine.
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

// These are registered before any component exists, so that the game comes first in each stage of the frame.
[[maybe_unused]] static const bool hooked = [] {
  AtStage(Stage::Physics, "the game's physics pass", [] {
    if (auto game = Main::Game()) game->FixedUpdate(Time().fixedDelta);
  });
  AtStage(Stage::Root, "the game's frame pass", [] {
    if (auto game = Main::Game()) game->Update(Time().delta);
  });
  AtStage(Stage::AfterFrame, "the game's after-frame pass", [] {
    if (auto game = Main::Game()) game->LateUpdate(Time().delta);
  });
  return true;
}();

void Main::OnCreated() {
  game_ = createGame();
  if (!game_) return engine::Log("Framework.Main: no game instance created");
  node()->SetSurvivesScenes(true);
  // game_ is already set, so code that runs in Init can use Main::Game().
  game_->Init();
}
void Main::OnStarted() {
  if (game_) game_->Start();
}
void Main::OnPause(bool paused) {
  if (game_) game_->OnApplicationPause(paused);
}
void Main::OnDestroyed() {
  // Release comes before the reset, so Main::Game() still works while the subsystems shut down.
  if (game_) game_->Release();
  game_ = nullptr;
}
