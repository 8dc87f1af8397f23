#pragma once
#include <memory>
#include <string>
#include "engine/motion/tween.h"
#include "engine/scene/camera.h"
#include "engine/ui/graphic.h"

namespace CameraManager {

engine::Ref<engine::Camera> MainCamera();  // of the scene
// The camera of all screens; UIRoot says which.
engine::Ref<engine::Camera> UICamera();
void SetUICamera(engine::Ref<engine::Camera> camera);
engine::Ref<engine::Camera> CreateCamera(std::string name);  // stays when the scene changes
void DestroyCamera(engine::Ref<engine::Camera> camera);
void ReRenderAll();  // now, outside of their turn
void RenderInto(engine::Camera& camera, const std::shared_ptr<engine::RenderTarget>& target);  // this once

}  // namespace CameraManager

// On a camera: takes one of its pictures into a target of its own.
class CameraTextureVisitor : public engine::Component {
 public:
  std::shared_ptr<engine::RenderTarget> RT;
  bool CopyRTOnce = false;  // with the next picture; off again afterwards
  void OnAfterFrame(float) override;
};

// Shows what a camera sees on a picture of a screen, for as long as it is asked to.
class SceneRenderer {
 public:
  SceneRenderer(engine::Ref<engine::Camera> camera, engine::Ref<engine::RawImage> image);
  ~SceneRenderer();
  SceneRenderer(const SceneRenderer&) = delete;
  void Render(float seconds);  // of game time; then the last picture stays

 private:
  engine::Ref<engine::Camera> camera_;
  engine::Ref<engine::RawImage> image_;
  std::shared_ptr<engine::RenderTarget> target_;
  engine::Tween stop_;
};

// Keeps a camera running that has a CameraTextureVisitor. Whoever uses it fills the visitor's target and shows it.
class SceneRenderer2 {
 public:
  SceneRenderer2(engine::Ref<engine::Camera> camera, engine::Ref<engine::RawImage> image)
      : camera_(camera), image_(image) {}
  ~SceneRenderer2();
  SceneRenderer2(const SceneRenderer2&) = delete;
  void Render();  // the image is clear until it gets its picture

 private:
  engine::Ref<engine::Camera> camera_;
  engine::Ref<engine::RawImage> image_;
};
