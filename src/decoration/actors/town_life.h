#pragma once
#include <vector>
#include "decoration/actors/movable.h"

class DecoMap;

// Who is out in the town, and who comes next. The toys of each area, cars, bikes, and those who only pass by.
class TownLife : public engine::Component {
 public:
  void Fill(DecoMap& map);  // as if the player had looked before
  PathMap& Map() { return *paths_; }
  void Cheer(engine::Vec2 at);  // whoever is near jumps
  void ShowMoveables(bool show);
  size_t Count() const { return all_.size(); }

  bool PickUp(int32_t station);             // those who wait there for a bus
  bool DropOff(const TableNpcPoint& stop);  // somebody gets out at its door
  void OpenDoor(const PathPoint& door);     // the building behind it moves
  bool IsBlocked(const DecoCar& car, float room) const;
  void Remove(DecoMovable& who);

  void OnFrame(float delta) override;

 private:
  template <class T>
  engine::Ref<T> Make(const char* name);
  void OpenPoints();
  bool SpawnNpc(DecoArea& area, bool onTheWay, PathPoint* door = nullptr);
  bool CanSpawnNpc(const DecoArea& area) const;
  int32_t CountIn(const DecoArea& area) const;
  void SpawnCar(bool first);
  void SpawnBike();
  void SpawnWanderers();
  engine::Task<> SendWanderers(int32_t from, int32_t count);

  std::unique_ptr<PathMap> paths_;
  engine::Ref<DecoMap> map_;
  std::vector<engine::Ref<DecoMovable>> all_;
  std::map<int32_t, float> waited_;  // by area: since the last look for a new toy
  float car_ = 0, bike_ = 0, nextBike_ = 0, wander_ = 0;
  int32_t lastSkin_ = 0, lastHair_ = 0;
};
