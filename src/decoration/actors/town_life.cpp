#include "decoration/actors/town_life.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "decoration/manager.h"
#include "decoration/map/deco_map.h"
#include "decoration/map/deco_point.h"
#include "decoration/stories/story_character.h"
#include "decoration/tables.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/object/loop.h"
#include "ui/quality_mgr.h"

using namespace engine;

GAME_COMPONENT(TownLife);

namespace {

DecorationConfigManager& Tables() { return DecorationConfigManager::Instance(); }
int32_t Tier() { return int32_t(QualityMgr::Level); }
constexpr int32_t kMediumTier = 2;
constexpr int kFirstCars = 5;
constexpr size_t kMostCars = 100;

// Returns the number for the device's tier from a list. If the list is too short, returns its last number.
int32_t ForTier(const std::string& list, int32_t otherwise) {
  auto words = Split(list, ',', false);
  int32_t value = otherwise;
  if (!words.empty()) ParseNumber(words[std::min(size_t(Tier()), words.size() - 1)], value);
  return value;
}
template <class List>
auto& Any(List& list) {
  return list[size_t(Chance().Range(0, int32_t(list.size())))];
}

// Draws a row, but not the same one as last time if there are others.
template <class Row>
const Row& Another(const std::vector<Row>& rows, int32_t& last) {
  std::vector<const Row*> others;
  for (auto& row : rows)
    if (row.id != last) others.push_back(&row);
  const Row& drawn = others.empty() ? rows.front() : *Any(others);
  last = drawn.id;
  return drawn;
}

// Returns the places for the walkers of an area. Some looks of a theme area have places of their own.
std::vector<int32_t> PlacesIn(const DecoArea& area) {
  if (area.IsThemeArea())
    if (auto look = Tables().GetActivityAreaStageConfig(area.Theme(), area.ThemeStage(area.Theme()));
        look && !look->npcPoints.empty())
      return look->npcPoints;
  return area.CurrentStage()->Config().npcPoints;
}

Task<> Say(Ref<Node> who, std::string key) {
  auto bubble = UIWorldSceneNPCDialogController::Make();
  if (!bubble) co_return;
  bubble->FollowTarget(who);
  bubble->Show(key, {0, 1.25f});
  co_await Seconds(1.8);
  if (bubble) Destroy(bubble->node());
}

}  // namespace

template <class T>
Ref<T> TownLife::Make(const char* name) {
  auto made = Node::Make(name, node())->Add<T>();
  made->life_ = this;
  all_.push_back(made);
  return made;
}
void TownLife::Remove(DecoMovable& who) {
  std::erase_if(all_, [&](auto& one) { return !one || one.get() == &who; });
}

void TownLife::Fill(DecoMap& map) {
  map_ = &map;
  paths_ = std::make_unique<PathMap>();
  OpenPoints();
  if (Tier() < kMediumTier) return;
  for (auto& area : map.World()->Areas())
    while (CanSpawnNpc(*area) && SpawnNpc(*area, true)) continue;
  for (int i = 0; i < kFirstCars; ++i) SpawnCar(true);
}

// Opens the places of each area's current stage, and closes those of its other stages.
void TownLife::OpenPoints() {
  auto set = [this](const std::vector<int32_t>& ids, bool open) {
    for (int32_t id : ids)
      if (auto* point = paths_->Find(id)) point->unlocked = open;
  };
  for (auto& look : Tables().ActivityAreaStageConfigList()) set(look.npcPoints, false);
  for (auto& area : map_->World()->Areas()) {
    if (area->Status() < DecoAreaStatus::MaskRemove || !area->CurrentStage()) continue;
    for (auto& stage : area->Stages()) set(stage->Config().npcPoints, false);
    set(PlacesIn(*area), true);
  }
  for (auto& [id, point] : paths_->Points()) {
    // A door stays closed until its building has been built.
    if (auto house = map_->Point(point.config->nodeTrigger); house && !house->Node()->CurrentItem())
      point.unlocked = false;
    if (point.config->unlockAreaID)
      if (auto area = map_->World()->Area(point.config->unlockAreaID); area && area->IsUnlock()) point.unlocked = true;
  }
}

