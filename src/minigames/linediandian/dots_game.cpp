#include "minigames/linediandian/dots_game.h"

#include <algorithm>

using namespace engine;

namespace LineDianDian {

DotsGame::DotsGame(std::vector<Dot> dots, Rect area) : dots_(std::move(dots)), area_(area) {
  int32_t groups = 0;
  for (auto& dot : dots_) groups = std::max(groups, dot.group + 1);
  lines_.resize(size_t(groups));
}
void DotsGame::Reset() {
  for (auto& line : lines_) line.reset();
  from_ = -1;
  crossing_.reset();
  over_ = false;
}

bool DotsGame::Press(Vec2 at) {
  if (over_) return false;
  from_ = -1;
  float reach = kDot * 1.25f;
  for (size_t i = 0; i < dots_.size(); ++i)
    if (const float away = (dots_[i].at - at).Length(); away < reach) reach = away, from_ = int32_t(i);
  if (from_ < 0) return false;
  crossing_.reset();
  lines_[size_t(Group())].reset();
  drawn_ = {.stroke = {{dots_[size_t(from_)].at}}};
  return true;
}
// Moves in small steps, so that a quick finger doesn't jump over anything.
DotsGame::Move DotsGame::DragTo(Vec2 at) {
  if (over_ || from_ < 0) return Move::None;
  at = {std::clamp(at.x, area_.x, area_.Right()), std::clamp(at.y, area_.y, area_.Top())};
  const Vec2 start = drawn_.stroke.points.back(), way = at - start;
  const int steps = std::max(1, int(way.Length() / (kReach / 3)));
  for (int i = 1; i <= steps; ++i)
    if (const Move move = StepTo(start + way * (float(i) / float(steps))); move != Move::None) return move;
  return Move::None;
}
DotsGame::Move DotsGame::StepTo(Vec2 at) {
  auto& points = drawn_.stroke.points;
  if ((at - points.back()).Length() < kStep) return Move::None;
  points.push_back(at);
  for (auto& line : lines_)
    if (line && !line->crossed && !crossing_) crossing_ = drawn_.stroke.Meets(line->stroke, kWall, points.size() - 1);
  for (size_t i = 0; i < dots_.size(); ++i) {
    const bool meant = dots_[i].group == Group();  // the other dot of the pair is reached as soon as the rims touch
    if (int32_t(i) == from_ || (dots_[i].at - at).Length() > (meant ? kDot + kWidth / 2 : kReach)) continue;
    if (!meant) {
      if (!crossing_) crossing_ = dots_[i].at;
      continue;
    }
    points.push_back(dots_[i].at);
    drawn_.crossed = bool(crossing_);
    lines_[size_t(Group())] = std::move(drawn_);
    from_ = -1;
    over_ = !crossing_ && std::ranges::all_of(lines_, [](auto& line) { return bool(line); });
    return over_ ? Move::Won : Move::Joined;
  }
  return Move::None;
}
bool DotsGame::Lift() {
  from_ = -1;
  if (over_ || !crossing_) return false;
  return over_ = true;
}

Color ColorOf(std::string_view name) {
  constexpr struct {
    std::string_view name;
    uint32_t color;
  } kColors[] = {{"lakeblue", 0x03B7D0}, {"blue", 0x0047BA},   {"pink", 0xFA00A4},  {"purple", 0x9B00D7},
                 {"orange", 0xD46202},   {"yellow", 0xCED304}, {"green", 0x03BA00}, {"red", 0xCF0008}};
  for (auto& known : kColors)
    if (name.find(known.name) != name.npos) return Color::Hex(known.color);
  return {1, 0, 0, 1};
}

}  // namespace LineDianDian
