#include "engine/ui/canvas.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/platform/platform.h"
#include "engine/scene/camera.h"
#include "engine/ui/button.h"

namespace engine {

GAME_COMPONENT(Canvas);
GAME_COMPONENT(CanvasGroup);
GAME_COMPONENT(RectMask);
GAME_COMPONENT(Mask);
GAME_COMPONENT(SafeArea);

bool Canvas::IsTop() const { return !canvas_ && !(node()->Parent() && node()->Parent()->GetAbove<Canvas>()); }
Ref<Canvas> Canvas::Of(const Node& node) { return node.GetAbove<Canvas>(); }
Ref<Canvas> Canvas::TopOf(const Node& node) {
  Ref<Canvas> top;
  for (const Node* at = &node; at; at = at->Parent())
    if (auto canvas = at->Get<Canvas>()) top = canvas;
  return top;
}
Ref<Camera> Canvas::CameraOf(const Node& node) {
  if (auto top = TopOf(node); top && top->camera) return top->camera;
  Ref<Camera> any;
  for (Camera* c : Camera::All()) {
    if (!(uint32_t(*c->layers) >> (node.Layer() & 31) & 1)) continue;
    if (c->node()->Name() == "UI Camera") return c;
    any = c;
  }
  return any;
}

void Canvas::OnEnabled() {
  Drawable::OnEnabled();
  Fit();
}
void Canvas::OnAfterFrame(float) {
  Fit();
  // If this has become a canvas of its own, or no longer is one, the drawables below have to look up theirs again.
  if (seenAsCanvas_ == IsCanvas()) return;
  seenAsCanvas_ = IsCanvas();
  std::vector<Ref<Drawable>> below;
  node()->CollectBelow(below);
  for (auto& drawable : below) drawable->OnParentChanged();
}

// Makes the canvas fill the camera's picture, and the UI camera see exactly the canvas, whose units are world units.
void Canvas::Fit() {
  if (!IsTop()) return;
  auto shownBy = CameraOf(*node());
  Vec2 pixels = shownBy ? shownBy->TargetSize() : ScreenSize();
  if (pixels.x <= 0 || pixels.y <= 0) return;
  Vec2 wanted = *reference;
  float across = std::log2(pixels.x / wanted.x), up = std::log2(pixels.y / wanted.y);
  float scale = std::exp2(Lerp(across, up, *match));
  unitsPerPixel_ = 1 / scale;
  Vec2 size = pixels / scale;
  UIRect& rect = RectOf(node());
  if (rect.SizeDelta() != size) rect.Set({0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, rect.AnchoredPosition(), size);
  if (shownBy && *shownBy->orthographic && shownBy->node()->Name() == "UI Camera") shownBy->half_height = size.y / 2;
}

namespace {

constexpr float kDisabledGrey = 1;

Rect Intersection(Rect a, Rect b) {
  if (a.width <= 0) return b;
  float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
  return {x, y, std::max(std::min(a.Right(), b.Right()) - x, 0.001f), std::max(std::min(a.Top(), b.Top()) - y, 0.001f)};
}
void GreyIfDisabled(const Component& component, CanvasView& view) {
  const auto* button = &component.Kind() == &kComponentKind<Button> ? static_cast<const Button*>(&component)
                                                                    : dynamic_cast<const Button*>(&component);
  if (button && !*button->interactable) view.grey = kDisabledGrey;
}
void Enter(const Node& node, CanvasView& view) {
  for (auto& c : node.Components())
    if (c->Kind().takesTouches) {
      GreyIfDisabled(*c, view);
    } else if (auto* group = dynamic_cast<CanvasGroup*>(c.get()); group && group->Enabled()) {
      view.alpha *= *group->alpha;
      view.interactable &= *group->interactable;
      view.touchable &= *group->touchable;
    }
}

class Walk {
 public:
  explicit Walk(Painter& painter) : painter_(painter) {}
  void Show(const Node& node, CanvasView view) {
    // One pass over the components finds everything that matters. Looking up each class would take longer than drawing.
    const Mask* mask = nullptr;
    const Graphic* own = nullptr;
    bool clips = false;
    for (auto& c : node.Components()) {
      if (!c->Running()) continue;
      const ComponentKind* kind = &c->Kind();
      if (kind == &kComponentKind<UIRect>) continue;
      if (kind == &kComponentKind<CanvasGroup>)
        view.alpha *= *static_cast<const CanvasGroup*>(c.get())->alpha;
      else if (kind == &kComponentKind<RectMask>)
        clips = true;
      else if (kind == &kComponentKind<Mask>)
        mask = static_cast<const Mask*>(c.get());
      else if (kind->graphic)
        own = static_cast<const Graphic*>(c.get());
      else if (kind->takesTouches)
        GreyIfDisabled(*c, view);
      else if (kind == &kComponentKind<Canvas> && depth_ > 0 && *static_cast<const Canvas*>(c.get())->overrides)
        return;  // drawn separately, in its own order
    }
    if (view.alpha <= kFaintest) return;
    if (own && (!mask || *mask->show)) Paint(*own, painter_, view);
    if (clips && node.Rectangle()) view.clip = Intersection(view.clip, PixelsOf(*node.Rectangle()));
    if (mask && own) {
      MaskPainter raise(painter_, true), lower(painter_, false);
      Paint(*own, raise, view);
      ++view.mask;
      Children(node, view);
      --view.mask;
      Paint(*own, lower, view);
      return;
    }
    Children(node, view);
  }

 private:
  // Adds what a graphic paints to the mask, or removes it from there, instead of drawing it.
  class MaskPainter : public Painter {
   public:
    MaskPainter(Painter& to, bool raise) : to_(to), raise_(raise) {}
    void Triangles(const DrawState& s, std::span<const Vertex> v, std::span<const uint16_t> i) override {
      to_.Mask(s, v, i, raise_);
    }
    void Mask(const DrawState&, std::span<const Vertex>, std::span<const uint16_t>, bool) override {}
    Vec2 ToPixels(Vec3 world) const override { return to_.ToPixels(world); }

   private:
    Painter& to_;
    bool raise_;
  };
  static void Paint(const Graphic& graphic, Painter& painter, const CanvasView& view) {
    DrawState state;
    state.material = graphic.material.get();
    state.clip = view.clip;
    state.mask = view.mask;
    state.grey = view.grey;
    graphic.Paint(painter, state, Color{1, 1, 1, view.alpha});
  }
  void Children(const Node& node, const CanvasView& view) {
    ++depth_;
    for (auto& child : node.Children())
      if (child->ActiveSelf()) Show(*child, view);
    --depth_;
  }
  Rect PixelsOf(const UIRect& rect) const {
    Vec3 corners[4];
    rect.WorldCorners(corners);
    Vec2 low = painter_.ToPixels(corners[0]), high = low;
    for (Vec3 c : corners) {
      Vec2 p = painter_.ToPixels(c);
      low = {std::min(low.x, p.x), std::min(low.y, p.y)};
      high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
  }
  Painter& painter_;
  int depth_ = 0;
};

}  // namespace

void Canvas::Paint(Painter& painter) {
  if (!IsCanvas()) return;
  CanvasView view;
  if (node()->Parent()) view = ViewAt(*node()->Parent());
  view.clip = {};
  Walk(painter).Show(*node(), view);
}

CanvasView ViewAt(const Node& node) {
  CanvasView view;
  for (const Node* at = &node; at; at = at->Parent()) Enter(*at, view);
  return view;
}

void SafeArea::Fit() {
  const Rect safe = Platform::Get().safeArea;
  if (std::exchange(seen_, safe) == safe) return;
  const Vec2 low{sides ? safe.x : 0, bottom ? safe.y : 0}, high{sides ? safe.Right() : 1, top ? safe.Top() : 1};
  RectOf(node()).Set(low, high, {0.5f, 0.5f}, {}, {});
}

bool ScreenToLocal(const Node& node, Vec2 screen, Vec2& local) {
  auto camera = Canvas::CameraOf(node);
  if (!camera) return false;
  Vec3 from, direction;
  camera->ScreenRay(screen, from, direction);
  Mat4 back = node.World().Inverse();
  Vec3 start = back.Point(from), way = back.Direction(direction);
  if (way.z == 0) return false;
  local = (start - way * (start.z / way.z)).xy();
  return true;
}
Vec2 WorldToScreen(const Node& node) {
  auto camera = Canvas::CameraOf(node);
  return camera ? camera->WorldToScreen(node.WorldPosition()).xy() : Vec2();
}

}  // namespace engine
