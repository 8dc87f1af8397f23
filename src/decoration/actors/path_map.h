#pragma once
#include <map>
#include <optional>
#include <vector>
#include "config/rows/decoration.h"
#include "core/enums/decoration_life.h"
#include "engine/scene/math.h"

class DecoMovable;

// A place where people and vehicles may stop or turn.
struct PathPoint {
  const TableNpcPoint* config = nullptr;
  engine::Vec2 position;
  bool unlocked = false;
  const DecoMovable* reservedBy = nullptr;  // the one on its way there
  int32_t occupants = 0;
  double nextOpen = 0;  // game time; where passers-by start: seconds that the town has been visible

  PointType Type() const { return PointType(config->pointType); }
  bool IsDoor() const { return Type() == PointType::InOutRestaurant || Type() == PointType::InOutBus; }
  bool IsOpenHouse() const { return Type() == PointType::InOutRestaurant && unlocked; }
  bool StayAvailable() const { return occupants == 0; }
  // For places where passers-by start: the seconds until the next ones come, and how many. Both depend on the stage of
  // the town. nullopt: none start here.
  std::optional<int32_t> WanderPause(int32_t tier, int32_t stage) const;
  int32_t SpawnCount(int32_t stage) const;
  bool ReachAvailable(const DecoMovable& who) const;
};

// A way between two places, straight or curved, with one or two control points. Walkers and bikes use it in both
// directions.
struct PathSegment {
  PathPoint *p1 = nullptr, *p2 = nullptr;
  std::optional<engine::Vec2> cp1, cp2;
  engine::Vec2 At(float part, bool reverse) const;  // 0: its start, 1: its end
  // Returns the direction of the way at this part: the derivative of At().
  engine::Vec2 Ahead(float part, bool reverse) const;
};

enum class Traveller : uint8_t { Walker, Car, Bike, Wanderer };

// The places in the town, from the table of waypoints, and the ways between them.
class PathMap {
 public:
  PathMap();
  std::map<int32_t, PathPoint>& Points() { return points_; }
  PathPoint* Find(int32_t id);
  const std::vector<PathSegment>& Segments(Traveller who) const { return segments_[size_t(who)]; }

 private:
  std::map<int32_t, PathPoint> points_;
  std::vector<PathSegment> segments_[4];
};
