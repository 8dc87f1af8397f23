#pragma once
#include <vector>
#include "engine/draw/drawable.h"

// Draws what stands further down in front of what stands further up, and higher floors in front of lower ones. It
// orders all that is drawn on its node and below.
class AutoOrderObject : public engine::Component {
 public:
  engine::Setting<int32_t> _floorLayer{0};
  engine::Setting<float> _floorHeight{0};  // added to where it stands
  engine::Setting<engine::Ref<AutoOrderObject>> _parent;
  engine::Setting<bool> autoUpdate{false};  // for things that move

  void OnCreated() override;
  void OnStarted() override;
  void OnAfterFrame(float) override;
  void OnDestroyed() override;

  // Has the parent's order from now on, wherever it stands. One that has a parent keeps it.
  void SetParent(engine::Ref<AutoOrderObject> parent);
  void RemoveFromParent();
  void SetSortingOrder(int32_t sortingOrder);  // 0: by where it stands again
  void setLayer(int32_t layer);
  void SetOffset(int32_t offset);               // of the groups that have an AutoOrderObjectOffset
  void CalculatePosition(bool updateRenderer);  // true: after things to draw came or went
  void updatePosition();

 private:
  void setSortingOrder(int32_t sortingOrder);
  int32_t ComputeOrder() const;
  std::vector<engine::Ref<AutoOrderObject>> children_;
  std::vector<engine::Ref<engine::Drawable>> drawn_;
  int32_t sortingOrder_ = 0;
};

// Puts one thing so much in front of where it would be.
class AutoOrderObjectOffset : public engine::Component {
 public:
  engine::Setting<int32_t> layerOffset{0};
  void OnCreated() override;
  void SetLayerOffsetDelta(int32_t offset) { layerOffsetDelta_ = offset; }
  int32_t LayerOffsetSum() const { return layerOffsetDelta_ + layerOffset; }

 private:
  int32_t layerOffsetDelta_ = 0;
};
