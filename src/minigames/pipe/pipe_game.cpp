#include "minigames/pipe/pipe_game.h"

#include <algorithm>
#include <limits>
#include <utility>

using namespace engine;

namespace Pipe {

void PipeGame::Reset() {
  joined_.assign(connectors_.size(), -1);
  lines_.clear();
  drawn_.reset();
  over_ = false;
}
int32_t PipeGame::ConnectorAt(Vec2 place, float rim) const {
  int32_t nearest = -1;
  float least = std::numeric_limits<float>::max();
  for (size_t i = 0; i < connectors_.size(); ++i)
    if (const float away = (connectors_[i].center - place).Length(); away < std::min(least, connectors_[i].reach + rim))
      least = away, nearest = int32_t(i);
  return nearest;
}

bool PipeGame::Press(Vec2 at) {
  if (over_ || !area_.Contains(at)) return false;
  const int32_t on = ConnectorAt(at);
  if (on >= 0 && !IsFree(on)) return false;
  drawn_ = Line{.from = on};
  drawn_->stroke.points = {on >= 0 ? connectors_[size_t(on)].center : at, at};
  return true;
}
PipeGame::Move PipeGame::DragTo(Vec2 at) {
  if (over_ || !drawn_) return Move::None;
  auto& stroke = drawn_->stroke;
  const size_t before = stroke.points.size();
  stroke.GoTo({std::clamp(at.x, area_.x, area_.x + area_.width), std::clamp(at.y, area_.y, area_.y + area_.height)},
              kStep);
  if (drawn_->from < 0) return Move::None;
  // A quick finger may run over a connector between two frames.
  int32_t on = ConnectorAt(at);
  for (size_t i = before; i < stroke.points.size() && (on < 0 || on == drawn_->from); ++i) {
    on = ConnectorAt(stroke.points[i]);
    if (on >= 0 && on != drawn_->from) stroke.points.resize(i + 1);
  }
  for (auto& line : lines_)
    if (!drawn_->crossing) drawn_->crossing = stroke.Meets(line.stroke, kWidth, before);
  if (on < 0 || on == drawn_->from) return Move::None;
  if (!IsFree(on)) return drawn_.reset(), Move::Refused;

  stroke.points.push_back(connectors_[size_t(on)].center);
  drawn_->to = on;
  Connect(drawn_->from, on);
  lines_.push_back(*std::exchange(drawn_, std::nullopt));
  const bool crossed = std::ranges::any_of(lines_, [](auto& line) { return bool(line.crossing); });
  if (!crossed && IsAllConnect()) return over_ = true, Move::Won;
  if (!crossed && HasChance()) return Move::Joined;
  over_ = true;
  return Move::Failed;
}
PipeGame::Move PipeGame::Lift() {
  const int32_t on = drawn_ ? ConnectorAt(drawn_->stroke.points.back(), kWidth / 2) : -1;
  const Move move = on >= 0 && IsFree(on) ? DragTo(connectors_[size_t(on)].center) : Move::None;
  drawn_.reset();
  return move;
}
Vec2 PipeGame::FailPos() const {
  for (auto& line : lines_)
    if (line.crossing) return *line.crossing;
  return lines_.empty() ? Vec2() : lines_.back().stroke.Middle();
}

void PipeGame::Connect(int32_t a, int32_t b) {
  joined_[size_t(a)] = b;
  joined_[size_t(b)] = a;
}
std::vector<int32_t> PipeGame::Neighbours(int32_t connector) const {
  std::vector<int32_t> others;
  for (size_t i = 0; i < connectors_.size(); ++i)
    if (int32_t(i) != connector && connectors_[i].piece == connectors_[size_t(connector)].piece)
      others.push_back(int32_t(i));
  if (!IsFree(connector)) others.push_back(joined_[size_t(connector)]);
  return others;
}
std::vector<int32_t> PipeGame::Flow() const {
  std::vector<int32_t> away(connectors_.size(), -1), queue;
  for (size_t i = 0; i < connectors_.size(); ++i)
    if (connectors_[i].type == ConnectorType::Start) away[i] = 0, queue.push_back(int32_t(i));
  for (size_t i = 0; i < queue.size(); ++i)
    for (int32_t next : Neighbours(queue[i]))
      if (away[size_t(next)] < 0) away[size_t(next)] = away[size_t(queue[i])] + 1, queue.push_back(next);
  return away;
}
bool PipeGame::IsAllConnect() const {
  const auto away = Flow();
  for (size_t i = 0; i < connectors_.size(); ++i)
    if (connectors_[i].type == ConnectorType::End && away[i] < 0) return false;
  return true;
}

bool PipeGame::HasChance() const {
  bool freeStart = false;
  for (size_t i = 0; i < connectors_.size(); ++i) {
    const auto type = connectors_[i].type;
    if (type == ConnectorType::Normal) continue;
    freeStart |= type == ConnectorType::Start && IsFree(int32_t(i));
    for (int32_t other : Neighbours(int32_t(i)))
      if (connectors_[size_t(other)].type == type) return false;
  }
  for (size_t i = 0; i < connectors_.size(); ++i) {
    std::vector<bool> seen(connectors_.size());
    if (connectors_[i].type == ConnectorType::End && !FindChance(int32_t(i), seen, freeStart)) return false;
  }
  return true;
}
// Follows the water backwards, along lines and through pieces. Returns true if that leads to a start, or to an opening
// from which a line could still lead to one.
bool PipeGame::FindChance(int32_t connector, std::vector<bool>& seen, bool freeStart) const {
  const auto& from = connectors_[size_t(connector)];
  if (from.type == ConnectorType::Start) return true;
  std::vector<int32_t> ways{connector};
  if (from.type == ConnectorType::Normal) {
    ways = Neighbours(connector);
    std::erase_if(ways, [&](int32_t way) { return connectors_[size_t(way)].piece != from.piece; });
  }
  for (int32_t way : ways) {
    if (!IsFree(way)) {
      const int32_t next = joined_[size_t(way)];
      if (seen[size_t(next)]) return false;
      seen[size_t(next)] = true;
      if (FindChance(next, seen, freeStart)) return true;
      continue;
    }
    if (freeStart) return true;
    for (size_t i = 0; i < connectors_.size(); ++i) {
      if (connectors_[i].type != ConnectorType::Normal || !IsFree(int32_t(i)) || seen[i]) continue;
      if (from.type == ConnectorType::Normal && connectors_[i].piece == from.piece) continue;
      seen[i] = true;
      if (FindChance(int32_t(i), seen, freeStart)) return true;
    }
  }
  return false;
}

}  // namespace Pipe
