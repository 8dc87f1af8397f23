#pragma once
#include <vector>
#include "decoration/actors/movable.h"

class DecoMap;

// Creates everyone who moves in the town: the toys of each area, cars, bikes and passers-by.
class TownLife : public engine::Component {
 public:
  void Fill(DecoMap& map);  // places toys and cars as if the town had been alive for a while
  PathMap& Map() { return *paths_; }
  void Refill(DecoArea& area);  // replaces its toys; call this when the places there have changed
  void Cheer(engine::Vec2 at);  // toys near this place jump
  void ShowMoveables(bool show);
  size_t Count() const { return all_.size(); }

  engine::Ref<DecoNpc> PickUp(int32_t station);  // calls the toy that waits there for a car; null if none does
  bool DropOff(const TableNpcPoint& stop);       // a new toy gets out at its door
  void OpenDoor(const PathPoint& door);          // plays its building's animation
  bool IsBlocked(const DecoCar& car, float room) const;
  void Remove(DecoMovable& who);

  void OnFrame(float delta) override;

 private:
  template <class T>
  engine::Ref<T> Make(const char* name);
  void OpenPoints();
  bool SpawnNpc(DecoArea& area, bool onTheWay, PathPoint* door = nullptr);
  bool CanSpawnNpc(const DecoArea& area) const;
  bool IsWayFree(const PathPoint& door) const;
  int32_t CountIn(const DecoArea& area) const;
  void SpawnCar(bool first);
  void SpawnBike();
  void SpawnWanderers();
  engine::Task<> SendWanderers(int32_t from, int32_t count);

  std::unique_ptr<PathMap> paths_;
  engine::Ref<DecoMap> map_;
  std::vector<engine::Ref<DecoMovable>> all_;
  std::map<int32_t, float> waited_;         // by area: seconds since the last check for a new toy
  float car_ = 10, bike_ = 0, wander_ = 0;  // seconds since the last ones; the first car comes early
  float nextBike_ = 0;
  double shown_ = 0;  // seconds that the town has been visible
  int32_t lastSkin_ = 0, lastHair_ = 0;
};
