#pragma once
#include "engine/ui/touch.h"
#include "engine/ui/ui_rect.h"

namespace engine {

enum class ScrollKind : uint8_t { Free, Elastic, Clamped };  // beyond the content's ends: goes on, springs back, stops
bool ParseSetting(std::string_view text, ScrollKind& kind);

// Shows which part of the content is visible, and how much: the child "Handle" covers that part of the bar.
class Scrollbar : public Component, public TouchHandler {
 public:
  Setting<bool> upright{true};  // vertical; else horizontal
  Setting<float> part{1};       // the fraction of the content that is visible
  Setting<float> value{1};      // 0 at the left and the bottom, 1 at the right and the top
  Event<float> Changed;         // the new value, whoever has changed it

  float Value() const { return value; }
  void SetValue(float v);
  float Part() const { return part; }
  void SetPart(float p);
  uint32_t Wants() const override { return kPress | kDrag; }
  void OnPress(const Touch& touch) override { Follow(touch); }
  void OnDrag(const Touch& touch) override { Follow(touch); }
  void OnCreated() override { Show(); }

 private:
  float HandleLength() const;  // as a fraction of the bar
  void Follow(const Touch& touch);
  void Show();
};

// Scrolls a node that is larger than itself: `content` or, by default, the one at "Viewport/Content" or "Content".
class ScrollView : public Component, public TouchHandler {
 public:
  Setting<bool> horizontal{false}, vertical{true};
  Setting<ScrollKind> kind{ScrollKind::Elastic};
  Setting<float> give{1};  // how far elastic content can be pulled beyond its ends, as a fraction of the view
  Setting<bool> inertia{true};
  Setting<float> slowing{0.135f};  // the fraction of the speed that is left after a second
  Setting<float> wheel{60};        // units per step; 0: the mouse wheel does nothing
  Setting<Ref<Node>> content;
  Setting<Ref<Scrollbar>> across_bar, upright_bar;
  Ref<ScrollView> parent;  // gets drags along the other axis; null: the next one above

  Event<Vec2> Moved;  // sends Normalized() on every move, whatever its cause, and when the view or content is resized
  Event<const Touch&> DragBegun, Dragged, DragEnded;  // called before the view itself moves

  Node* Content() const;  // works even before the view is active
  // 0 at the left and the bottom, 1 at the right and the top; less or more while it is pulled beyond an end.
  Vec2 Normalized() const;
  void SetNormalized(Vec2 position);
  void ScrollTo(Vec2 anchored);  // moves the content to this anchored position, within its ends unless kind is Free
  void Stop() { speed_ = {}; }
  Vec2 Speed() const { return speed_; }
  bool Dragging() const { return dragging_; }
  Vec2 Pull() const { return dragging_ ? Beyond(pulled_) : Vec2(); }  // how far the finger has pulled beyond an end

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
  Vec2 Beyond(Vec2 position) const;  // how far this position is out of range, on each axis
  void Put(Vec2 position);
  UIRect* Rectangle() const;
  void ReportChange();
  void Hold();
  void FollowOthers();
  void Follow(Scrollbar& bar, int axis);
  Vec2 speed_, last_;
  Vec2 finger_, held_, pulled_;  // during a drag: the finger, the content, and where that would be if it had no ends
  // At the last Moved event: the content's position and size, the view's size
  Vec2 reportedAt_, reportedSize_, reportedView_;
  bool dragging_ = false, passedOn_ = false;
};

}  // namespace engine
