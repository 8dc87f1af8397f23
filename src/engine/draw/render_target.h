#pragma once
#include <memory>
#include "engine/draw/texture.h"

namespace engine {

// A picture that cameras draw into instead of the window.
class RenderTarget {
 public:
  // More samples make edges smoother. Without `depth`, solid things don't hide each other correctly.
  static std::shared_ptr<RenderTarget> Make(int width, int height, bool depth = true, int samples = 0);
  ~RenderTarget();
  Vec2 Size() const { return {float(texture_->Width()), float(texture_->Height())}; }
  const std::shared_ptr<Texture>& Picture() const { return texture_; }
  void SetSamples(int samples);  // from the next picture on

  // For the renderer only: Framebuffer() is where to draw, Finish() ends drawing, and Smooth() then has the picture.
  uint32_t Framebuffer();
  void Finish(bool whole = false);  // whole: nothing more will be drawn over it
  uint32_t Smooth() {
    Framebuffer();
    return framebuffer_;
  }

 private:
  void Free();
  std::shared_ptr<Texture> texture_;
  bool depth_ = true;
  int samples_ = 0;
  uint32_t framebuffer_ = 0, depthBuffer_ = 0;
  uint32_t drawn_ = 0, drawnBuffer_ = 0;  // with samples, drawing goes here first
};

}  // namespace engine
