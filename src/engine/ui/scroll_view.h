#pragma once
#include "engine/ui/touch.h"
#include "engine/ui/ui_rect.h"

namespace engine {

enum class ScrollKind : uint8_t { Free, Elastic, Clamped };  // beyond the content's ends
bool ParseSetting(std::string_view text, ScrollKind& kind);

// Shows how much of something is seen, and which part. The child "Handle" covers that part.
class Scrollbar : public Component, public TouchHandler {
 public:
  Setting<bool> upright{true};  // from the top down; else from the left
  Setting<float> part{1};       // of the whole that is seen
  Setting<float> value{1};      // 0 at the left and the bottom, 1 at the right and the top
  Event<float> Changed;         // the value, by whomever

  float Value() const { return value; }
  void SetValue(float v);
  float Part() const { return part; }
  void SetPart(float p);
  uint32_t Wants() const override { return kPress | kDrag; }
  void OnPress(const Touch& touch) override { Follow(touch); }
  void OnDrag(const Touch& touch) override { Follow(touch); }
  void OnCreated() override { Show(); }

 private:
  float HandleLength() const;  // a part of the bar
  void Follow(const Touch& touch);
  void Show();
};

// Moves a content larger than itself. The content is the child "Content", or that of the child "Viewport".
class ScrollView : public Component, public TouchHandler {
 public:
  Setting<bool> horizontal{false}, vertical{true};
  Setting<ScrollKind> kind{ScrollKind::Elastic};
  Setting<float> give{1};  // so far it can be pulled beyond its ends at most, a part of the view
  Setting<bool> inertia{true};
  Setting<float> slowing{0.135f};  // what is left of the speed after a second
  Setting<float> wheel{60};        // units a step; 0: the wheel does nothing
  Setting<Ref<Node>> content;
  Setting<Ref<Scrollbar>> across_bar, upright_bar;
  Ref<ScrollView> parent;  // drags along the other axis go there; none: to the next one above

  Event<Vec2> Moved;  // on every move, by whomever, and when view or content got another size: the normalised position
  Event<const Touch&> DragBegun, Dragged, DragEnded;  // told before the view itself moves

  Node* Content() const;  // also while the view still sleeps
  // 0 at the left and the bottom, 1 at the right and the top; beyond them while it is pulled past its end.
  Vec2 Normalized() const;
  void SetNormalized(Vec2 position);
  void ScrollTo(Vec2 anchored);  // the content's anchored position, brought back into range unless it is free
  void Stop() { speed_ = {}; }
  Vec2 Speed() const { return speed_; }
  bool Dragging() const { return dragging_; }
  Vec2 Pull() const { return dragging_ ? Beyond(pulled_) : Vec2(); }  // the finger's way beyond an end

  uint32_t Wants() const override { return kDrag | (*wheel != 0 ? kScroll : 0u); }
  bool OnTouched(const Touch& touch) override;
  void OnDragBegin(const Touch& touch) override;
  void OnDrag(const Touch& touch) override;
  void OnDragEnd(const Touch& touch) override;
  void OnScroll(Vec2 steps) override;
  void OnFrame(float delta) override;
  void OnAfterFrame(float delta) override;
  void OnCreated() override;

 private:
  Vec2 Beyond(Vec2 position) const;  // how far that lies out of range, by axis
  void Put(Vec2 position);
  UIRect* Rectangle() const;
  void Tell();
  void Hold();
  void FollowOthers();
  void Follow(Scrollbar& bar, int axis);
  Vec2 speed_, last_;
  Vec2 finger_, held_, pulled_;           // while it is dragged: where the content is, and would be without an end
  Vec2 told_at_, told_size_, told_view_;  // when a move was last told: of the content, and the view's size
  bool dragging_ = false, passed_on_ = false;
};

}  // namespace engine
