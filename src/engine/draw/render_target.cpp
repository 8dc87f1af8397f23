#include "engine/draw/render_target.h"

#include <GLES3/gl3.h>

#include "engine/draw/renderer.h"

namespace engine {

std::shared_ptr<RenderTarget> RenderTarget::Make(int width, int height, bool depth) {
  auto target = std::make_shared<RenderTarget>();
  target->texture_ = Texture::Make(width, height);
  target->texture_->Smooth(false);
  target->depth_ = depth;
  return target;
}
RenderTarget::~RenderTarget() {
  if (!Renderer::IsOpen()) return;
  glDeleteFramebuffers(1, &framebuffer_);
  glDeleteRenderbuffers(1, &depth_buffer_);
}
uint32_t RenderTarget::Framebuffer() {
  if (framebuffer_) return framebuffer_;
  uint32_t picture = texture_->Bind();
  glGenFramebuffers(1, &framebuffer_);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture, 0);
  if (depth_) {
    glGenRenderbuffers(1, &depth_buffer_);
    glBindRenderbuffer(GL_RENDERBUFFER, depth_buffer_);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, texture_->Width(), texture_->Height());
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, depth_buffer_);
  }
  return framebuffer_;
}

}  // namespace engine
