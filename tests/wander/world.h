#pragma once
#include <string>

#include "engine/data/random.h"
#include "tests/net/game_server.h"
#include "tests/play/scenario.h"

// The world outside the phone: the game's own server, whose clock runs as fast as the phone's, and everything that can
// happen to the player from there.
class World {
 public:
  World(int64_t nowMs, double pace);
  const Scenario::Online& Line() const { return line_; }
  int64_t NowMs() const;
  std::string Happens(engine::Random& chance);  // returns a description

 private:
  void Sleeps(int64_t ms);
  void Answers();
  int64_t from_, begins_, slept_ = 0;  // ms of this machine's clock, and of the server's
  double pace_;
  bool silent_ = false;
  GameServer server_;
  Scenario::Online line_;
};
