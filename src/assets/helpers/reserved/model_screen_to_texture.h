#pragma once
#include <memory>
#include <string_view>
#include "engine/draw/texture.h"
#include "engine/scene/node.h"

// Prepares an object of the scene for taking a picture of it.
class ModelScreenToTexture : public engine::Component {
 public:
  engine::Setting<int32_t> imageSize{256}, textureWidth{4096}, textureHeight{4096};

  std::shared_ptr<engine::Texture> CreateTexture2D() const {  // transparent
    return engine::Texture::Make(textureWidth, textureHeight);
  }
  // Turns the node in the viewing direction of the main camera, and then by "x,y,z" degrees.
  static void SetLayRot(engine::Ref<engine::Node> transform, std::string_view layRot);
};