int32_t TownLife::CountIn(const DecoArea& area) const {
  return int32_t(std::ranges::count_if(all_, [&](auto& one) {
    auto* toy = dynamic_cast<DecoNpc*>(one.get());
    return toy && toy->Area() == Ref<DecoArea>(const_cast<DecoArea*>(&area));
  }));
}
bool TownLife::CanSpawnNpc(const DecoArea& area) const {
  auto stage = area.Status() >= DecoAreaStatus::MaskRemove ? area.CurrentStage() : nullptr;
  if (!stage || stage->Config().npcCountMax.empty()) return false;
  auto& most = stage->Config().npcCountMax;
  return CountIn(area) < most[std::min(size_t(Tier()), most.size() - 1)];
}
// Returns true if a toy that comes out of this door finds an empty place next to it.
bool TownLife::IsWayFree(const PathPoint& door) const {
  return std::ranges::any_of(paths_->Segments(Traveller::Walker), [&](auto& way) {
    const PathPoint* next = way.p1 == &door ? way.p2 : way.p2 == &door ? way.p1 : nullptr;
    return next && next->unlocked && !next->reservedBy &&
           std::ranges::none_of(all_, [&](auto& one) { return (one->Position() - next->position).Length() < 0.3f; });
  });
}
bool TownLife::SpawnNpc(DecoArea& area, bool onTheWay, PathPoint* door) {
  if (Tier() < kMediumTier) return false;
  std::vector<const TableNpc*> free;
  for (auto& row : Tables().NpcList())
    if (std::ranges::none_of(all_, [&](auto& one) {
          auto* toy = dynamic_cast<DecoNpc*>(one.get());
          return toy && toy->ConfigID() == row.id && toy->Area() == Ref<DecoArea>(&area);
        }))
      free.push_back(&row);
  std::vector<PathPoint*> starts;
  if (door && IsWayFree(*door)) starts.push_back(door);
  if (!door && area.CurrentStage())
    for (int32_t id : PlacesIn(area))
      if (auto* point = paths_->Find(id);
          point && point->StayAvailable() &&
          (onTheWay ? point->Type() <= PointType::Eat : point->IsOpenHouse() && IsWayFree(*point)))
        starts.push_back(point);
  if (free.empty() || starts.empty()) return false;
  auto* row = Any(free);
  auto toy = Make<DecoNpc>(row->prefabName.c_str());
  toy->config_ = row;
  toy->area_ = &area;
  toy->start_ = Any(starts);
  toy->Dress();
  toy->Live().Detach();
  return true;
}

void TownLife::SpawnCar(bool first) {
  if (Tier() < kMediumTier) return;
  size_t cars = 0, buses = 0;
  for (auto& one : all_)
    if (auto* car = dynamic_cast<DecoCar*>(one.get())) ++cars, buses += car->IsBus();
  if (cars >= kMostCars) return;
  const auto mostBuses = size_t(ForTier(GameConfigManager::Instance()->GlobalConfig().Deco_bus_max_count, 2));
  std::vector<const TableCar*> rows;
  for (auto& row : Tables().CarList()) {
    const bool bus = row.type == 1;
    if (first || buses >= mostBuses ? !bus : buses > 0 || bus) rows.push_back(&row);
  }
  std::vector<PathPoint*> starts;
  for (auto& [id, point] : paths_->Points())
    if (point.Type() == (first ? PointType::CarRoadPoint : PointType::CarBorn) &&
        std::ranges::none_of(all_, [&](auto& one) { return (one->Position() - point.position).Length() < 2; }))
      starts.push_back(&point);
  if (rows.empty() || starts.empty()) return;
  auto* row = Any(rows);
  auto car = Make<DecoCar>(row->prefabName.c_str());
  car->config_ = row;
  car->speed_ = row->moveSpeed;
  car->start_ = Any(starts);
  car->Dress(row->prefabName);
  if (auto& paints = Tables().CarPaintList(); !row->colorChangeParts.empty() && !paints.empty()) {
    auto& paint = Any(paints);
    for (auto& part : row->colorChangeParts) car->Paint(row->prefabName, part, paint.paintColor);
  }
  car->Live().Detach();
}
void TownLife::SpawnBike() {
  auto& rows = Tables().BikeList();
  // Each path belongs to one bike until that has returned to the start.
  auto taken = [this](const PathPoint& point) {
    return std::ranges::any_of(all_, [&](auto& one) {
      auto* bike = dynamic_cast<DecoBike*>(one.get());
      return bike && bike->start_ == &point;
    });
  };
  std::vector<PathPoint*> starts;
  for (auto& [id, point] : paths_->Points())
    if (point.Type() == PointType::BikeBorn && !taken(point)) starts.push_back(&point);
  if (Tier() < kMediumTier || rows.empty() || starts.empty()) return;
  auto& row = Any(rows);
  auto bike = Make<DecoBike>(row.prefabName.c_str());
  bike->config_ = &row;
  bike->speed_ = row.moveSpeed;
  bike->start_ = Any(starts);
  bike->Dress(row.prefabName);
  if (auto& paints = Tables().BikePaintList(); !paints.empty()) {
    auto& paint = Any(paints);
    for (auto& part : row.colorChangeParts)
      bike->Paint(row.prefabName, part, part.find("color_bike") == part.npos ? paint.paintColor : paint.paintColorBike);
  }
  bike->Live().Detach();
}
// Runs on every device: the table has a frequency for each tier. Pauses only count while the town shows. Otherwise all
// places would send people at once after each level.
void TownLife::SpawnWanderers() {
  const int32_t stage = map_->World()->GetCurrentStageId();
  for (auto& [id, point] : paths_->Points()) {
    if (point.Type() != PointType::WanderBegin || !point.unlocked || shown_ < point.nextOpen) continue;
    auto pause = point.WanderPause(Tier(), stage);
    if (!pause) continue;
    // The first ones come at once. After that, the places don't keep in step.
    const double part = point.nextOpen > 0 ? 1 : Chance().Range(0.5f, 1.5f);
    point.nextOpen = shown_ + std::max(*pause * part, 1.);
    SendWanderers(id, point.SpawnCount(stage)).Detach();
  }
}
Task<> TownLife::SendWanderers(int32_t from, int32_t count) {
  constexpr double kApart = 2;  // seconds
  constexpr int32_t kClothes = 5;
  auto& skins = Tables().BodyColorConfigList();
  auto& hairs = Tables().HairColorConfigList();
  auto& mouths = Tables().MouseColorConfigList();
  if (skins.empty() || hairs.empty() || mouths.empty()) co_return;
  for (; count > 0; --count) {
    const bool woman = Chance().Range(0, 2);
    const std::string who = woman ? "woman" : "man";
    auto doll = Make<WanderNpc>(who.c_str());
    doll->start_ = paths_->Find(from);
    doll->Dress(Format("{0}_{1}", who, Chance().Range(1, kClothes + 1)));
    doll->Paint(who, "skin", Another(skins, lastSkin_).color);
    doll->Paint(who, "hair", Another(hairs, lastHair_).color);
    if (woman) doll->Paint(who, "mouth", Any(mouths).color);
    doll->Live().Detach();
    if (count > 1) co_await Seconds(kApart);
  }
}

