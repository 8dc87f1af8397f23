#pragma once
#include <vector>
#include "engine/draw/mesh.h"
#include "engine/draw/sprite_renderer.h"

// Lets an author pull a mesh into shape by handles, one for each of its corners. Players never see it.
class MeshEditor : public engine::Component {
 public:
  using Handle = engine::Ref<engine::SpriteRenderer>;
  std::shared_ptr<engine::Mesh> mesh;  // that of its own node, when that shows one

  // For the author's tool, which lays the handles below this node and then calls Edit.
  void EnterEditor() {}
  void OnSelectionChanged() {}
  void Edit(std::vector<Handle> handles);
  void ExitEditor();
  void OnWillSave() { ExitEditor(); }
  Handle NearVertex(engine::Vec2 world, float minDistance) const;  // the nearest one that is nearer than that

  void OnEnabled() override;
  void OnDisabled() override { ExitEditor(); }
  void OnFrame(float delta) override;

 private:
  std::vector<Handle> handles_;
  bool edits_ = false;
};
