#include "engine/draw/renderer.h"

#include <GLES3/gl3.h>
#include <SDL.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <compare>
#include <span>
#include <utility>

#include "engine/draw/batch.h"
#include "engine/draw/digest.h"
#include "engine/draw/drawable.h"
#include "engine/draw/flat_mesh.h"
#include "engine/draw/glyph_sheet.h"
#include "engine/draw/mesh_drawer.h"
#include "engine/draw/render_target.h"
#include "engine/draw/screen_buffer.h"
#include "engine/draw/shader.h"
#include "engine/draw/texture_use.h"
#include "engine/files/files.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"

namespace engine {
namespace {

// How many seconds a frame may wait for letters that aren't drawn yet. The first frame may wait longer.
constexpr double kPatience = 0.006, kFirstPatience = 0.1;
// Things whose depths differ by less count as equally deep, and are drawn in the order in which they were enabled.
constexpr float kDepthStep = 1.f / 4096;

// A place in the drawing order of a camera.
struct Rank {
  int32_t layer = 0, order = 0;
  int64_t nearness = 0;
  uint32_t born = 0;
  auto operator<=>(const Rank&) const = default;
};
// A drawable that a camera sees. The members of a sorting group share the group's place.
struct Seen {
  Rank place, inGroup;
  Drawable* what;
  bool operator<(const Seen& o) const { return place != o.place ? place < o.place : inGroup < o.inGroup; }
};

// What one camera sees, or the overlay.
struct View {
  RenderTarget* target = nullptr;  // null: the window
  Rect part;
  Mat4 projection;
  Vec3 eye;
  bool clears = false, overlay = false;
  Color background;
  MeshPass meshes;
};

struct State {
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  RendererOptions options;
  ScreenBuffer screen;
  PixelSize most, drawn;  // most: set by SetResolution(); 0 by 0: the window's
  Batch batch;
  std::unique_ptr<MeshDrawer> meshes;  // created with the first solid thing, because games start without one
  std::unique_ptr<ShaderProgram> ground;
  std::vector<std::unique_ptr<View>> views;  // of this frame, then unused ones
  size_t viewCount = 0;
  uint64_t digest = 0;            // of the last frame, without what the batch compares itself
  std::atomic<bool> stale{true};  // the window must be drawn again, even if nothing has changed
  std::vector<Seen> seen;
  Renderer::Counts counts;
  void (*overlay)(Painter&) = nullptr;
  bool shown = false;                    // the first frame has been drawn
  int32_t framesSince = 0, leftOut = 0;  // leftOut: frames not drawn although something had moved
};
State* state = nullptr;
bool expected = true;

Vec2 ToVec2(PixelSize size) { return {float(size.width), float(size.height)}; }

double Patience() {
  if (!state->options.window) return 1e9;  // saved pictures must not lack letters
  return state->shown ? kPatience : kFirstPatience;
}

bool skipsFrames = false;

View& AddView() {
  State& s = *state;
  if (s.viewCount == s.views.size()) s.views.push_back(std::make_unique<View>());
  View& view = *s.views[s.viewCount++];
  view.meshes.Clear();
  return view;
}
void StartPicture() {
  state->batch.Clear();
  state->viewCount = 0;
}

Rank RankOf(const Drawable& what, const Mat4& view) {
  Vec3 at = what.node()->WorldPosition();
  float depth = view.m[2] * at.x + view.m[6] * at.y + view.m[10] * at.z + view.m[14];
  auto steps = int64_t(std::clamp(depth / kDepthStep, -1e15f, 1e15f));
  return {what.sorting_layer, what.WholeOrder(), -steps, what.EnableOrder()};
}

// Collects what a camera sees, by sorting layer, then order, then depth, the furthest first.
void CollectSeen(const Camera& camera, const Mat4& view, std::vector<Seen>& seen) {
  seen.clear();
  for (Drawable* d : Drawable::All()) {
    // For everything on a canvas, the canvas's layer decides whether the camera sees it.
    Ref<Drawable> seenWith = d;
    while (auto canvas = seenWith->CanvasAbove()) seenWith = canvas;
    if (!(uint32_t(*camera.layers) >> (seenWith->node()->Layer() & 31) & 1)) continue;
    Rank own = RankOf(*d, view);
    if (auto group = d->Group())
      seen.push_back({RankOf(*group, view), own, d});
    else
      seen.push_back({own, {}, d});
  }
  if (!std::is_sorted(seen.begin(), seen.end())) std::sort(seen.begin(), seen.end());
}

void Look(const Camera& camera) {
  State& s = *state;
  const Mat4 sight = camera.View();
  CollectSeen(camera, sight, s.seen);
  View& view = AddView();
  view.target = camera.target.get();
  view.clears = camera.clears;
  view.overlay = false;
  view.background = camera.background;
  view.projection = camera.Projection() * sight;
  view.eye = camera.node()->WorldPosition();
  const Vec2 size = camera.target ? camera.TargetSize() : ToVec2(s.drawn);
  auto pixel = [](float v) { return std::floor(v + 0.5f); };
  const float x = pixel(camera.viewport.x * size.x), y = pixel(camera.viewport.y * size.y);
  view.part = {x, y, pixel(camera.viewport.Right() * size.x) - x, pixel(camera.viewport.Top() * size.y) - y};
  s.batch.Begin(view.projection, camera.node()->WorldRotation() * Vec3{0, 0, 1}, {x, y}, view.part.Size());
  for (Seen& seen : s.seen)
    Guarded(seen.what->Kind().name, [&] {
      seen.what->AddMeshes(view.meshes);
      seen.what->Paint(s.batch);
    });
}
void LookAtOverlay() {
  State& s = *state;
  View& view = AddView();
  view.target = nullptr;
  view.overlay = true;
  const Vec2 size = ToVec2(s.drawn), screen = ScreenSize();
  view.part = {0, 0, size.x, size.y};
  s.batch.Begin(Mat4::Orthographic(0, screen.x, 0, screen.y, -1, 1), {0, 0, 1}, {}, size);
  Guarded("the overlay", [&] { s.overlay(s.batch); });
}

// Two frames look the same if this digest is the same and the batch hasn't changed.
uint64_t DigestOfViews() {
  State& s = *state;
  uint64_t digest = Textures().changes;
  auto add = [&](const auto& value) { digest = Digest(digest, &value, sizeof value); };
  add(SolidLight());
  for (size_t i = 0; i < s.viewCount; ++i) {
    const View& view = *s.views[i];
    add(view.target);
    add(view.part);
    add(view.eye);
    add(view.clears);
    add(view.background);
    digest = view.meshes.Digest(digest);
  }
  return digest;
}

// Returns true if the frame looks like the last one, or if only the world behind a window has moved and can wait.
bool NeedsNoDrawing() {
  State& s = *state;
  const uint64_t digest = DigestOfViews();
  const bool known = std::exchange(s.digest, digest) == digest, stale = s.stale.exchange(false);
  if (stale || !known) return false;
  if (!s.batch.Changed()) {
    if (s.leftOut == 0) return true;
  } else if (s.views[0]->target || s.batch.ChangedFrom(1)) {
    return false;
  }
  return ++s.leftOut < Renderer::worldInterval;
}

// Scales the outlines in a render target as if it were as wide as a screen, which has 1080 units.
MeshDrawer::View SightOf(const View& view) {
  const float unit = view.target ? view.part.width / 1080 : ScreenUnit() * float(state->drawn.width) / ScreenSize().x;
  return {view.projection, view.eye, view.part, unit};
}
void DrawView(size_t index) {
  State& s = *state;
  View& view = *s.views[index];
  const bool solid = !view.meshes.Empty();
  if (solid) s.meshes->Prepare(view.meshes, SightOf(view));
  glBindFramebuffer(GL_FRAMEBUFFER, view.target ? view.target->Framebuffer() : s.screen.Drawn());
  glViewport(int(view.part.x), int(view.part.y), int(view.part.width), int(view.part.height));
  glEnable(GL_SCISSOR_TEST);
  glScissor(int(view.part.x), int(view.part.y), int(view.part.width), int(view.part.height));
  if (!view.overlay) {
    GLbitfield clear = GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT;
    if (view.clears) {
      const Color c = view.background;
      glClearColor(c.r * c.a, c.g * c.a, c.b * c.a, c.a);
      clear |= GL_COLOR_BUFFER_BIT;
    }
    glClear(clear);
  }
  for (auto* ground : view.meshes.Grounds()) {
    if (!s.ground) s.ground = FlatMesh::MakeProgram();
    ground->Draw(*s.ground, view.projection);
    if (solid) glClear(GL_DEPTH_BUFFER_BIT);
  }
  if (solid) s.meshes->Draw();
  s.batch.Draw(index);
  if (view.target) view.target->Finish();
}
// Phones draw a picture in tiles that never leave the chip, unless something else is drawn in between. So the render
// targets come first, then the shadows of the first heap in the window, then the window without interruption.
void DrawViews() {
  State& s = *state;
  s.batch.Send();
  const std::span views(s.views.data(), s.viewCount);
  const bool solid = std::ranges::any_of(views, [](auto& view) { return !view->meshes.Empty(); });
  if (solid && !s.meshes) s.meshes = std::make_unique<MeshDrawer>();
  if (s.meshes) s.meshes->calls = s.meshes->meshes = s.meshes->triangles = 0;
  for (size_t i = 0; i < views.size(); ++i)
    if (views[i]->target) DrawView(i);
  auto heap = std::ranges::find_if(views, [](auto& view) { return !view->target && !view->meshes.Empty(); });
  if (heap != views.end()) s.meshes->Prepare((*heap)->meshes, SightOf(**heap));
  if (std::ranges::all_of(views, [](auto& view) { return view->target; })) return;
  glBindFramebuffer(GL_FRAMEBUFFER, s.screen.Drawn());
  glDisable(GL_SCISSOR_TEST);
  glClearColor(0.16f, 0.06f, 0.22f, 1);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
  for (size_t i = 0; i < views.size(); ++i)
    if (!views[i]->target) DrawView(i);
}

// Adapts to the size of the window, which may change at any time, for example when a phone is unfolded.
void FollowWindow() {
  State& s = *state;
  PixelSize size;
  SDL_GL_GetDrawableSize(s.window, &size.width, &size.height);
  const Vec2 screen = ToVec2(size), most = ToVec2(s.most);
  SetScreenSize(screen);
  if (const float part = std::max(most.x / screen.x, most.y / screen.y); part > 0 && part < 1)
    size = {int(part * screen.x), int(part * screen.y)};
  if (std::exchange(s.drawn, size) != size) s.stale = true;
}

void DrawFrame() {
  if (!state || skipsFrames) return;
  State& s = *state;
  if (++s.framesSince < Renderer::frameInterval) return;
  s.framesSince = 0;
  FollowWindow();
  GlyphSheet::BeginFrame(Patience());
  s.shown = true;
  StartPicture();
  for (Camera* camera : Camera::All()) Guarded("what a camera sees", [&] { Look(*camera); });
  if (s.overlay) LookAtOverlay();
  if (s.counts.frames > 0) s.batch.PrepareNext();  // after the first frame, when the loading screen hides the delay
  if (NeedsNoDrawing()) return;
  s.leftOut = 0;
  s.screen.Fit(s.drawn, s.options.samples, s.options.window ? s.window : nullptr);
  DrawViews();
  s.counts = {.drawCalls = s.batch.Calls(), .vertices = s.batch.Vertices(), .frames = s.counts.frames + 1};
  if (s.meshes) {
    s.counts.drawCalls += s.meshes->calls;
    s.counts.meshes = s.meshes->meshes;
    s.counts.meshTriangles = s.meshes->triangles;
  }
#ifdef GAME_DEVTOOLS  // this call makes the processors wait for each other
  if (GLenum error = glGetError()) LogFault("OpenGL reports error " + std::to_string(error));
#endif
  s.screen.Show();
}

// Returns null if the system can't open such a window.
SDL_Window* OpenWindow(const RendererOptions& options, int samples, SDL_GLContext& context) {
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return nullptr;
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
  SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
  SDL_GL_SetAttribute(SDL_GL_MULTISAMPLEBUFFERS, samples > 1);
  SDL_GL_SetAttribute(SDL_GL_MULTISAMPLESAMPLES, samples);
  constexpr float kRoom = 0.92f;  // of the screen's height; the rest is for the window's frame
  float part = 1;                 // a laptop's screen may be too low for a window of this height
  if (SDL_Rect screen; options.window && SDL_GetDisplayUsableBounds(0, &screen) == 0)
    part = std::min({part, kRoom * float(screen.h) / float(options.height), float(screen.w) / float(options.width)});
  SDL_Window* window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                        int(part * float(options.width)), int(part * float(options.height)),
                                        SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  context = window ? SDL_GL_CreateContext(window) : nullptr;
  if (context) return window;
  if (window) SDL_DestroyWindow(window);
  SDL_QuitSubSystem(SDL_INIT_VIDEO);  // otherwise SDL may trip over the window that it couldn't create
  return nullptr;
}

}  // namespace

bool Renderer::Open(const RendererOptions& options) {
  if (state) {
    SDL_SetWindowSize(state->window, options.width, options.height);
    state->stale = true;
    state->options = options;
    SetScreenSize({float(options.width), float(options.height)});
    return true;
  }
  expected = false;
  if (!options.window) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
  SDL_GLContext context = nullptr;
  SDL_Window* window = options.window ? OpenWindow(options, options.samples, context) : nullptr;
  if (!window) window = OpenWindow(options, 0, context);  // not every system supports samples
  if (!window) {
    Log(std::string("no graphics: ") + SDL_GetError());
    return false;
  }
  SDL_GL_SetSwapInterval(0);
  expected = true;
  state = new State{.window = window, .context = context, .options = options};
  // Any window event may mean that the window has lost its picture.
  SDL_AddEventWatch(
      [](void*, SDL_Event* event) {
        if (state && event->type == SDL_WINDOWEVENT) state->stale = true;
        return 0;
      },
      nullptr);
  FollowWindow();  // the window may have another size than requested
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
void Renderer::SkipFrames(bool skip) {
  skipsFrames = skip;
  if (state) state->stale = true;
}
void Renderer::SetResolution(int width, int height) {
  if (!state) return;
  state->most = {width, height};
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
  StartPicture();
  Look(camera);
  DrawViews();
  state->stale = true;  // something in the window may show this picture
}

Picture Renderer::ReadPixels(RenderTarget* target) {
  if (!state) return {};
  Picture picture;
  picture.width = target ? int(target->Size().x) : state->drawn.width;
  picture.height = target ? int(target->Size().y) : state->drawn.height;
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
