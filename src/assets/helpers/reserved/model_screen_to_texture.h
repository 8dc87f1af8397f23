#pragma once
#include <memory>
#include <string_view>
#include "engine/draw/texture.h"
#include "engine/scene/node.h"

// Gets a thing of the scene ready to have its picture taken.
class ModelScreenToTexture : public engine::Component {
 public:
  engine::Setting<int32_t> imageSize{256}, textureWidth{4096}, textureHeight{4096};

  std::shared_ptr<engine::Texture> CreateTexture2D() const {  // clear
    return engine::Texture::Make(textureWidth, textureHeight);
  }
  // Faces the way the main camera looks, turned on by "x,y,z" degrees.
  static void SetLayRot(engine::Ref<engine::Node> transform, std::string_view layRot);
};
