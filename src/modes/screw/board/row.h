#pragma once
#include "engine/motion/tween.h"
#include "modes/screw/board/looks.h"
#include "modes/screw/rules/level.h"

// The boxes that screws are sorted into. The present one stands in the middle, the next one looks in from the left.
class BoxRow : public engine::Component {
 public:
  void Build(const std::vector<ScrewPlanBox>& boxes, float half_width);
  void Fit(float half_width);  // of what is seen
  engine::Ref<engine::Node> Slot(int32_t box, int32_t slot) const;
  void HideHint(int32_t box, int32_t slot);
  void Close(int32_t box);                             // its lid falls on it
  engine::Tween Advance(int32_t first, int32_t gone);  // these leave, the others move up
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

// Where screws wait whose box hasn't come yet.
class SlotArea : public engine::Component {
 public:
  void Build(int32_t slots);
  engine::Ref<engine::Node> Slot(int32_t slot) const { return slots_[size_t(slot)]->node(); }
  int32_t Count() const { return int32_t(slots_.size()); }
  void Add(bool shown);
  void Warn(bool warn, int32_t free);  // this slot is the last free one
  void OnFrame(float delta) override;

 private:
  void Arrange(float seconds);
  engine::Ref<engine::SpriteRenderer> back_;
  std::vector<engine::Ref<engine::SpriteRenderer>> slots_;
  int32_t warned_ = -1;
  float time_ = 0;
};
