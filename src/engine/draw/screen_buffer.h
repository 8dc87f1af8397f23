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

// Where the screen's picture is drawn: in the window itself, when that has samples and as many pixels. Phones then
// smooth it without copying it anywhere. Else in a picture of our own, which the window shows larger.
class ScreenBuffer {
 public:
  // Cheap when nothing has changed. No window: nothing is shown, pictures can be saved.
  void Fit(PixelSize size, int samples, SDL_Window* window);
  uint32_t Drawn() const { return own_ ? own_->Framebuffer() : 0; }
  uint32_t Smooth() const { return own_ ? own_->Smooth() : 0; }  // as last shown; a window's is gone by then
  void Show();

 private:
  std::shared_ptr<RenderTarget> own_;
  std::unique_ptr<ShaderProgram> shows_;  // the own picture
  SDL_Window* window_ = nullptr;
  PixelSize window_size_;
};

}  // namespace engine
