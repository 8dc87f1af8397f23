#pragma once
#include "engine/draw/drawable.h"
#include "engine/ui/graphic.h"

namespace engine {

class Camera;

inline constexpr float kFaintest = 0.001f;  // of alpha: less is neither drawn nor touched

// What a node and those above it decide for everything below.
struct CanvasView {
  float alpha = 1;
  bool interactable = true, touchable = true;
  Rect clip;  // in pixels; empty: none
  uint8_t mask = 0;
  float grey = 0;
};

// Holds a screen's graphics. The one at the top takes the camera's whole picture, in units of the reference size; one
// below another is drawn with it, or on its own order when it overrides.
class Canvas : public Drawable {
 public:
  Setting<bool> overrides{false};
  Setting<int32_t> raised{0};  // how much of its order comes from the place of its screen among the others
  Setting<Vec2> reference{Vec2{1080, 1920}};
  Setting<float> match{0.5f};  // 0: the width stays, 1: the height
  Ref<Camera> camera;          // of the top one; none: the one named "UI Camera", else any

  bool IsCanvas() const override { return IsTop() || overrides; }
  bool IsTop() const;
  void Paint(Painter& painter) override;
  void OnEnabled() override;
  void OnAfterFrame(float) override;
  float UnitsPerPixel() const { return units_per_pixel_; }

  static Ref<Camera> CameraOf(const Node& node);  // that shows this node
  static Ref<Canvas> Of(const Node& node);        // the nearest above it
  static Ref<Canvas> TopOf(const Node& node);

 private:
  void Fit();
  float units_per_pixel_ = 1;
  bool seen_as_canvas_ = false;  // by what is drawn below it
};

// Fades a whole branch, or keeps touches from it.
class CanvasGroup : public Component {
 public:
  Setting<float> alpha{1};
  Setting<bool> interactable{true};  // off: buttons look the same and do nothing
  Setting<bool> touchable{true};     // off: touches go through
  float Alpha() const { return alpha; }
  void SetAlpha(float a) { alpha = a; }
};

// Shows the children only within the rectangle.
class RectMask : public Component {};
// Shows the children only where this node's own picture is.
class Mask : public Component {
 public:
  Setting<bool> show{true};  // the picture itself
};
// Keeps its rectangle out of notches and round corners.
class SafeArea : public Component {
 public:
  Setting<bool> sides{true}, top{true}, bottom{true};
  void OnEnabled() override { Fit(); }
  void OnFrame(float) override { Fit(); }

 private:
  void Fit();
  Rect seen_;
};

CanvasView ViewAt(const Node& node);  // what those above decide for this one

// Between points of the screen, in pixels, and a rectangle's own space.
bool ScreenToLocal(const Node& node, Vec2 screen, Vec2& local);
Vec2 WorldToScreen(const Node& node);

}  // namespace engine
