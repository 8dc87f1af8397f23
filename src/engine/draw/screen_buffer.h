#pragma once
#include <GLES3/gl3.h>

namespace engine {

// The window's picture is drawn into a buffer of our own, smoothed into a second one, and shown from there, so that
// every system gives the same and pictures can be saved at any time.
class ScreenBuffer {
 public:
  ScreenBuffer() = default;
  ScreenBuffer(const ScreenBuffer&) = delete;
  ~ScreenBuffer() { Free(); }
  void Fit(int width, int height, int samples);  // cheap when nothing has changed
  int Width() const { return width_; }
  int Height() const { return height_; }
  GLuint Drawn() const { return drawn_; }
  GLuint Smooth() const { return smooth_; }  // as last shown
  void Show(int width, int height);          // over the whole window

 private:
  void Free();
  int width_ = 0, height_ = 0, samples_ = 0;
  GLuint drawn_ = 0, color_ = 0, depth_ = 0, smooth_ = 0, picture_ = 0;
};

}  // namespace engine
