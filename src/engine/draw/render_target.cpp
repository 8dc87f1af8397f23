#include "engine/draw/render_target.h"

#include <GLES3/gl3.h>

#include <algorithm>

#include "engine/draw/renderer.h"

namespace engine {

std::shared_ptr<RenderTarget> RenderTarget::Make(int width, int height, bool depth, int samples) {
  auto target = std::make_shared<RenderTarget>();
  target->texture_ = Texture::Make(width, height);
  target->texture_->Smooth(false);
  target->depth_ = depth;
  target->samples_ = samples;
  return target;
}
RenderTarget::~RenderTarget() { Free(); }

void RenderTarget::Free() {
  if (!Renderer::IsOpen()) return;
  for (uint32_t* target : {&framebuffer_, &drawn_}) {
    glDeleteFramebuffers(1, target);
    *target = 0;
  }
  for (uint32_t* buffer : {&depthBuffer_, &drawnBuffer_}) {
    glDeleteRenderbuffers(1, buffer);
    *buffer = 0;
  }
}
void RenderTarget::SetSamples(int samples) {
  if (samples == samples_) return;
  Free();
  samples_ = samples;
}

uint32_t RenderTarget::Framebuffer() {
  if (framebuffer_) return drawn_ ? drawn_ : framebuffer_;
  uint32_t picture = texture_->Bind();
  GLint most = 0;
  glGetIntegerv(GL_MAX_SAMPLES, &most);
  int samples = std::min(samples_, int(most)), width = texture_->Width(), height = texture_->Height();
  if (samples < 2) samples = 0;  // a buffer with one sample can't be combined with a texture without samples
  auto addBuffer = [&](GLenum format, GLenum use) {
    GLuint buffer = 0;
    glGenRenderbuffers(1, &buffer);
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, use, GL_RENDERBUFFER, buffer);
    return buffer;
  };
  glGenFramebuffers(1, &framebuffer_);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture, 0);
  if (samples > 1) {
    glGenFramebuffers(1, &drawn_);
    glBindFramebuffer(GL_FRAMEBUFFER, drawn_);
    drawnBuffer_ = addBuffer(GL_RGBA8, GL_COLOR_ATTACHMENT0);
  }
  if (depth_) depthBuffer_ = addBuffer(GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT);
  return drawn_ ? drawn_ : framebuffer_;
}

void RenderTarget::Finish(bool whole) {
  if (!drawn_) return;
  glDisable(GL_SCISSOR_TEST);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, drawn_);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer_);
  int width = texture_->Width(), height = texture_->Height();
  glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
  // These buffers aren't read any more, so phones needn't write them back to memory.
  constexpr GLenum kDone[] = {GL_DEPTH_STENCIL_ATTACHMENT, GL_COLOR_ATTACHMENT0};
  glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, whole ? 2 : 1, kDone);
}

}  // namespace engine
