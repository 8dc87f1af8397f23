#pragma once
#include "engine/ui/button.h"
#include "engine/ui/scroll_view.h"

// Leads the scroll view on its node from child to child. When a finger lets go it comes to rest with a child at its
// start, two buttons turn pages of two children, and texts of children that are only partly in sight fade.
class ScrollViewExtension : public engine::Component {
 public:
  engine::Setting<engine::Ref<engine::Button>> previous, next;
  engine::Setting<int32_t> offset{10};  // between the view's start and the child

  engine::Node* Content() const { return view_ ? view_->Content() : nullptr; }
  int32_t TotalPage() const;
  void ScrollTo(int32_t index, float seconds) { ScrollTo(index, seconds, offset); }
  void ScrollTo(int32_t index, float seconds, int32_t offset);

  void OnCreated() override;
  void OnFrame(float) override;

 private:
  struct Span {
    float low = 0, high = 0;  // along the axis, in the view's space
  };
  Span Of(engine::Node& node) const;
  float Missing(engine::Node& child) const;  // by which the content has to move
  void TurnPage(int32_t by);
  void OnPrevious() { TurnPage(-1); }
  void OnNext() { TurnPage(1); }
  void OnDragEnded(const engine::Touch&) { snaps_ = true; }
  void Snap();
  void FadeEdges() const;

  engine::Ref<engine::ScrollView> view_;
  int axis_ = 0;
  int32_t page_ = 0;
  bool snaps_ = false;
};
