#pragma once
#include <memory>
#include "engine/draw/texture.h"

namespace engine {

// A picture that cameras draw into instead of the window.
class RenderTarget {
 public:
  static std::shared_ptr<RenderTarget> Make(int width, int height, bool depth = true);
  ~RenderTarget();
  Vec2 Size() const { return {float(texture_->Width()), float(texture_->Height())}; }
  const std::shared_ptr<Texture>& Picture() const { return texture_; }
  uint32_t Framebuffer();  // the renderer's own

 private:
  std::shared_ptr<Texture> texture_;
  bool depth_ = true;
  uint32_t framebuffer_ = 0, depth_buffer_ = 0;
};

}  // namespace engine
