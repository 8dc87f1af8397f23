#pragma once
#include <optional>
#include "minigames/oneline/figure.h"

namespace OneLine {

// The player draws a figure without lifting his finger and without drawing a line twice. Knows no pictures.
class OneLineGame {
 public:
  enum class Step { None, Moved, Won, Lost };
  explicit OneLineGame(const Figure& figure) : figure_(figure) { Reset(); }

  void BeginDraw(Pixel at);  // from the nearest point, however far
  Step Draw(Pixel moved);    // what the finger did since the last call; never nothing
  Step Lift();
  void Reset();

  const Figure& Graphic() const { return figure_; }
  bool IsDrawing() const { return !over_ && start_ >= 0; }
  bool IsDrawn(int32_t edge) const { return drawn_[size_t(edge)]; }
  int32_t GetDrawingEdge() const { return edge_; }         // -1: none
  int32_t GetDrawingStartPoint() const { return start_; }  // the last one that was reached
  Pixel Pen() const { return pen_; }
  float Progress() const { return progress_; }  // 0 to 1

 private:
  Step Follow(Pixel moved);
  bool Choose();                                            // false: the finger hasn't left the last point
  int32_t GetNearestUnusedEdgeToPosition(Pixel way) const;  // of a finger that leaves the last point
  bool Left(int32_t point) const;                           // lines that weren't drawn
  bool Near(int32_t point, Pixel at) const;
  const Figure& figure_;
  std::vector<bool> drawn_;
  int32_t start_ = -1, edge_ = -1;
  Pixel pen_, total_;    // total: since the pen moved last
  Pixel finger_, turn_;  // turn: where the finger was nearest to the last point
  float progress_ = 0;
  bool over_ = false;
};

// Goes along the solution, as the order of the lines at each point tells it.
class Walker {
 public:
  // Repeats: until it is back at point 0. Else it ends where no line follows.
  Walker(const Figure& figure, float speed2, bool repeats);
  bool Step(float delta);  // false: it has arrived
  Pixel At() const { return figure_.edges[size_t(edge_)].GetPixelAtIndex(point_, index_); }
  const std::vector<int32_t>& Done() const { return done_; }  // lines
  int32_t Edge() const { return edge_; }
  int32_t Point() const { return point_; }  // where it entered that line

 private:
  const Figure& figure_;
  const float speed2_;
  const bool repeats_;
  std::vector<int32_t> done_;
  int32_t point_ = 0, edge_, index_ = 0;
  float budget_ = 0;  // in squared pixels
};

}  // namespace OneLine
