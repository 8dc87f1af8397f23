#pragma once
#include "core/game.h"
#include "launch/player_session.h"

// The game that players get: all its subsystems and modes, beginning with the launch.
class MyGame : public Framework::Game {
 protected:
  void OnInit() override;

 private:
  PlayerSession session_;
};

// Its root object, which also carries what listens to the device and the services below the game.
class MyMain : public Main {
 protected:
  engine::Own<Framework::Game> createGame() override;
};
void StartGame();  // once
