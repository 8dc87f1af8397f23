#include "engine/draw/renderer.h"

#include <GLES3/gl3.h>
#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <compare>

#include "engine/draw/batch.h"
#include "engine/draw/drawable.h"
#include "engine/draw/glyph_sheet.h"
#include "engine/draw/mesh_drawer.h"
#include "engine/draw/render_target.h"
#include "engine/draw/screen_buffer.h"
#include "engine/files/files.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"

namespace engine {
namespace {

// How many seconds a frame may wait for letters that nobody has drawn yet. The first one is worth waiting for.
constexpr double kPatience = 0.006, kFirstPatience = 0.1;
// Things whose depths differ by less lie on one plane, in the order in which they came.
constexpr float kDepthStep = 1.f / 4096;

// A place in the order of what a camera sees.
struct Rank {
  int32_t layer = 0, order = 0;
  int64_t nearness = 0;
  uint32_t born = 0;
  auto operator<=>(const Rank&) const = default;
};
// One of the things that a camera sees. Those of a sorting group share its place.
struct Seen {
  Rank place, in_group;
  Drawable* what;
  bool operator<(const Seen& o) const { return place != o.place ? place < o.place : in_group < o.in_group; }
};

struct State {
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  RendererOptions options;
  ScreenBuffer screen;
  int width = 0, height = 0;  // to draw in place of the window's
  Batch batch;
  std::unique_ptr<MeshDrawer> meshes;  // made with the first solid thing: games start without one
  MeshPass pass;
  std::vector<Seen> seen;
  Renderer::Counts counts;
  void (*overlay)(Painter&) = nullptr;
  bool shown = false;  // a first frame
  int32_t frames_since = 0;
};
State* state = nullptr;
bool expected = true;

double Patience() {
  if (!state->options.window) return 1e9;  // pictures are always whole
  return state->shown ? kPatience : kFirstPatience;
}

void DrawOverlay() {
  ScreenBuffer& screen = state->screen;
  glBindFramebuffer(GL_FRAMEBUFFER, screen.Drawn());
  glViewport(0, 0, screen.Width(), screen.Height());
  glEnable(GL_SCISSOR_TEST);
  Vec2 size{float(screen.Width()), float(screen.Height())};
  state->batch.Begin(Mat4::Orthographic(0, size.x, 0, size.y, -1, 1), {0, 0, 1}, {}, size);
  Guarded("the overlay", [] { state->overlay(state->batch); });
  state->batch.Flush();
}

bool rests = false;

void DrawFrame() {
  if (!state || rests) return;
  State& s = *state;
  if (++s.frames_since < Renderer::frame_interval) return;
  s.frames_since = 0;
  int window_width = 0, window_height = 0;
  SDL_GL_GetDrawableSize(s.window, &window_width, &window_height);
  const int width = s.width ? s.width : window_width, height = s.height ? s.height : window_height;
  s.screen.Fit(width, height, s.options.samples);
  SetScreenSize({float(width), float(height)});
  GlyphSheet::BeginFrame(Patience());
  s.shown = true;
  s.batch.calls = s.batch.vertices = 0;
  if (s.meshes) s.meshes->calls = s.meshes->meshes = s.meshes->triangles = 0;
  glBindFramebuffer(GL_FRAMEBUFFER, s.screen.Drawn());
  glDisable(GL_SCISSOR_TEST);
  glClearColor(0.16f, 0.06f, 0.22f, 1);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
  for (Camera* camera : Camera::All()) Guarded("drawing a camera's picture", [&] { Renderer::DrawCamera(*camera); });
  if (s.overlay) DrawOverlay();
  s.counts = {s.batch.calls, s.batch.vertices};
  if (s.meshes) {
    s.counts.draw_calls += s.meshes->calls;
    s.counts.meshes = s.meshes->meshes;
    s.counts.mesh_triangles = s.meshes->triangles;
  }
  s.screen.Show(window_width, window_height);
#ifdef GAME_DEVTOOLS  // asking makes the processors wait for each other
  if (GLenum error = glGetError()) LogFault("OpenGL reports error " + std::to_string(error));
#endif
  if (s.options.window) SDL_GL_SwapWindow(s.window);
}

// Sets the camera's part of its target, cleared as it wishes.
Rect BeginView(const Camera& camera) {
  glBindFramebuffer(GL_FRAMEBUFFER, camera.target ? camera.target->Framebuffer() : state->screen.Drawn());
  Vec2 size = camera.TargetSize();
  auto pixel = [](float v) { return std::floor(v + 0.5f); };
  float x = pixel(camera.viewport.x * size.x), y = pixel(camera.viewport.y * size.y);
  Rect part{x, y, pixel(camera.viewport.Right() * size.x) - x, pixel(camera.viewport.Top() * size.y) - y};
  glViewport(int(part.x), int(part.y), int(part.width), int(part.height));
  glEnable(GL_SCISSOR_TEST);
  glScissor(int(part.x), int(part.y), int(part.width), int(part.height));
  GLbitfield clear = GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT;
  if (camera.clears) {
    Color c = camera.background;
    glClearColor(c.r * c.a, c.g * c.a, c.b * c.a, c.a);
    clear |= GL_COLOR_BUFFER_BIT;
  }
  glClear(clear);
  return part;
}

Rank RankOf(const Drawable& what, const Mat4& view) {
  Vec3 at = what.node()->WorldPosition();
  float depth = view.m[2] * at.x + view.m[6] * at.y + view.m[10] * at.z + view.m[14];
  auto steps = int64_t(std::clamp(depth / kDepthStep, -1e15f, 1e15f));
  return {what.sorting_layer, what.WholeOrder(), -steps, what.Born()};
}

// By sorting layer, then order, then depth, the furthest first.
void CollectSeen(const Camera& camera, const Mat4& view, std::vector<Seen>& seen) {
  seen.clear();
  for (Drawable* d : Drawable::All()) {
    // What lies on a canvas is seen with it, wherever it was made.
    Ref<Drawable> seen_with = d;
    while (auto canvas = seen_with->CanvasAbove()) seen_with = canvas;
    if (!(uint32_t(*camera.layers) >> (seen_with->node()->Layer() & 31) & 1)) continue;
    Rank own = RankOf(*d, view);
    if (auto group = d->Group())
      seen.push_back({RankOf(*group, view), own, d});
    else
      seen.push_back({own, {}, d});
  }
  if (!std::is_sorted(seen.begin(), seen.end())) std::sort(seen.begin(), seen.end());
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
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
    Log(std::string("no graphics: ") + SDL_GetError());
    return false;
  }
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_Window* window =
      SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, options.width,
                       options.height, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  SDL_GLContext context = window ? SDL_GL_CreateContext(window) : nullptr;
  if (!context) {
    Log(std::string("no graphics: ") + SDL_GetError());
    if (window) SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    return false;
  }
  SDL_GL_SetSwapInterval(0);
  expected = true;
  state = new State{.window = window, .context = context, .options = options};
  SetScreenSize({float(options.width), float(options.height)});
  [[maybe_unused]] static const bool hooked = AtStage(Stage::Draw, "drawing", &DrawFrame);
  return true;
}
void Renderer::Close() {
  if (!state) return;
  SDL_Window* window = state->window;
  SDL_GLContext context = state->context;
  delete state;
  state = nullptr;
  SDL_GL_DeleteContext(context);
  SDL_DestroyWindow(window);
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}
void Renderer::Rest(bool rest) { rests = rest; }
void Renderer::SetResolution(int width, int height) {
  if (!state) return;
  state->width = width;
  state->height = height;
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
  Mat4 view = camera.View(), whole = camera.Projection() * view;
  CollectSeen(camera, view, s.seen);
  Rect part = BeginView(camera);

  for (Seen& seen : s.seen) Guarded(seen.what->Kind().name, [&] { seen.what->AddMeshes(s.pass); });
  uint32_t target = camera.target ? camera.target->Framebuffer() : s.screen.Drawn();
  if (!s.pass.Empty()) {
    if (!s.meshes) s.meshes = std::make_unique<MeshDrawer>();
    s.meshes->Draw(s.pass, {whole, camera.node()->WorldPosition(), target, part});
    s.pass.Clear();
  }

  s.batch.Begin(whole, camera.node()->WorldRotation() * Vec3{0, 0, 1}, {part.x, part.y}, part.Size());
  for (Seen& seen : s.seen) Guarded(seen.what->Kind().name, [&] { seen.what->Paint(s.batch); });
  s.batch.Flush();
  if (camera.target) camera.target->Finish();
}

Picture Renderer::ReadPixels(RenderTarget* target) {
  if (!state) return {};
  Picture picture;
  picture.width = target ? int(target->Size().x) : state->screen.Width();
  picture.height = target ? int(target->Size().y) : state->screen.Height();
  picture.pixels.resize(size_t(picture.width) * size_t(picture.height));
  glBindFramebuffer(GL_READ_FRAMEBUFFER, target ? target->Smooth() : state->screen.Smooth());
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  glReadPixels(0, 0, picture.width, picture.height, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
  return picture;
}

bool Renderer::SavePicture(const std::string& path, RenderTarget* target) {
  Picture picture = ReadPixels(target);
  if (!target)
    for (uint32_t& pixel : picture.pixels) pixel |= 0xFF000000;
  std::string png = WritePng(picture);
  return !png.empty() && ReplaceFile(path, png) == FileResult::Done;
}

}  // namespace engine
