#pragma once
#include <memory>
#include <vector>
#include "engine/draw/sprite_renderer.h"

// Changes the look of several sprites together.
class RendererWrapper {
 public:
  using Renderers = std::vector<engine::Ref<engine::SpriteRenderer>>;
  explicit RendererWrapper(Renderers renderers);
  void SetVisible(bool visible);
  void SetMaterialProperty(std::string_view name, engine::Color color);  // ignores sprites without a material
  void SetMaterial(const std::shared_ptr<engine::Material>& material);
  void ResetMaterial();  // restores the original materials

 private:
  Renderers renderers_;
  std::vector<std::shared_ptr<engine::Material>> originalMaterials_;
};
