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

// The game's root object. It also carries the components that listen to the device and to the services below the game.
class MyMain : public Main {
 protected:
  engine::Own<Framework::Game> createGame() override;
};
void StartGame();  // call it only once
