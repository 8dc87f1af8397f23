#pragma once
#include <string>
#include "engine/draw/painter.h"
#include "engine/draw/picture.h"

struct SDL_Window;

namespace engine {

class Camera;
class Painter;
class RenderTarget;

struct RendererOptions {
  std::string title = "Toybox";
  int width = 540, height = 960;
  bool window = true;  // false: nothing is shown, pictures can be saved
  int samples = 4;     // of each pixel, for smooth edges of solid things
};

// Draws what the cameras see, at its part of every frame. Without it all else runs the same.
class Renderer {
 public:
  // False: no graphics here; the log says why. Once open, another call changes the size.
  static bool Open(const RendererOptions& options);
  static void Close();
  static bool IsOpen();
  // Whether pixels are worth keeping: from the start until an attempt to open has failed.
  static bool Expected();
  static void ExpectNone();
  static SDL_Window* Window();

  // Weak devices draw about so many pixels, in the window's own proportions, and it shows them larger. For all others
  // the screen stays as large as it is. 0 by 0: as many as it has.
  static void SetResolution(int width, int height);

  static void Rest(bool rest);  // draws no frames meanwhile; tests ask for pictures only now and then

  static inline int32_t frame_interval = 1;  // draws one of so many frames; all else goes on in each

  // What moves in the first camera's view alone, the world, may wait for so many frames: behind a darkened window
  // hardly anybody sees it.
  static inline int32_t world_interval = 1;

  static void DrawCamera(Camera& camera);  // now, outside of its turn
  // Painted over everything, in pixels from the lower left corner.
  static void SetOverlay(void (*paint)(Painter&));
  static Picture ReadPixels(RenderTarget* target = nullptr);  // none: the screen as last drawn, when no window shows it
  static bool SavePicture(const std::string& path, RenderTarget* target = nullptr);  // a PNG

  struct Counts {
    int draw_calls = 0, vertices = 0, meshes = 0, mesh_triangles = 0;
    int frames = 0;  // so far; one that would look like the last one isn't drawn
  };
  static const Counts& LastFrame();
};

}  // namespace engine
