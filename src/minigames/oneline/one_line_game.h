#pragma once
#include <optional>
#include "minigames/oneline/figure.h"

namespace OneLine {

// The rules: the player draws a figure without lifting the finger or drawing a line twice. Uses no graphics.
class OneLineGame {
 public:
  enum class Step { None, Moved, Won, Lost };
  explicit OneLineGame(const Figure& figure) : figure_(figure) { Reset(); }

  void BeginDraw(Pixel at);  // starts at the nearest point, however far away
  Step Draw(Pixel moved);    // moved: what the finger did since the last call; not zero
  Step Lift();
  void Reset();

  const Figure& Graphic() const { return figure_; }
  bool IsDrawing() const { return !over_ && start_ >= 0; }
  bool IsDrawn(int32_t edge) const { return drawn_[size_t(edge)]; }
  int32_t GetDrawingEdge() const { return edge_; }         // -1: none
  int32_t GetDrawingStartPoint() const { return start_; }  // the last point that was reached
  Pixel Pen() const { return pen_; }
  float Progress() const { return progress_; }  // 0 to 1

 private:
  Step Follow(Pixel moved);
  bool Choose();                                            // false: the finger is still at the last point
  int32_t GetNearestUnusedEdgeToPosition(Pixel way) const;  // way: of the finger, from the last point
  bool Left(int32_t point) const;                           // true: some of its lines aren't drawn yet
  bool Near(int32_t point, Pixel at) const;
  const Figure& figure_;
  std::vector<bool> drawn_;
  int32_t start_ = -1, edge_ = -1;
  Pixel pen_, total_;    // total: the finger's movement since the pen last moved
  Pixel finger_, turn_;  // turn: where the finger was nearest to the last point
  float progress_ = 0;
  bool over_ = false;
};

// Walks along the solution, which the order of the lines at each point describes.
class Walker {
 public:
  // With `repeats`, it ends when it is back at point 0, otherwise where no line follows. speed2 is in squared pixels
  // per minute.
  Walker(const Figure& figure, float speed2, bool repeats);
  bool Step(float delta);  // false: it has arrived
  Pixel At() const { return figure_.edges[size_t(edge_)].GetPixelAtIndex(point_, index_); }
  const std::vector<int32_t>& Done() const { return done_; }  // lines that it has completed
  int32_t Edge() const { return edge_; }
  int32_t Point() const { return point_; }  // the point where it entered that line

 private:
  const Figure& figure_;
  const float speed2_;
  const bool repeats_;
  std::vector<int32_t> done_;
  int32_t point_ = 0, edge_, index_ = 0;
  float budget_ = 0;  // in squared pixels
};

}  // namespace OneLine
