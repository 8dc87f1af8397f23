#pragma once
#include "engine/scene/node.h"

namespace engine {

class Painter;
class MeshPass;
class SortingGroup;

// The base of everything that a camera draws. A canvas is one drawable with all that lies on it; sprites, meshes, lines
// and particles of a scene are drawables of their own. They are drawn by sorting layer, then order, then depth.
class Drawable : public Component {
 public:
  Setting<int32_t> sorting_layer{0};
  Setting<int32_t> order{0};  // relative to the nearest canvas above, when there is one

  virtual void Paint(Painter&) {}       // flat
  virtual void AddMeshes(MeshPass&) {}  // solid: drawn before everything flat, with depth
  virtual bool IsCanvas() const { return false; }
  virtual Bounds WorldBounds() const { return {node()->WorldPosition(), {}}; }

  int32_t WholeOrder() const { return canvas_ && !IsCanvas() ? canvas_->WholeOrder() + order : *order; }
  Ref<Drawable> CanvasAbove() const { return canvas_; }
  Ref<SortingGroup> Group() const { return group_; }  // the outermost
  uint32_t Born() const { return born_; }             // among equals, those that came first are drawn first
  static const std::vector<Drawable*>& All();         // those that are running

  void OnEnabled() override;
  void OnDisabled() override;
  void OnParentChanged() override;

 protected:
  Ref<Drawable> canvas_;
  Ref<SortingGroup> group_;

 private:
  uint32_t born_ = 0;
};

// Keeps all that is drawn on its node and below together: nothing else comes between. They are ordered among
// themselves, and as a whole by the group's own order and depth.
class SortingGroup : public Drawable {
 public:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void TellMembers();
};

}  // namespace engine
