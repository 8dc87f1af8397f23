#pragma once
#include "engine/ui/touch.h"
#include "engine/ui/ui_rect.h"

namespace engine {

enum class ScrollKind : uint8_t { Free, Elastic, Clamped };  // beyond the content's ends
bool ParseSetting(std::string_view text, ScrollKind& kind);

// Moves a content larger than itself. The content is the child "Content", or that of the child "Viewport".
class ScrollView : public Component, public TouchHandler, public SizeListener {
 public:
  Setting<bool> horizontal{false}, vertical{true};
  Setting<ScrollKind> kind{ScrollKind::Elastic};
  Setting<bool> inertia{true};
  Setting<float> slowing{0.135f};  // what is left of the speed after a second
  Setting<float> wheel{60};        // units a step; 0: the wheel does nothing
  Setting<Ref<Node>> content;
  Ref<ScrollView> parent;  // drags across the other axis go there

  Event<Vec2> Moved;                                  // on every move, by whomever: the normalised position
  Event<const Touch&> DragBegun, Dragged, DragEnded;  // told before the view itself moves

  Node* Content() const;
  // 0 at the left and the bottom, 1 at the right and the top; beyond them while it is pulled past its end.
  Vec2 Normalized() const;
  void SetNormalized(Vec2 position);
  void ScrollTo(Vec2 anchored);  // the content's anchored position, brought back into range unless it is free
  void Stop() { speed_ = {}; }
  Vec2 Speed() const { return speed_; }
  bool Dragging() const { return dragging_; }

  uint32_t Wants() const override { return kDrag | kPress | (*wheel != 0 ? kScroll : 0u); }
  void OnPress(const Touch&) override { Stop(); }
  void OnDragBegin(const Touch& touch) override;
  void OnDrag(const Touch& touch) override;
  void OnDragEnd(const Touch& touch) override;
  void OnScroll(Vec2 steps) override;
  void OnFrame(float delta) override;
  void OnCreated() override;
  void OnSized() override {}

 private:
  Vec2 Beyond(Vec2 position) const;  // how far that lies out of range, by axis
  void Put(Vec2 position);
  UIRect* Rectangle() const;
  Vec2 speed_, last_, drag_from_, grip_;
  bool dragging_ = false, passed_on_ = false;
};

}  // namespace engine
