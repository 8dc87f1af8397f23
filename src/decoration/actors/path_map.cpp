#include "decoration/actors/path_map.h"

#include <algorithm>

#include "decoration/tables.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "ui/view_helpers.h"

using namespace engine;

namespace {

// Draws a number from a list of ranges such as "[5-8],[3-4]". There is one range for each phase of the town; the phases
// change at the stages in row.changeStage.
std::optional<int32_t> Draw(const TableNpcPoint& row, const std::string& ranges, int32_t stage) {
  size_t phase = 0;
  while (phase + 1 < row.changeStage.size() && row.changeStage[phase + 1] < stage) ++phase;
  auto texts = Split(ranges, ',', false);
  if (phase >= texts.size() || texts[phase].size() < 2) return {};
  auto ends = Split(texts[phase].substr(1), '-', false);
  int32_t least = 0, most = 0;
  if (ends.size() != 2 || !ParseNumber(ends[0], least) || !ParseNumber(ends[1].substr(0, ends[1].size() - 1), most))
    return {};
  return Chance().Range(least, std::max(most, least) + 1);
}

}  // namespace

std::optional<int32_t> PathPoint::WanderPause(int32_t tier, int32_t stage) const {
  if (config->changeStage.empty()) return config->openCD;
  const std::string* byTier[]{&config->wanderCD1, &config->wanderCD2, &config->wanderCD3, &config->wanderCD4,
                              &config->wanderCD5};
  return Draw(*config, *byTier[std::clamp(tier, 0, 4)], stage);
}
int32_t PathPoint::SpawnCount(int32_t stage) const {
  return config->changeStage.empty() ? 1 : Draw(*config, config->wanderCount, stage).value_or(0);
}
bool PathPoint::ReachAvailable(const DecoMovable& who) const {
  return occupants == 0 && (!reservedBy || reservedBy == &who) && Time().now >= nextOpen;
}

Vec2 PathSegment::At(float part, bool reverse) const {
  if (reverse) part = 1 - part;
  const Vec2 from = p1->position, to = p2->position;
  if (cp1 && cp2) return CommonUtils::CalculateBezierPoint(part, Vec3(from), Vec3(to), Vec3(*cp1), Vec3(*cp2)).xy();
  if (auto& bend = cp1 ? cp1 : cp2)
    return CommonUtils::CalculateBezierPoint(part, Vec3(from), Vec3(to), Vec3(*bend)).xy();
  return Lerp(from, to, part);
}
Vec2 PathSegment::Ahead(float part, bool reverse) const {
  constexpr float kStep = 0.01f;
  return (At(part + kStep, reverse) - At(part, reverse)) / kStep;
}

PathMap::PathMap() {
  auto& tables = DecorationConfigManager::Instance();
  for (auto& row : tables.NpcPointList()) {
    auto [at, added] = points_.try_emplace(row.id);
    if (!added) {
      Log(Format("Npc点重复:{0}", row.id));
      continue;
    }
    at->second.config = &row;
    at->second.position = {row.x, row.y};
    // Streets are always open.
    at->second.unlocked = at->second.Type() >= PointType::CarBorn && at->second.Type() <= PointType::CarRoadPoint;
  }
  auto bend = [](const std::vector<float>& at) {
    return at.size() == 2 ? std::optional(Vec2(at[0], at[1])) : std::nullopt;
  };
  for (auto& row : tables.PathList()) {
    auto *p1 = Find(row.p1), *p2 = Find(row.p2);
    if (p1 && p2 && row.type >= 0 && row.type < 4)
      segments_[row.type].push_back({p1, p2, bend(row.cp1), bend(row.cp2)});
  }
}
PathPoint* PathMap::Find(int32_t id) {
  auto at = points_.find(id);
  return at == points_.end() ? nullptr : &at->second;
}
