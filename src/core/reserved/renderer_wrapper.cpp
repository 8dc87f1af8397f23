#include "core/reserved/renderer_wrapper.h"

using namespace engine;

RendererWrapper::RendererWrapper(Renderers renderers) : renderers_(std::move(renderers)) {
  for (auto& renderer : renderers_) originalMaterials_.push_back(renderer ? *renderer->material : nullptr);
}
void RendererWrapper::SetVisible(bool visible) {
  for (auto& renderer : renderers_)
    if (renderer) renderer->SetEnabled(visible);
}
void RendererWrapper::SetMaterialProperty(std::string_view name, Color color) {
  for (auto& renderer : renderers_) {
    if (!renderer || !*renderer->material) continue;
    auto own = (*renderer->material)->Copy();  // other sprites may share it
    own->Set(name, color);
    renderer->material = own;
  }
}
void RendererWrapper::SetMaterial(const std::shared_ptr<Material>& material) {
  for (auto& renderer : renderers_)
    if (renderer) renderer->material = material;
}
void RendererWrapper::ResetMaterial() {
  for (size_t i = 0; i < renderers_.size(); ++i)
    if (renderers_[i]) renderers_[i]->material = originalMaterials_[i];
}
