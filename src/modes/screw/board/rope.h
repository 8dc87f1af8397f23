#pragma once
#include <array>
#include "engine/draw/lines.h"

// A rope or a chain between two screws: it hangs from them, and falls when it is let go.
class Rope : public engine::Component {
 public:
  engine::Ref<engine::LineRenderer> AddLine(int32_t order, float width, engine::Color color);
  void Tie(engine::Ref<engine::Node> from, engine::Ref<engine::Node> to, bool follows);
  void LetGo();
  bool Tied() const { return tied_; }
  void OnPhysics(float step) override;
  void OnFrame(float) override;

 private:
  struct Point {
    engine::Vec2 at, before;
  };
  static constexpr size_t kPoints = 20;
  bool Held(size_t point) const { return tied_ && (point == 0 || point + 1 == kPoints); }
  std::array<Point, kPoints> points_;
  float length_ = 0;  // of each of its pieces
  engine::Ref<engine::Node> from_, to_;
  bool follows_ = false, tied_ = false;
  std::vector<engine::Ref<engine::LineRenderer>> lines_;
};
