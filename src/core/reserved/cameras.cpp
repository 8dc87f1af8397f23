/*
 * Draws cameras on demand, into render targets where one is given. SceneRenderer lends one target
 * to its camera and its image for as long as it lives, and each Render call runs the camera for a
 * limited time. SceneRenderer2 only switches a camera on and off, while the CameraTextureVisitor
 * beside that camera copies a single frame into RT when asked.
 */
#include "core/reserved/cameras.h"

#include "core/reserved/render_texture_factory.h"
#include "core/scene/game_object_factory.h"
#include "engine/draw/render_target.h"
#include "engine/draw/renderer.h"

using namespace engine;

GAME_COMPONENT(CameraTextureVisitor);

namespace CameraManager {

Ref<Camera> MainCamera() {
  static Ref<Camera> kept;
  // Looks again only once the kept reference is empty, so a different main camera goes unnoticed
  // until then.
  if (!kept) kept = Camera::Main();
  return kept;
}
Ref<Camera> CreateCamera(std::string name) { return GameObjectFactory::Create(std::move(name))->Add<Camera>(); }
void DestroyCamera(Ref<Camera> camera) {
  if (camera) Destroy(Ref<Node>(camera->node()));
}
void ReRenderAll() {
  for (auto* camera : std::vector(Camera::All())) Renderer::DrawCamera(*camera);
}

void RenderInto(Camera& camera, const std::shared_ptr<RenderTarget>& target) {
  auto usual = std::exchange(camera.target, target);
  Renderer::DrawCamera(camera);
  camera.target = usual;
}

}  // namespace CameraManager

SceneRenderer::SceneRenderer(Ref<Camera> camera, Ref<RawImage> image) : camera_(camera), image_(image) {
  auto factory = RenderTextureFactory::Instance();
  // Leaving early keeps target_ null, which turns Render into a no-op and leaves the destructor
  // nothing to detach.
  if (!camera || !image || !factory || !image->node()->Rectangle()) return;
  const Vec2 size = image->node()->Rectangle()->Size();
  target_ = factory->Create(int32_t(size.x), int32_t(size.y));
  if (!target_) return;
  camera->target = target_;
  image->texture = target_->Picture();
}
SceneRenderer::~SceneRenderer() {
  stop_.Kill();
  if (!target_) return;
  if (camera_) {
    camera_->SetEnabled(false);  // without its target, the camera would draw over the screen
    camera_->target = nullptr;
  }
  if (image_) image_->texture = nullptr;
  if (auto factory = RenderTextureFactory::Instance()) factory->Destroy(target_);
}
void SceneRenderer::Render(float seconds) {
  if (!camera_ || !target_) return;
  camera_->SetEnabled(true);
  Renderer::DrawCamera(*camera_);
  // Restarts the countdown: Render(5) followed two seconds later by Render(5) stops the camera at
  // 7, not at 5.
  stop_.Kill();
  auto camera = camera_;
  stop_ = CallLater(seconds, {camera.get(), [camera] { camera->SetEnabled(false); }});
}

void CameraTextureVisitor::OnAfterFrame(float) {
  auto camera = node()->Get<Camera>();
  // A request without RT or camera stays pending, because CopyRTOnce is reset only below.
  if (!CopyRTOnce || !RT || !camera) return;
  CopyRTOnce = false;
  CameraManager::RenderInto(*camera, RT);
}

void SceneRenderer2::Render() {
  if (camera_) camera_->SetEnabled(true);
  if (!image_) return;
  image_->texture = nullptr;
  image_->color = Color{0, 0, 0, 0};
}
SceneRenderer2::~SceneRenderer2() {
  if (!camera_) return;
  camera_->SetEnabled(false);
  if (auto visitor = camera_->node()->Get<CameraTextureVisitor>()) visitor->RT = nullptr;
}
