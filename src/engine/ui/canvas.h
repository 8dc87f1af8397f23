#pragma once
#include "engine/draw/drawable.h"
#include "engine/ui/graphic.h"

namespace engine {

class Camera;

inline constexpr float kFaintest = 0.001f;  // a node with this alpha or less is neither drawn nor touched

// What a node and its ancestors decide for everything below.
struct CanvasView {
  float alpha = 1;
  bool interactable = true, touchable = true;
  Rect clip;  // in pixels; empty: not clipped
  uint8_t mask = 0;
  float grey = 0;
};

// Draws the graphics below it. The canvas at the top fills the camera's whole picture and uses the units of the
// reference size. One below another canvas is drawn as a part of it or, if `overrides` is set, in an order of its own.
class Canvas : public Drawable {
 public:
  Setting<bool> overrides{false};
  Setting<int32_t> raised{0};  // the part of its order that comes from the place of its screen among the others
  Setting<Vec2> reference{Vec2{1080, 1920}};
  Setting<float> match{0.5f};  // 0: keeps the reference's width, 1: its height, between: a mix
  Ref<Camera> camera;          // of the top canvas; null: one that sees its layer, preferably "UI Camera"

  bool IsCanvas() const override { return IsTop() || overrides; }
  bool IsTop() const;
  void Paint(Painter& painter) override;
  void OnEnabled() override;
  void OnAfterFrame(float) override;
  float UnitsPerPixel() const { return unitsPerPixel_; }

  static Ref<Camera> CameraOf(const Node& node);  // the one that shows this node
  static Ref<Canvas> Of(const Node& node);        // the nearest one, on this node or above it
  static Ref<Canvas> TopOf(const Node& node);

 private:
  void Fit();
  float unitsPerPixel_ = 1;
  bool seenAsCanvas_ = false;  // IsCanvas() when the drawables below it were last told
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
  Setting<bool> show{true};  // also draws the picture itself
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

CanvasView ViewAt(const Node& node);  // what this node and its ancestors decide for it, without clip and mask

// ScreenToLocal converts a screen point, in pixels, to the node's own space. It returns false if no camera shows the
// node, or if the node is turned exactly edge-on to the camera. WorldToScreen returns the node's position on the
// screen.
bool ScreenToLocal(const Node& node, Vec2 screen, Vec2& local);
Vec2 WorldToScreen(const Node& node);

}  // namespace engine
