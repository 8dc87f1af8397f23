#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/data/random.h"
#include "tests/play/player.h"
#include "tests/wander/targets.h"
#include "tests/wander/world.h"

// Plays the game as a curious stranger: taps what he sees, first what he doesn't know yet, drags, types, goes back,
// leaves the game and returns. Without a world the same seed does the same again.
class Wanderer {
 public:
  Wanderer(Scenario scenario, unsigned seed, World* world = nullptr);  // online, when there is a world
  void Wander(double seconds);                                         // of the game's time

  // Faults in the log, screens without a way out, and what stays behind, each once, with what he did before.
  const std::vector<std::string>& Complaints() const { return complaints_; }
  size_t Screens() const { return screens_.size(); }  // that he has seen

 private:
  struct Left {  // whenever he is home again and nothing moves
    size_t nodes = 0, tweens = 0, listeners = 0;
  };
  void GoHome();
  void Do();
  engine::Vec2 SomeTarget();  // in pixels
  void TapSomething();
  void LeaveAndReturn();
  void LookForTheWayOut();
  void LookForWhatStays();
  std::string Place() const;  // the screens that are open
  void Complain(std::string what);
  void Note(std::string deed);

  World* world_;
  Player player_;
  engine::Random chance_;
  std::map<std::string, int> known_;  // how often he tapped it
  std::vector<std::string> deeds_, complaints_;
  std::string place_;
  std::set<std::string> screens_;
  int here_ = 0;  // so many deeds long
  int home_ = 0;  // visits
  Left first_;
};
