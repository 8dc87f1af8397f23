#pragma once
#include "engine/ui/button.h"
#include "engine/ui/scroll_view.h"

// Moves the scroll view on its node child by child. After a drag it comes to rest with a child at its start. Two
// buttons turn pages of two children. Texts of partly visible children fade.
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
  float Missing(engine::Node& child) const;  // how far the content has to move to bring it to the start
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
