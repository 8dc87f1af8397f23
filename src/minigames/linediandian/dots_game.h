#pragma once
#include <string_view>
#include <vector>
#include "engine/scene/setting.h"
#include "minigames/common/stroke.h"

namespace LineDianDian {

inline constexpr float kUnit = 192;  // in board units; the next sizes are fractions of it
inline constexpr float kStep = 0.02f * kUnit, kWidth = 0.2f * kUnit, kWall = 0.05f * kUnit;
inline constexpr float kDot = 60, kReach = 0.8f * kDot;  // radius of a dot: as drawn, and within which a line hits it

// The rules of a board with pairs of dots, which the player joins by lines that must not cross. Uses no graphics.
class DotsGame {
 public:
  struct Dot {
    engine::Vec2 at;
    int32_t group = 0;
  };
  struct Line {
    Stroke stroke;
    bool crossed = false;  // it has hit something: it joins its dots, but other lines may cross it
  };
  enum class Move { None, Joined, Won };

  DotsGame(std::vector<Dot> dots, engine::Rect area);
  bool Press(engine::Vec2 at);  // false: there is no dot
  Move DragTo(engine::Vec2 at);
  bool Lift();  // true: the level is lost, because the line has hit something
  void Reset();

  const std::vector<Dot>& Dots() const { return dots_; }
  const Stroke* Drawn() const { return from_ < 0 ? nullptr : &drawn_.stroke; }
  int32_t Group() const { return from_ < 0 ? -1 : dots_[size_t(from_)].group; }  // of the line being drawn
  const Line* LineOf(int32_t group) const { return lines_[size_t(group)] ? &*lines_[size_t(group)] : nullptr; }
  engine::Vec2 Crossing() const { return *crossing_; }  // only valid once the level is lost
  bool Over() const { return over_; }

 private:
  Move StepTo(engine::Vec2 at);
  std::vector<Dot> dots_;
  engine::Rect area_;
  std::vector<std::optional<Line>> lines_;  // by group
  Line drawn_;
  int32_t from_ = -1;
  std::optional<engine::Vec2> crossing_;
  bool over_ = false;
};

// The colour of a pair, from the name of its dots. Red if that names no colour.
engine::Color ColorOf(std::string_view name);

}  // namespace LineDianDian
