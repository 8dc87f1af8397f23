#pragma once
#include "engine/data/random.h"
#include "modes/screw/rules/rules.h"

// A level played without pictures, by the game's own rules and falling panels.
struct Game {
  explicit Game(const ScrewPlan& level);
  ~Game();
  void Take(int32_t screw);
  bool IsStuck() const;  // lost, but not for want of room or time
  bool GoOn();           // as one who pays for it; false: won, or a rope, a lock or a chain holds the rest
  void Wait(float seconds);
  bool Ended() const { return rules->State() != ScrewGameState::InProgress; }
  bool Won() const { return rules->State() == ScrewGameState::Win; }

  std::shared_ptr<const ScrewPlan> plan;
  engine::Ref<engine::Node> board;
  engine::Own<ScrewBodies> bodies;
  engine::Own<ScrewRules> rules;
  int32_t fullest = 0;  // area
  float seconds = 0;

 private:
  void Fly(std::vector<ScrewMove> moves);
};

// One who takes what fits, else anything.
struct Careless {
  bool won = false, stuck = false;  // stuck: nothing could be turned out any more
  float got = 0;                    // as a share of all screws
  std::vector<int32_t> order;       // in which he took them
};
Careless PlayCarelessly(const ScrewPlan& plan, engine::Random& chance, bool pays = false);

// What is said of a level: how it does under careless players, and along its order.
struct Numbers {
  float ease = 0, lost_at = 1;  // share of games won; of the screws taken when one was lost
  int32_t fullest = 0;
  float seconds = 0;
  int stuck = 0;  // games that ended so, with those of players who pay to go on
};
constexpr int kGames = 40;
constexpr float kCalm = 0.6f;  // seconds between two taps
// Takes the screws in this order, and waits for panels that lie in the way.
bool Wins(const ScrewPlan& plan, const std::vector<int32_t>& order, float pause, Numbers& numbers);
// The same at three speeds: falling panels get caught now and then.
bool Proves(const ScrewPlan& plan, const std::vector<int32_t>& order, Numbers& numbers);
// Stops early where the ease is far from the aim.
void Measure(const ScrewPlan& plan, engine::Random& chance, float aim, Numbers& numbers);
