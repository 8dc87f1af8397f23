#include "minigames/oneline/one_line_game.h"

#include <algorithm>
#include <cstdlib>

using namespace engine;

namespace OneLine {

constexpr int32_t kSnap = 10;    // pixels; anything nearer counts as being at the point
constexpr int32_t kStride = 24;  // pixels; longer movements of a finger are divided
constexpr int32_t kSure = 60;    // pixels from a turn; beyond them, the choice of a line is final
constexpr int32_t kSample = 11;  // pixels; a line's direction is measured at least this far from its point

void OneLineGame::Reset() {
  drawn_.assign(figure_.edges.size(), false);
  start_ = edge_ = -1;
  total_ = {};
  progress_ = 0;
  over_ = false;
}
bool OneLineGame::Near(int32_t point, Pixel at) const {
  return (figure_.Point(point).Position - at).sqrMagnitude() <= kSnap * kSnap;
}
bool OneLineGame::Left(int32_t point) const {
  return std::ranges::any_of(figure_.Point(point).Edges, [&](int32_t edge) { return !IsDrawn(edge); });
}

void OneLineGame::BeginDraw(Pixel at) {
  if (over_ || IsDrawing()) return;
  start_ = figure_.GetNearestPoint(at);
  pen_ = finger_ = turn_ = figure_.Point(start_).Position;
}
OneLineGame::Step OneLineGame::Lift() {
  if (!IsDrawing()) return Step::None;
  over_ = true;
  return Step::Lost;
}
int32_t OneLineGame::GetNearestUnusedEdgeToPosition(Pixel way) const {
  const auto direction = [](Pixel to) { return Normalized(Vec3(to.Vec())); };
  const auto far = std::max(kSample, int32_t(way.Vec().Length()));
  int32_t best = -1;
  float highest = -3.4028235e38f;
  for (int32_t index : figure_.Point(start_).Edges) {
    if (IsDrawn(index)) continue;
    auto& edge = figure_.edges[size_t(index)];
    const Pixel sample = edge.GetPixelAtIndex(start_, std::min(int32_t(edge.path.size()) - 1, far));
    const float score = Dot(direction(way), direction(sample - figure_.Point(start_).Position));
    if (score > highest) highest = score, best = index;
  }
  return best;
}
OneLineGame::Step OneLineGame::Draw(Pixel moved) {
  // Follow a quick finger in small parts. Otherwise it would cut corners.
  const int32_t parts = 1 + std::max(std::abs(moved.x), std::abs(moved.y)) / kStride;
  Step all = Step::None;
  for (int32_t i = 0; i < parts && (all == Step::None || all == Step::Moved); ++i) {
    const Pixel from{moved.x * i / parts, moved.y * i / parts},
        to{moved.x * (i + 1) / parts, moved.y * (i + 1) / parts};
    if (const Step step = Follow(to - from); step != Step::None) all = step;
  }
  return all;
}
// The pen runs ahead of the finger, so it waits for the finger at each point. Which line the player means is then
// decided by the direction of the finger, seen from where it came nearest to the point.
bool OneLineGame::Choose() {
  const Pixel from = figure_.Point(start_).Position;
  if (edge_ < 0 && (finger_ - from).sqrMagnitude() < (turn_ - from).sqrMagnitude()) turn_ = finger_;
  const Pixel way = finger_ - turn_;
  const bool sure = way.sqrMagnitude() > kSure * kSure, left = way.sqrMagnitude() > kSnap * kSnap;
  if (edge_ < 0 ? !left : sure) return edge_ >= 0;
  if (const int32_t meant = GetNearestUnusedEdgeToPosition(way); meant != edge_) {
    edge_ = meant;
    pen_ = from;
    total_ = way;
  }
  return edge_ >= 0;
}
OneLineGame::Step OneLineGame::Follow(Pixel moved) {
  if (!IsDrawing()) return Step::None;
  total_ = total_ + moved;
  finger_ = finger_ + moved;
  if (!Choose()) return Step::None;
  auto& edge = figure_.edges[size_t(edge_)];
  const int32_t start = start_, index = edge_, end = edge.GetEndPoint(start);
  Pixel target = edge.GetBestOffsetPositionOnPath(pen_, total_);
  if (target == pen_) return Step::None;
  bool finished = false;
  if (Near(start, target)) {
    target = figure_.Point(start).Position;
    edge_ = -1;
    turn_ = finger_;
  } else if (Near(end, target)) {
    target = figure_.Point(end).Position;
    finished = drawn_[size_t(edge_)] = true;
    start_ = end;
    edge_ = -1;
    turn_ = finger_;
  }
  pen_ = target;
  total_ = {};
  int32_t done = edge.GetPixelIndex(start, target) + 1;
  for (size_t i = 0; i < drawn_.size(); ++i)
    if (drawn_[i] && int32_t(i) != index) done += int32_t(figure_.edges[i].path.size()) - 1;
  progress_ = float(done) / float(figure_.length);
  if (!finished) return Step::Moved;
  if (std::ranges::find(drawn_, false) == drawn_.end()) return over_ = true, Step::Won;
  return Left(end) ? Step::Moved : Lift();
}

Walker::Walker(const Figure& figure, float speed2, bool repeats)
    : figure_(figure), speed2_(speed2), repeats_(repeats), edge_(figure.Point(0).Edges[0]) {}
bool Walker::Step(float delta) {
  budget_ += delta * speed2_ / 60;
  for (;;) {
    auto& edge = figure_.edges[size_t(edge_)];
    if (index_ + 1 < int32_t(edge.path.size())) {
      const Pixel here = At(), next = edge.GetPixelAtIndex(point_, index_ + 1);
      const auto step = float((next - here).sqrMagnitude());
      if (budget_ < step) return true;
      budget_ -= step;
      ++index_;
      continue;
    }
    const int32_t end = edge.GetEndPoint(point_);
    auto& ways = figure_.Point(end).Edges;
    const auto arrived = std::ranges::find(ways, edge_);
    if ((repeats_ && end == 0) || arrived == ways.end() || arrived + 1 == ways.end()) return false;
    done_.push_back(edge_);
    point_ = end;
    edge_ = arrived[1];
    index_ = 0;
  }
}

}  // namespace OneLine
