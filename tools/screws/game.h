#pragma once
#include "engine/data/random.h"
#include "modes/screw/rules/rules.h"

// Plays a level without showing it, by the game's own rules and with real falling panels.
struct Game {
  explicit Game(const ScrewPlan& level);
  ~Game();
  void Take(int32_t screw);
  bool IsStuck() const;  // not won, although there is room and no bomb has exploded
  bool GoOn();  // goes on like a player who pays for it; false: won, or a rope, a lock or a chain holds the rest
  void Wait(float seconds);
  bool Ended() const { return rules->State() != ScrewGameState::InProgress; }
  bool Won() const { return rules->State() == ScrewGameState::Win; }

  std::shared_ptr<const ScrewPlan> plan;
  engine::Ref<engine::Node> board;
  engine::Own<ScrewBodies> bodies;
  engine::Own<ScrewRules> rules;
  int32_t fullest = 0;  // most screws that were in the area at once
  float seconds = 0;

 private:
  void Fly(std::vector<ScrewMove> moves);
};

// A player who takes any screw that fits, or else any other.
struct Careless {
  bool won = false, stuck = false;  // stuck: no screw could be removed any more
  float got = 0;                    // share of all screws that were removed
  std::vector<int32_t> order;       // in which the screws were removed
};
Careless PlayCarelessly(const ScrewPlan& plan, engine::Random& chance, bool pays = false);

// Measurements of a level, from games of careless players and from the order that wins.
struct Numbers {
  float ease = 0, lostAt = 1;  // share of games that were won; share of the screws removed in lost games
  int32_t fullest = 0;
  float seconds = 0;
  int stuck = 0;  // games that got stuck, including those of players who pay to go on
};
constexpr int kGames = 40;
constexpr float kCalm = 0.6f;  // seconds between two taps
// Removes the screws in this order, and waits for panels that cover them. Returns true if that wins.
bool Wins(const ScrewPlan& plan, const std::vector<int32_t>& order, float pause, Numbers& numbers);
// Tries the order at three speeds, because falling panels sometimes get caught. Returns true if all of them win.
bool Proves(const ScrewPlan& plan, const std::vector<int32_t>& order, Numbers& numbers);
// Lets careless players try the level. Stops early if their success is far from `aim`.
void Measure(const ScrewPlan& plan, engine::Random& chance, float aim, Numbers& numbers);
