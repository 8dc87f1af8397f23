#include "decoration/reserved/mesh_editor.h"

using namespace engine;

GAME_COMPONENT(MeshEditor);

void MeshEditor::OnEnabled() {
  if (auto shown = mesh ? nullptr : node()->Get<MeshRenderer>()) mesh = shown->GetMesh();
}
void MeshEditor::Edit(std::vector<Handle> handles) {
  handles_ = std::move(handles);
  edits_ = Enabled();
}
void MeshEditor::ExitEditor() {
  if (!std::exchange(edits_, false)) return;
  while (node()->ChildCount() > 0) DestroyNow(node()->Child(node()->ChildCount() - 1));
  handles_.clear();
}
void MeshEditor::OnFrame(float) {
  if (!edits_ || !mesh) return;
  std::vector<Vec3> corners;
  for (auto& handle : handles_) corners.push_back(handle->node()->Position());
  mesh->MoveCorners(corners);
}
MeshEditor::Handle MeshEditor::NearVertex(Vec2 world, float minDistance) const {
  Handle nearest;
  for (auto& handle : handles_) {
    const float away = (handle->node()->WorldPosition().xy() - world).Length();
    if (away < minDistance) nearest = handle, minDistance = away;
  }
  return nearest;
}
