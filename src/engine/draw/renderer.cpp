#include "engine/draw/renderer.h"

#include <GLES3/gl3.h>
#include <SDL.h>

#include <algorithm>

#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>

#include "engine/draw/batch.h"
#include "engine/draw/drawable.h"
#include "engine/draw/glyph_sheet.h"
#include "engine/draw/mesh_drawer.h"
#include "engine/draw/render_target.h"
#include "engine/files/files.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"

namespace engine {
namespace {

// How many seconds a frame may wait for letters that nobody has drawn yet. The first one is worth waiting for.
constexpr double kPatience = 0.006, kFirstPatience = 0.1;

// The window's picture is drawn into a buffer of our own, smoothed into a second one, and shown from there, so that
// every system gives the same and pictures can be saved at any time.
struct Screen {
  int width = 0, height = 0, wanted_samples = 0;
  GLuint drawn = 0, color = 0, depth = 0, smooth = 0, picture = 0;

  void Make(int w, int h, int wanted) {
    Free();
    GLint most = 0;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    width = w, height = h, wanted_samples = wanted;
    int samples = std::min(wanted, int(most));
    glGenRenderbuffers(1, &color);
    glBindRenderbuffer(GL_RENDERBUFFER, color);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, w, h);
    glGenRenderbuffers(1, &depth);
    glBindRenderbuffer(GL_RENDERBUFFER, depth);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH24_STENCIL8, w, h);
    glGenFramebuffers(1, &drawn);
    glBindFramebuffer(GL_FRAMEBUFFER, drawn);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, color);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, depth);
    glGenRenderbuffers(1, &picture);
    glBindRenderbuffer(GL_RENDERBUFFER, picture);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, w, h);
    glGenFramebuffers(1, &smooth);
    glBindFramebuffer(GL_FRAMEBUFFER, smooth);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, picture);
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
      LogFault("the screen's buffer is incomplete");
  }
  void Free() {
    for (GLuint* b : {&color, &depth, &picture}) glDeleteRenderbuffers(1, b), *b = 0;
    for (GLuint* f : {&drawn, &smooth}) glDeleteFramebuffers(1, f), *f = 0;
  }
  void Show() {
    glDisable(GL_SCISSOR_TEST);
    auto copy = [this](GLuint from, GLuint to) {
      glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
      glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
      glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    };
    copy(drawn, smooth);
    copy(smooth, 0);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
  }
};

struct State {
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  RendererOptions options;
  Screen screen;
  bool shown = false;  // a first frame
  std::unique_ptr<Batch> batch;
  std::unique_ptr<MeshDrawer> meshes;
  MeshPass pass;
  struct Sorted {
    int layer, order;
    float depth;
    Drawable* what;
  };
  std::vector<Sorted> sorted;
  Renderer::Counts counts;
  void (*overlay)(Painter&) = nullptr;
};
State* state = nullptr;
bool expected = true;

void DrawFrame() {
  if (!state) return;
  int width = 0, height = 0;
  SDL_GL_GetDrawableSize(state->window, &width, &height);
  int samples = state->options.samples;
  if (width != state->screen.width || height != state->screen.height || samples != state->screen.wanted_samples) {
    state->screen.Make(width, height, samples);
    SetScreenSize({float(width), float(height)});
  }
  GlyphSheet::BeginFrame(state->options.window ? state->shown ? kPatience : kFirstPatience : 1e9);
  state->shown = true;
  state->batch->calls = state->batch->vertices = state->meshes->calls = state->meshes->meshes = 0;
  glBindFramebuffer(GL_FRAMEBUFFER, state->screen.drawn);
  glDisable(GL_SCISSOR_TEST);
  glClearColor(0.16f, 0.06f, 0.22f, 1);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
  for (Camera* camera : Camera::All()) Guarded("drawing a camera's picture", [&] { Renderer::DrawCamera(*camera); });
  if (state->overlay) {
    glBindFramebuffer(GL_FRAMEBUFFER, state->screen.drawn);
    glViewport(0, 0, width, height);
    glEnable(GL_SCISSOR_TEST);
    Vec2 size{float(width), float(height)};
    state->batch->Begin(Mat4::Orthographic(0, size.x, 0, size.y, -1, 1), {}, size);
    Guarded("the overlay", [&] { state->overlay(*state->batch); });
    state->batch->Flush();
  }
  state->counts = {state->batch->calls + state->meshes->calls, state->batch->vertices, state->meshes->meshes};
  state->screen.Show();
  if (state->options.window) SDL_GL_SwapWindow(state->window);
}

}  // namespace

