#pragma once
#include "config/rows/event_pvp.h"
#include "pvp/duel/side.h"

// Plays one side in place of a human opponent: looks at the toys, taps triples that it sees, makes mistakes, and uses a
// few boosters.
class Robot : public engine::Object {
 public:
  Robot(DuelSide& side, DuelSide& player, const PVPRobot& skill);
  engine::Task<> Play();

 private:
  using Group = std::vector<engine::Ref<Toy>>;
  bool Choose(Group& group);  // group: a triple to tap, or empty if it sees none; false: undecided, look again
  engine::Task<> TapGroup(Group group);
  engine::Task<> StirOrTap();
  engine::Task<> PullWhenBehind();
  engine::Task<> Wait(float seconds);
  bool TapNear();  // one of the nearest toys; false: it sees none
  void Tap(engine::Ref<Toy> toy);
  bool Use(ItemType booster, int32_t& stock);

  DuelSide& side_;
  DuelSide& player_;
  const PVPRobot skill_;
  Group seen_;  // the nearest first
  int32_t frame_ = 0, windmills_, brooms_, magnets_;
};
