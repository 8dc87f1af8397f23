#pragma once
#include "config/rows/event_pvp.h"
#include "pvp/duel/side.h"

// Plays a side when no person is there: it looks, taps triples that it sees, errs, and uses a few boosters.
class Robot : public engine::Object {
 public:
  Robot(DuelSide& side, DuelSide& player, const PVPRobot& skill);
  engine::Task<> Play();

 private:
  using Group = std::vector<engine::Ref<Toy>>;
  bool Choose(Group& group);  // a triple to tap, or none is seen. False: it can't make up its mind yet
  engine::Task<> TapGroup(Group group);
  engine::Task<> StirOrTap();
  engine::Task<> PullWhenBehind();
  engine::Task<> Wait(float seconds);
  bool TapNear();  // whatever lies near. False: nothing is seen
  void Tap(engine::Ref<Toy> toy);
  bool Use(ItemType booster, int32_t& stock);

  DuelSide& side_;
  DuelSide& player_;
  const PVPRobot skill_;
  Group seen_;  // the nearest first
  int32_t frame_ = 0, windmills_, brooms_, magnets_;
};
