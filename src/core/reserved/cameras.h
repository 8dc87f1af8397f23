#pragma once
#include <memory>
#include <string>
#include "engine/motion/tween.h"
#include "engine/scene/camera.h"
#include "engine/ui/graphic.h"

// Additions to core/scene/cameras.h.
namespace CameraManager {

engine::Ref<engine::Camera> MainCamera();
engine::Ref<engine::Camera> CreateCamera(std::string name);  // survives changes of scene
void DestroyCamera(engine::Ref<engine::Camera> camera);
void ReRenderAll();  // immediately, in addition to the regular drawing
void RenderInto(engine::Camera& camera, const std::shared_ptr<engine::RenderTarget>& target);  // only this once

}  // namespace CameraManager

// Copies one frame of its camera into RT.
class CameraTextureVisitor : public engine::Component {
 public:
  std::shared_ptr<engine::RenderTarget> RT;
  bool CopyRTOnce = false;  // copies the next frame, then resets itself to false
  void OnAfterFrame(float) override;
};

// Shows what a camera sees in a RawImage of a screen.
class SceneRenderer {
 public:
  SceneRenderer(engine::Ref<engine::Camera> camera, engine::Ref<engine::RawImage> image);
  ~SceneRenderer();
  SceneRenderer(const SceneRenderer&) = delete;
  void Render(float seconds);  // for this long, in game time; after that, the last frame stays

 private:
  engine::Ref<engine::Camera> camera_;
  engine::Ref<engine::RawImage> image_;
  std::shared_ptr<engine::RenderTarget> target_;
  engine::Tween stop_;
};

// Keeps a camera with a CameraTextureVisitor running. The caller sets the visitor's target and shows it in the image.
class SceneRenderer2 {
 public:
  SceneRenderer2(engine::Ref<engine::Camera> camera, engine::Ref<engine::RawImage> image)
      : camera_(camera), image_(image) {}
  ~SceneRenderer2();
  SceneRenderer2(const SceneRenderer2&) = delete;
  void Render();  // the image is transparent until it gets its texture

 private:
  engine::Ref<engine::Camera> camera_;
  engine::Ref<engine::RawImage> image_;
};