bool Renderer::Open(const RendererOptions& options) {
  if (state) {
    SDL_SetWindowSize(state->window, options.width, options.height);
    state->options = options;
    SetScreenSize({float(options.width), float(options.height)});
    return true;
  }
  expected = false;
  if (!options.window) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return Log(std::string("no graphics: ") + SDL_GetError()), false;
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  auto made = std::make_unique<State>();
  made->options = options;
  made->window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, options.width,
                                  options.height, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  if (made->window) made->context = SDL_GL_CreateContext(made->window);
  if (!made->context) {
    Log(std::string("no graphics: ") + SDL_GetError());
    if (made->window) SDL_DestroyWindow(made->window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    return false;
  }
  SDL_GL_SetSwapInterval(0);
  expected = true;
  state = made.release();
  state->batch = std::make_unique<Batch>();
  state->meshes = std::make_unique<MeshDrawer>();
  SetScreenSize({float(options.width), float(options.height)});
  static const bool hooked = (AtStage(Stage::Draw, "drawing", &DrawFrame), true);
  (void)hooked;
  return true;
}
void Renderer::Close() {
  if (!state) return;
  State* old = state;
  old->batch.reset();
  old->meshes.reset();
  old->screen.Free();
  state = nullptr;
  SDL_GL_DeleteContext(old->context);
  SDL_DestroyWindow(old->window);
  delete old;
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}
void Renderer::SetOverlay(void (*paint)(Painter&)) {
  if (state) state->overlay = paint;
}
bool Renderer::IsOpen() { return state; }
bool Renderer::Expected() { return expected; }
void Renderer::ExpectNone() { expected = false; }
SDL_Window* Renderer::Window() { return state ? state->window : nullptr; }
const Renderer::Counts& Renderer::LastFrame() {
  static const Counts none;
  return state ? state->counts : none;
}

void Renderer::DrawCamera(Camera& camera) {
  if (!state) return;
  State& s = *state;
  Vec2 size = camera.TargetSize();
  glBindFramebuffer(GL_FRAMEBUFFER, camera.target ? camera.target->Framebuffer() : s.screen.drawn);
  Vec2 at = Vec2{camera.viewport.x, camera.viewport.y} * size, extent = camera.viewport.Size() * size;
  glViewport(int(at.x), int(at.y), int(extent.x + 0.5f), int(extent.y + 0.5f));
  glEnable(GL_SCISSOR_TEST);
  glScissor(int(at.x), int(at.y), int(extent.x + 0.5f), int(extent.y + 0.5f));
  GLbitfield clear = GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT;
  if (camera.clears) {
    Color c = camera.background;
    glClearColor(c.r * c.a, c.g * c.a, c.b * c.a, c.a);
    clear |= GL_COLOR_BUFFER_BIT;
  }
  glClear(clear);

  Mat4 view = camera.View(), whole = camera.Projection() * view;
  s.sorted.clear();
  for (Drawable* d : Drawable::All()) {
    if (!(uint32_t(*camera.layers) >> (d->node()->Layer() & 31) & 1)) continue;
    s.sorted.push_back({d->sorting_layer, d->WholeOrder(), view.Point(d->node()->WorldPosition()).z, d});
  }
  // Few are out of order from frame to frame; a stable order keeps equal ones from flickering.
  auto before = [](const State::Sorted& a, const State::Sorted& b) {
    return a.layer != b.layer ? a.layer < b.layer : a.order != b.order ? a.order < b.order : a.depth > b.depth + 1e-4f;
  };
  for (size_t i = 1; i < s.sorted.size(); ++i) {
    if (!before(s.sorted[i], s.sorted[i - 1])) continue;
    auto moving = s.sorted[i];
    auto to = std::upper_bound(s.sorted.begin(), s.sorted.begin() + ptrdiff_t(i), moving, before);
    std::move_backward(to, s.sorted.begin() + ptrdiff_t(i), s.sorted.begin() + ptrdiff_t(i) + 1);
    *to = moving;
  }

  for (auto& d : s.sorted) Guarded(d.what->Kind().name, [&] { d.what->AddMeshes(s.pass); });
  s.meshes->Draw(s.pass, whole, camera.node()->WorldPosition(), extent);
  s.pass.Clear();

  s.batch->Begin(whole, at, extent);
  for (auto& d : s.sorted) Guarded(d.what->Kind().name, [&] { d.what->Paint(*s.batch); });
  s.batch->Flush();
}

Renderer::Picture Renderer::ReadPixels(RenderTarget* target) {
  if (!state) return {};
  Picture picture;
  picture.width = target ? int(target->Size().x) : state->screen.width;
  picture.height = target ? int(target->Size().y) : state->screen.height;
  picture.pixels.resize(size_t(picture.width) * size_t(picture.height));
  glBindFramebuffer(GL_FRAMEBUFFER, target ? target->Framebuffer() : state->screen.smooth);
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  glReadPixels(0, 0, picture.width, picture.height, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
  return picture;
}
bool Renderer::SavePicture(const std::string& path) {
  Picture picture = ReadPixels();
  if (picture.pixels.empty()) return false;
  for (uint32_t& p : picture.pixels) p |= 0xFF000000;
  std::string png;
  auto write = [](void* to, void* data, int size) {
    static_cast<std::string*>(to)->append(static_cast<const char*>(data), size_t(size));
  };
  stbi_flip_vertically_on_write(1);
  stbi_write_png_to_func(write, &png, picture.width, picture.height, 4, picture.pixels.data(), picture.width * 4);
  return ReplaceFile(path, png) == FileResult::Done;
}

}  // namespace engine
