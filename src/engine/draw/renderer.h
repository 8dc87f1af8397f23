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
  bool window = true;  // false: draws off screen, where pictures can be saved
  int samples = 4;     // per pixel, for smooth edges of solid things
};

// Draws what the cameras see, in the Draw stage of every frame. Without it, everything else runs the same.
class Renderer {
 public:
  // Returns false if there are no graphics; the log says why. If it is already open, this only changes its size and
  // `samples`.
  static bool Open(const RendererOptions& options);
  static void Close();
  static bool IsOpen();
  // Returns true as long as textures should keep their pixels for the renderer: until an attempt to open it has failed,
  // or ExpectNone() was called.
  static bool Expected();
  static void ExpectNone();
  static SDL_Window* Window();

  // Draws about this many pixels, in the window's proportions, and enlarges the picture to the window, for weak
  // devices. Nothing else changes: ScreenSize() stays the same. 0 by 0: as many pixels as the window has.
  static void SetResolution(int width, int height);

  static void SkipFrames(bool skip);  // for tests that only need a picture now and then

  static inline int32_t frameInterval = 1;  // draws only every n-th frame; everything else runs in each

  // The first camera shows the world. If only its view has changed, it is drawn again only every n-th frame. Set this
  // while a window darkens the world, where hardly anybody notices.
  static inline int32_t worldInterval = 1;

  static void DrawCamera(Camera& camera);  // immediately, outside of the Draw stage
  // Sets a function that paints over everything, in pixels from the lower left corner.
  static void SetOverlay(void (*paint)(Painter&));
  // Without a target, reads the screen as last drawn; that works only without a window.
  static Picture ReadPixels(RenderTarget* target = nullptr);
  static bool SavePicture(const std::string& path, RenderTarget* target = nullptr);  // a PNG

  struct Counts {
    int drawCalls = 0, vertices = 0, meshes = 0, meshTriangles = 0;
    int frames = 0;  // drawn so far; a frame that looks like the last one isn't drawn
  };
  static const Counts& LastFrame();
};

}  // namespace engine
