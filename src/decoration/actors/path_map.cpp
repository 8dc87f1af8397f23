#include "decoration/actors/path_map.h"

#include "decoration/tables.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"

bool PathPoint::ReachAvailable(const DecoMovable& who) const {
  return there == 0 && (!ordered || ordered == &who) && engine::Time().now >= nextOpen;
}

PathMap::PathMap() {
  auto& tables = DecorationConfigManager::Instance();
  for (auto& row : tables.NpcPointList()) {
    auto [at, added] = points_.try_emplace(row.id);
    if (!added) {
      engine::Log(engine::Format("Npc点重复:{0}", row.id));
      continue;
    }
    at->second.config = &row;
    at->second.position = {row.x, row.y};
    // Streets are always open.
    at->second.unlocked = at->second.Type() >= PointType::CarBorn && at->second.Type() <= PointType::CarRoadPoint;
  }
  for (auto& row : tables.PathList()) {
    auto *p1 = Find(row.p1), *p2 = Find(row.p2);
    if (p1 && p2 && row.type >= 0 && row.type < 4) segments_[row.type].push_back({p1, p2});
  }
}
PathPoint* PathMap::Find(int32_t id) {
  auto at = points_.find(id);
  return at == points_.end() ? nullptr : &at->second;
}
