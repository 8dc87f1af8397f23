#pragma once
#include <memory>
#include <vector>
#include "engine/scene/node.h"

namespace engine {

class RenderTarget;

// Looks along the z axis of its node. Cameras draw in the order of their depth, the lowest first.
class Camera : public Component {
 public:
  Setting<bool> orthographic{true};
  Setting<float> half_height{9.6f};  // orthographic: half the visible height, in world units
  Setting<float> field_of_view{60};  // perspective: vertical, in degrees
  Setting<float> nearest{0.3f}, farthest{1000};
  Setting<float> depth{0};
  Setting<int32_t> layers{-1};  // the layers it sees, one bit each
  Setting<bool> clears{true};
  Setting<Color> background{Color::Hex(0x2A1038)};
  Rect viewport{0, 0, 1, 1};             // as fractions of the target; may lie partly outside of it
  std::shared_ptr<RenderTarget> target;  // null: the window

  Vec2 TargetSize() const;  // in pixels
  Mat4 View() const;
  Mat4 Projection() const;

  // Screen points are pixels from the lower left corner; z is the distance from the camera.
  Vec3 WorldToScreen(Vec3 world) const;
  Vec3 ScreenToWorld(Vec3 screen) const;
  void ScreenRay(Vec2 screen, Vec3& from, Vec3& direction) const;

  static Ref<Camera> Main();                 // the first running one on a node called "Main Camera"
  static const std::vector<Camera*>& All();  // those that are running, by depth
  void OnEnabled() override;
  void OnDisabled() override;
};

// The current size of the window in pixels or, without a window, of the picture that is drawn instead. Touches, cameras
// and canvases use these pixels, even if the game is rendered with fewer.
Vec2 ScreenSize();
void SetScreenSize(Vec2 pixels);
// Screens are designed for 1080 by 1920 units. This is the number of pixels per unit at which they just fit the window.
float ScreenUnit();

}  // namespace engine
