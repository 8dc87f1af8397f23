#pragma once
#include "engine/motion/tween.h"
#include "modes/screw/board/looks.h"
#include "modes/screw/rules/level.h"

// The boxes that screws are sorted into. The current one is in the middle; a part of the next one is seen on the left.
class BoxRow : public engine::Component {
 public:
  void Build(const std::vector<ScrewPlanBox>& boxes, float halfWidth);
  void Fit(float halfWidth);  // half the visible width
  engine::Ref<engine::Node> Slot(int32_t box, int32_t slot) const;
  void HideHint(int32_t box, int32_t slot);
  void Close(int32_t box);                             // its lid falls on it
  engine::Tween Advance(int32_t first, int32_t gone);  // `gone` boxes from `first` on leave, the others move up
  engine::Tween OpenTwo(int32_t first);
  void Hop(int32_t box);

 private:
  struct Box {
    engine::Ref<engine::Node> node, lid;
    std::vector<engine::Ref<engine::Node>> slots, hints;
  };
  engine::Vec3 Place(int32_t behind) const { return {-step_ * float(behind), 0, 0}; }
  std::vector<Box> boxes_;
  float step_ = 7;
};

// The slots where screws wait until their box comes.
class SlotArea : public engine::Component {
 public:
  void Build(int32_t slots);
  engine::Ref<engine::Node> Slot(int32_t slot) const { return slots_[size_t(slot)]->node(); }
  int32_t Count() const { return int32_t(slots_.size()); }
  void Add(bool shown);
  void Warn(bool warn, int32_t free);  // free: the last free slot
  void OnFrame(float delta) override;

 private:
  void Arrange(float seconds);
  engine::Ref<engine::SpriteRenderer> back_;
  std::vector<engine::Ref<engine::SpriteRenderer>> slots_;
  int32_t warned_ = -1;
  float time_ = 0;
};
