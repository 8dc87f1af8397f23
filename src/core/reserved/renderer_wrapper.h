#pragma once
#include <memory>
#include <vector>
#include "engine/draw/sprite_renderer.h"

// Several pictures of a scene that change their look together.
class RendererWrapper {
 public:
  using Renderers = std::vector<engine::Ref<engine::SpriteRenderer>>;
  explicit RendererWrapper(Renderers renderers);
  void SetVisible(bool visible);
  void SetMaterialProperty(std::string_view name, engine::Color color);  // of those that have a material
  void SetMaterial(const std::shared_ptr<engine::Material>& material);
  void ResetMaterial();  // to what each had at first

 private:
  Renderers renderers_;
  std::vector<std::shared_ptr<engine::Material>> originalMaterials_;
};
