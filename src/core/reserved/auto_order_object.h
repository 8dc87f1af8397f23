#pragma once
#include <vector>
#include "engine/draw/drawable.h"

// Sets the drawing order by position: what is further down is drawn in front of what is further up, and higher floors
// in front of lower ones. Applies to everything drawn on this node and below.
class AutoOrderObject : public engine::Component {
 public:
  engine::Setting<int32_t> _floorLayer{0};
  engine::Setting<float> _floorHeight{0};  // added to the node's height
  engine::Setting<engine::Ref<AutoOrderObject>> _parent;
  engine::Setting<bool> autoUpdate{false};  // for moving objects

  void OnCreated() override;
  void OnStarted() override;
  void OnAfterFrame(float) override;
  void OnDestroyed() override;

  // From now on, takes the parent's order instead of one by its own position. Does nothing if it already has a parent.
  void SetParent(engine::Ref<AutoOrderObject> parent);
  void RemoveFromParent();
  void SetSortingOrder(int32_t sortingOrder);  // 0: order by position again
  void setLayer(int32_t layer);
  void SetOffset(int32_t offset);               // applies to SortingGroups with an AutoOrderObjectOffset
  void CalculatePosition(bool updateRenderer);  // true: also look for added or removed drawables
  void updatePosition();

 private:
  void setSortingOrder(int32_t sortingOrder);
  int32_t ComputeOrder() const;
  std::vector<engine::Ref<AutoOrderObject>> children_;
  std::vector<engine::Ref<engine::Drawable>> drawn_;
  int32_t sortingOrder_ = 0;
};

// Adds an offset to the drawing order of one drawable.
class AutoOrderObjectOffset : public engine::Component {
 public:
  engine::Setting<int32_t> layerOffset{0};
  void OnCreated() override;
  void SetLayerOffsetDelta(int32_t offset) { layerOffsetDelta_ = offset; }
  int32_t LayerOffsetSum() const { return layerOffsetDelta_ + layerOffset; }

 private:
  int32_t layerOffsetDelta_ = 0;
};
