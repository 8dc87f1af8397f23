#pragma once
#include <map>
#include "engine/object/callback.h"
#include "engine/ui/touch.h"
#include "modes/match/board/toy.h"

// Handles touches on a pile, each finger by itself. The toy under a finger is marked in the same frame, also while the
// finger slides. Lifting the finger takes that toy.
class PileTouch : public engine::Component, public engine::TouchHandler {
 public:
  engine::Callback<engine::Ref<Toy>(engine::Vec2)> find;  // what lies at a point of the screen
  engine::Callback<void(engine::Ref<Toy>)> take;
  bool asleep = false;  // ignores touches

  uint32_t Wants() const override { return kPress | kClick; }
  void OnPress(const engine::Touch& touch) override;
  void OnRelease(const engine::Touch& touch) override;
  void OnClick(const engine::Touch& touch) override;
  void OnFrame(float) override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void Mark(int finger, engine::Ref<Toy> toy);
  engine::Ref<Toy> Find(engine::Vec2 at) const;
  std::map<int, engine::Ref<Toy>> marked_;  // by finger
  engine::Ref<Toy> lifted_;                 // marked by the finger that is just leaving
};
