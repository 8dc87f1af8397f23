#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/data/random.h"
#include "tests/play/player.h"
#include "tests/wander/targets.h"
#include "tests/wander/world.h"

// Plays the game like a curious stranger: taps things, mostly those that it knows least, drags, types, goes back,
// leaves the game and returns. Without a world, the same seed leads to the same actions.
class Wanderer {
 public:
  Wanderer(Scenario scenario, unsigned seed, World* world = nullptr);  // online, if there is a world
  void Wander(double seconds);                                         // in game time

  // Returns faults in the log, screens without a way out, and what is never freed. Each comes once, with the actions
  // before it.
  const std::vector<std::string>& Complaints() const { return complaints_; }
  size_t Screens() const { return screens_.size(); }  // the number of different ones that were seen

 private:
  struct Left {  // measured at home whenever nothing moves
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
  std::map<std::string, int> known_;  // how often each was tapped
  std::vector<std::string> deeds_, complaints_;
  std::string place_;
  std::set<std::string> screens_;
  int here_ = 0;  // number of actions on this screen
  int home_ = 0;  // number of visits home
  Left first_;
};