Ref<DecoNpc> TownLife::PickUp(int32_t station) {
  auto* point = paths_->Find(station);
  for (auto& one : all_)
    if (auto* toy = dynamic_cast<DecoNpc*>(one.get());
        toy && point && toy->Waits() && (toy->Position() - point->position).Length() < 0.1f) {
      toy->MoveToBus();
      return toy;
    }
  return nullptr;
}
bool TownLife::DropOff(const TableNpcPoint& stop) {
  auto area = map_->World()->Area(stop.checkAreaId);
  auto* door = paths_->Find(stop.spawnNpcPoint);
  return area && door && door->unlocked && CanSpawnNpc(*area) && SpawnNpc(*area, false, door);
}
bool TownLife::IsBlocked(const DecoCar& car, float room) const {
  bool cameFirst = true;
  for (auto& one : all_) {
    auto* other = dynamic_cast<DecoCar*>(one.get());
    if (other == &car) cameFirst = false;
    if (!other || other == &car) continue;
    const Vec2 to = other->Position() - car.Position();
    // If two cars would wait for each other, the one that came into town first goes on.
    if (to.Length() < room && car.IsAhead(to) && (cameFirst || !other->IsAhead(to * -1.f))) return true;
  }
  return false;
}

void TownLife::Refill(DecoArea& area) {
  if (!paths_) return;
  for (auto& one : std::vector(all_))
    if (auto* toy = dynamic_cast<DecoNpc*>(one.get()); toy && toy->Area() == Ref<DecoArea>(&area))
      DestroyNow(Ref<Node>(toy->node()));
  OpenPoints();
  while (CanSpawnNpc(area) && SpawnNpc(area, true)) continue;
}

void TownLife::OpenDoor(const PathPoint& door) {
  constexpr int32_t kOpens = 1;
  if (!map_ || door.config->nodeAction != kOpens) return;
  if (auto point = map_->Point(door.config->nodeTrigger)) point->PlayAnimation(DecoPoint::kOpenDoor);
}
void TownLife::Cheer(Vec2 at) {
  Ref<DecoNpc> nearest;
  for (auto& one : all_) {
    auto* toy = dynamic_cast<DecoNpc*>(one.get());
    const float far = toy ? (toy->Position() - at).Length() : 5;
    if (far >= 5) continue;
    toy->Jump();
    if (!nearest || far < (nearest->Position() - at).Length()) nearest = toy;
  }
  if (nearest) Say(nearest->node(), "UI_reward_title").Detach();
}
void TownLife::ShowMoveables(bool show) { node()->SetActive(show); }

void TownLife::OnFrame(float delta) {
  if (!paths_ || !map_) return;
  shown_ += delta;
  for (auto& area : map_->World()->Areas()) {
    auto stage = area->Status() >= DecoAreaStatus::MaskRemove ? area->CurrentStage() : nullptr;
    if (!stage) continue;
    float& waited = waited_[area->Id()];
    waited += delta;
    if (waited < float(std::max(stage->Config().npcCheckCD, 1))) continue;
    waited = 0;
    OpenPoints();
    if (CanSpawnNpc(*area)) SpawnNpc(*area, false);
  }
  auto& global = GameConfigManager::Instance()->GlobalConfig();
  if ((car_ += delta) >= float(std::max(ForTier(global.Deco_world_car_cd, 10), 1))) car_ = 0, SpawnCar(false);
  if (nextBike_ <= 0) nextBike_ = float(Chance().Range(1, std::max(ForTier(global.Deco_bike_cd, 5), 2)));
  if ((bike_ += delta) >= nextBike_) bike_ = nextBike_ = 0, SpawnBike();
  if ((wander_ += delta) >= 1) wander_ = 0, SpawnWanderers();
}
