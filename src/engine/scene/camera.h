#pragma once
#include <memory>
#include <vector>
#include "engine/scene/node.h"

namespace engine {

class RenderTarget;

// Looks along the node's z. Cameras draw by depth, the lowest first.
class Camera : public Component {
 public:
  Setting<bool> orthographic{true};
  Setting<float> half_height{9.6f};  // orthographic: half of what is seen, in the world's units
  Setting<float> field_of_view{60};  // perspective: vertical, in degrees
  Setting<float> nearest{0.3f}, farthest{1000};
  Setting<float> depth{0};
  Setting<int32_t> layers{-1};  // one bit a layer
  Setting<bool> clears{true};
  Setting<Color> background{Color::Hex(0x2A1038)};
  Rect viewport{0, 0, 1, 1};             // parts of the target; may lie partly outside of it
  std::shared_ptr<RenderTarget> target;  // none: the window

  Vec2 TargetSize() const;  // in pixels
  Mat4 View() const;
  Mat4 Projection() const;

  // Screen points are pixels from the lower left corner; z is the distance from the camera.
  Vec3 WorldToScreen(Vec3 world) const;
  Vec3 ScreenToWorld(Vec3 screen) const;
  void ScreenRay(Vec2 screen, Vec3& from, Vec3& direction) const;

  static Ref<Camera> Main();                 // the first enabled one with the name "Main Camera"
  static const std::vector<Camera*>& All();  // those that are running, by depth
  void OnEnabled() override;
  void OnDisabled() override;
};

// The window's size in pixels as it is now, or that of the picture which stands for it. Touches, cameras and canvases
// count in these, also where fewer are drawn.
Vec2 ScreenSize();
void SetScreenSize(Vec2 pixels);
// Pixels for a unit of the 1080 by 1920 that screens are drawn for: as large as that fits, also in a wide window.
float ScreenUnit();

}  // namespace engine
