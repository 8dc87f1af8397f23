#pragma once
#include <memory>

#include "engine/draw/render_target.h"
#include "engine/draw/shader.h"

struct SDL_Window;

namespace engine {

struct PixelSize {
  int width = 0, height = 0;
  bool operator==(const PixelSize&) const = default;
};

// Where the screen is drawn. If the window has enough samples and the right size, it is the window itself, so that
// phones smooth the picture without a copy. Otherwise it is a separate picture, which is then enlarged to the window.
class ScreenBuffer {
 public:
  // Call this before each frame; it is cheap if nothing has changed. Without a window, nothing is shown, but pictures
  // can be saved.
  void Fit(PixelSize size, int samples, SDL_Window* window);
  uint32_t Drawn() const { return own_ ? own_->Framebuffer() : 0; }
  // Returns where the picture is after Show(). The window's own is lost by then.
  uint32_t Smooth() const { return own_ ? own_->Smooth() : 0; }
  void Show();

 private:
  std::shared_ptr<RenderTarget> own_;
  std::unique_ptr<ShaderProgram> shows_;  // draws own_ into the window
  SDL_Window* window_ = nullptr;
  PixelSize windowSize_;
};

}  // namespace engine
