#pragma once
#include "engine/scene/node.h"

namespace engine {

class Painter;
class MeshPass;
class SortingGroup;

// Base class of everything that a camera draws. A canvas and its graphics count as one drawable; sprites, meshes, lines
// and particles are separate ones. They are drawn by sorting layer, then order, then depth.
class Drawable : public Component {
 public:
  Setting<int32_t> sorting_layer{0};
  Setting<int32_t> order{0};  // relative to the nearest canvas above, except for canvases with an order of their own

  virtual void Paint(Painter&) {}       // adds flat things
  virtual void AddMeshes(MeshPass&) {}  // adds solid things, which are drawn before everything flat, with depth
  virtual bool IsCanvas() const { return false; }
  virtual Bounds WorldBounds() const { return {node()->WorldPosition(), {}}; }

  int32_t WholeOrder() const { return canvas_ && !IsCanvas() ? canvas_->WholeOrder() + order : *order; }
  Ref<Drawable> CanvasAbove() const { return canvas_; }
  Ref<SortingGroup> Group() const { return group_; }     // the outermost
  uint32_t EnableOrder() const { return enableOrder_; }  // among equals, those that were enabled first are drawn first
  static const std::vector<Drawable*>& All();            // those that are running

  void OnEnabled() override;
  void OnDisabled() override;
  void OnParentChanged() override;

 protected:
  Ref<Drawable> canvas_;
  Ref<SortingGroup> group_;

 private:
  uint32_t enableOrder_ = 0;
};

// Keeps everything that is drawn on its node and below it together, so that nothing else comes between. The members are
// ordered among themselves; the group as a whole is ordered by its own sorting layer, order and depth.
class SortingGroup : public Drawable {
 public:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void TellMembers();
};

}  // namespace engine
