#include "engine/draw/screen_buffer.h"

#include <SDL.h>

namespace engine {
namespace {

constexpr std::string_view kVertex = R"(#version 300 es
out vec2 t;
void main() {
  t = vec2(gl_VertexID & 1, gl_VertexID >> 1);
  gl_Position = vec4(t * 2.0 - 1.0, 0.0, 1.0);
})";
constexpr std::string_view kFragment = R"(#version 300 es
precision highp float;
uniform sampler2D picture;
in vec2 t;
out vec4 o;
void main() { o = texture(picture, t); })";

// Returns how many samples the window really has, because not every system grants as many as requested.
int SamplesOfWindow() {
  GLint samples = 0;
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
  glGetIntegerv(GL_SAMPLES, &samples);
  return samples;
}

}  // namespace

void ScreenBuffer::Fit(PixelSize size, int samples, SDL_Window* window) {
  window_ = window;
  if (window) {
    SDL_GL_GetDrawableSize(window, &windowSize_.width, &windowSize_.height);
    static const int has = SamplesOfWindow();
    if (has >= samples && windowSize_ == size) return own_.reset();
  }
  if (own_ && own_->Size() == Vec2{float(size.width), float(size.height)}) return own_->SetSamples(samples);
  own_ = RenderTarget::Make(size.width, size.height, true, samples);
}

void ScreenBuffer::Show() {
  if (own_) own_->Finish(true);
  if (!window_) return;
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
  if (own_) {
    if (!shows_) shows_ = std::make_unique<ShaderProgram>(kVertex, kFragment);
    shows_->Use();
    glActiveTexture(GL_TEXTURE0);
    own_->Picture()->Bind();
    glViewport(0, 0, windowSize_.width, windowSize_.height);
    for (GLenum test : {GL_SCISSOR_TEST, GL_DEPTH_TEST, GL_CULL_FACE, GL_BLEND}) glDisable(test);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
  }
  constexpr GLenum kDone[] = {GL_DEPTH, GL_STENCIL};  // no longer read, so phones needn't write them back
  glInvalidateFramebuffer(GL_FRAMEBUFFER, 2, kDone);
  SDL_GL_SwapWindow(window_);
}

}  // namespace engine
