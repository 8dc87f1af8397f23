#pragma once
#include <vector>
#include "engine/draw/mesh.h"
#include "engine/draw/sprite_renderer.h"

// Lets an author change the shape of a mesh by handles, one for each of its corners. Players never see it.
class MeshEditor : public engine::Component {
 public:
  using Handle = engine::Ref<engine::SpriteRenderer>;
  std::shared_ptr<engine::Mesh> mesh;  // by default that of the MeshRenderer on its node

  // For the author's tool, which places the handles below this node and then calls Edit().
  void EnterEditor() {}
  void OnSelectionChanged() {}
  void Edit(std::vector<Handle> handles);
  void ExitEditor();
  void OnWillSave() { ExitEditor(); }
  Handle NearVertex(engine::Vec2 world, float minDistance) const;  // the nearest one within minDistance, or null

  void OnEnabled() override;
  void OnDisabled() override { ExitEditor(); }
  void OnFrame(float delta) override;

 private:
  std::vector<Handle> handles_;
  bool edits_ = false;
};
