#include "engine/draw/screen_buffer.h"

#include <algorithm>

#include "engine/object/log.h"

namespace engine {
namespace {

GLuint MakeStorage(GLenum format, int width, int height, int samples) {
  GLuint buffer = 0;
  glGenRenderbuffers(1, &buffer);
  glBindRenderbuffer(GL_RENDERBUFFER, buffer);
  glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width, height);
  return buffer;
}
GLuint MakeTarget(GLuint color) {
  GLuint target = 0;
  glGenFramebuffers(1, &target);
  glBindFramebuffer(GL_FRAMEBUFFER, target);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, color);
  return target;
}

}  // namespace

void ScreenBuffer::Fit(int width, int height, int samples) {
  if (width == width_ && height == height_ && samples == samples_) return;
  Free();
  width_ = width;
  height_ = height;
  samples_ = samples;
  GLint most = 0;
  glGetIntegerv(GL_MAX_SAMPLES, &most);
  samples = std::min(samples, int(most));
  color_ = MakeStorage(GL_RGBA8, width, height, samples);
  depth_ = MakeStorage(GL_DEPTH24_STENCIL8, width, height, samples);
  drawn_ = MakeTarget(color_);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, depth_);
  bool whole = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
  picture_ = MakeStorage(GL_RGBA8, width, height, 0);
  smooth_ = MakeTarget(picture_);
  if (!whole || glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
    LogFault("the screen's buffer is incomplete");
}

void ScreenBuffer::Free() {
  for (GLuint* buffer : {&color_, &depth_, &picture_}) {
    glDeleteRenderbuffers(1, buffer);
    *buffer = 0;
  }
  for (GLuint* target : {&drawn_, &smooth_}) {
    glDeleteFramebuffers(1, target);
    *target = 0;
  }
}

void ScreenBuffer::Show(int width, int height) {
  glDisable(GL_SCISSOR_TEST);
  auto copy = [this](GLuint from, GLuint to, int across, int up) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
    bool same = across == width_ && up == height_;
    glBlitFramebuffer(0, 0, width_, height_, 0, 0, across, up, GL_COLOR_BUFFER_BIT, same ? GL_NEAREST : GL_LINEAR);
  };
  copy(drawn_, smooth_, width_, height_);
  // Phones need not write back what nobody reads any more.
  constexpr GLenum kDone[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_STENCIL_ATTACHMENT};
  glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 2, kDone);
  copy(smooth_, 0, width, height);
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
}

}  // namespace engine
