#pragma once
#include "engine/scene/node.h"

namespace engine {

class Painter;
struct MeshPass;

// The base of everything that a camera draws. A canvas is one drawable with all that lies on it; sprites, meshes, lines
// and particles of a scene are drawables of their own. They are drawn by sorting layer, then order, then depth.
class Drawable : public Component {
 public:
  int SortingLayer() const { return sorting_layer_; }
  int Order() const { return order_; }  // relative to the nearest canvas above, when there is one
  void SetSorting(int layer, int order) { sorting_layer_ = layer, order_ = order; }
  void SetOrder(int order) { order_ = order; }

  virtual void Paint(Painter&) {}                    // flat
  virtual void DrawMesh(MeshPass&) {}                // solid: drawn before everything flat, with depth
  virtual Bounds WorldBounds() const { return {}; }  // no size: always drawn

  void OnEnabled() override;
  void OnDisabled() override;
  static const std::vector<Drawable*>& All();  // those that are running

 private:
  Setting<int32_t> sorting_layer_{0};
  Setting<int32_t> order_{0};
};

}  // namespace engine
