#include "decoration/manager.h"

#include <algorithm>

#include "analytics/bi_util.h"
#include "core/composition.h"
#include "core/services/currency_service.h"
#include "core/services/island_service.h"
#include "core/services/texts_service.h"
#include "decoration/actors/town_life.h"
#include "decoration/map/area_pictures.h"
#include "decoration/map/deco_map.h"
#include "decoration/map/deco_point.h"
#include "decoration/map/pinch_map.h"
#include "decoration/panel/main_view.h"
#include "decoration/tables.h"
#include "decoration/transition.h"
#include "engine/data/document.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/ui/touch.h"
#include "items/rewards.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/story/story_sub_system.h"
#include "net/protocol/others.pb.h"
#include "net/server_config.h"
#include "sdk/ads/watch_video.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/notices/fly_notice.h"
#include "ui/view_system.h"

using namespace engine;

GAME_SYSTEM(DecoManager);

namespace {

using BiUtil::ItemChangeReason;
constexpr int32_t kFirstWorld = 1, kCornerArea = 100;

DecorationConfigManager& Tables() { return DecorationConfigManager::Instance(); }

}  // namespace

void DecoManager::Init() { Tables() = {}; }  // each run of the game reads them again
void DecoManager::Release() { Clear(); }

// Destroys the map first, because it shows the worlds.
void DecoManager::Clear() {
  if (auto map = Map()) DestroyNow(map->node());
  ForgetPictures();
  worlds_.clear();
}

void DecoManager::LoadWorlds() {
  Clear();
  for (auto& row : Tables().WorldConfigs()) worlds_.push_back(New<DecoWorld>(row));
  for (auto& world : worlds_) {
    if (world->Id() == kFirstWorld) world->Record().state = int32_t(DecoWorldStatus::Unlock);
    for (auto& area : world->Areas()) area->Start();
    // In older saves, an area may be finished although the next one isn't unlocked.
    for (auto& area : world->Areas())
      if (auto next = world->Area(area->Config().nextAreaId); next && area->IsFinish() && !next->IsUnlock()) {
        next->Unlock();
        next->RemoveMask();
        break;
      }
  }
}

int32_t DecoManager::GetCurrentWorldId() {
  auto& record = GetStorage<StorageDecoration>();
  if (record.currentWorldId != 0 && Tables().GetWorldConfig(record.currentWorldId)) return record.currentWorldId;
  int32_t current = kFirstWorld;
  for (auto& row : Tables().WorldConfigs())
    if (auto world = record.worldMap.Get(row.id)) {
      bool open = world->state == int32_t(DecoWorldStatus::Unlock);
      bool done = std::ranges::all_of(row.areaIds, [&](int32_t id) {
        auto area = world->areasData.Get(id);
        return area && area->state == int32_t(DecoAreaStatus::Complete);
      });
      if (open || done) current = row.id;
    }
  record.currentWorldId = current;
  return current;
}

Ref<DecoWorld> DecoManager::FindWorld(int32_t id) {
  if (worlds_.empty()) LoadWorlds();
  for (auto& world : worlds_)
    if (world->Id() == id) return world;
  return nullptr;
}
Ref<DecoWorld> DecoManager::CurrentWorld() { return FindWorld(GetCurrentWorldId()); }
Task<> DecoManager::SwitchWorld(int32_t id) {
  auto world = FindWorld(id);
  if (!world) co_return;
  world->TryUnlock();
  co_await Curtain::Cover<LoadingTransitionController>();
  GetStorage<StorageDecoration>().currentWorldId = id;
  // Even if something fails behind the clouds, they must part again.
  Guarded("another world", [&] {
    auto map = DecoMap::Make(*world);
    map->LookAtSuggestNode(0).Detach();
    map->ShowBubbles(true);
  });
  co_await Curtain::Uncover<LoadingTransitionController>();
  co_await StorySubSystem::Instance()->Play(StoryTrigger::AfterWorldIntro, std::to_string(id));
}
Ref<DecoArea> DecoManager::FindArea(int32_t id) {
  if (worlds_.empty()) LoadWorlds();
  for (auto& world : worlds_)
    if (auto area = world->Area(id)) return area;
  return nullptr;
}
Ref<DecoNode> DecoManager::FindNode(int32_t id) {
  Ref<DecoNode> found;
  if (auto area = FindArea(Tables().GetNodeBelongAreaID(id)))
    area->EachNode([&](DecoNode& node) {
      if (node.Id() == id) found = &node;
    });
  return found;
}
Ref<DecoItem> DecoManager::GetItem(int32_t id) {
  Ref<DecoItem> found;
  if (worlds_.empty()) LoadWorlds();
  for (auto& world : worlds_)
    for (auto& area : world->Areas())
      area->EachNode([&](DecoNode& node) {
        if (!found) found = node.Item(id);
      });
  return found;
}

float DecoManager::GetAreaDecorationRate(int32_t id, int32_t* count) {
  int32_t paid = 0, built = 0;
  if (auto area = FindArea(id); area && area->IsUnlock())
    area->EachNode([&](DecoNode& node) {
      if (node.CanPassTest()) return;
      ++paid;
      built += node.IsOwned();
    });
  if (count) *count = built;
  return paid ? float(built) / float(paid) : 0;
}

std::optional<Built> DecoManager::Build(int32_t node, int32_t item) { return Build(node, item, false); }
Task<std::optional<Built>> DecoManager::BuildForVideo(int32_t node, int32_t item) {
  auto point = FindNode(node);
  if (!point || !point->CanPassTest() || !point->UnLocked()) co_return std::nullopt;
  if (!co_await WatchVideo(eAdReward::DecoBuyNode)) co_return std::nullopt;
  co_return Build(node, item, true);
}
std::optional<Built> DecoManager::Build(int32_t nodeId, int32_t itemId, bool watched) {
  auto node = FindNode(nodeId);
  if (!node || !node->UnLocked() || !node->Area().IsUnlock()) return {};
  auto& row = node->Config();
  if (itemId == 0 && !row.itemList.empty()) itemId = row.itemList.front();
  auto item = node->Item(itemId);
  if (itemId != 0 && (!item || item->NeedsBuying())) return {};
  if (node->CanPassTest() && !watched) return {};
  if (!node->CanPassTest() && row.price > 0 &&
      !Currency::Get().Cost(row.costType, row.price, {.reason = ItemChangeReason::Star}))
    return {};
  Built built{nodeId, itemId};
  node->Buy();
  BiUtil::SendDecoEvent_BuyNode(nodeId);
  if (!watched) CountBuilt();
  if (item) item->Buy();
  Place(*node, itemId, built);
  return built;
}

void DecoManager::CountBuilt() {
  auto& count = GetStorage<StorageGlobal>().biSupport.decoSuccessTimes;
  ++count;
  if (count == 1) BiUtil::SendGameEvent(BiUtil::GameEventFunnelFirstDecorationSuccess);
  if (count == 2) BiUtil::SendGameEvent(BiUtil::GameEventFunnelSceondDecorationSuccess);
}

void DecoManager::Place(DecoNode& node, int32_t item, Built& built) {
  const bool first = !node.IsFinish() || built.node != 0;
  node.ChangeItem(item);
  BiUtil::SendDecoEvent_ChangeItem(node.Id(), std::max(item, 0));
  auto& area = node.Area();
  if (!first || area.IsThemeArea()) return;
  const bool stageDone = node.Stage().IsFinish();
  if (!node.UnlockNextAfterFirstBuy() || stageDone) return;
  built.stage = node.Stage().Id();
  BiUtil::SendDecoEvent_FinishStage(built.stage);
  auto next = area.World().Area(area.Config().nextAreaId);
  const bool nextOpen = next && next->IsUnlock();
  if (FinishArea(area, built) && next && !nextOpen && next->IsUnlock()) built.nextArea = next->Id();
}
bool DecoManager::FinishArea(DecoArea& area, Built& built) {
  if (area.IsFinish() || !area.TryFinish()) return false;
  built.area = area.Id();
  built.rewards = area.Rewards();
  built.gifts = Underway(built.rewards);
  built.rewards = CommonUtils::AddRewards(built.rewards, {.reason = ItemChangeReason::Deco});
  return true;
}

bool DecoManager::BuyItem(int32_t id) {
  auto item = GetItem(id);
  if (!item || !item->NeedsBuying()) return false;
  auto& node = item->Node();
  const bool island = node.Area().IsIsland();
  if (island ? node.Locked() : !node.IsOwned()) return false;
  auto& row = item->Config();
  BiUtil::ItemChangeReasonArgs reason{.reason = island ? ItemChangeReason::MysteriousIsland : ItemChangeReason::Star};
  if (island) reason.data1 = std::to_string(id);
  if (!Currency::Get().Cost(row.openResource, row.price, reason)) return false;
  item->Buy();
  BiUtil::SendDecoEvent_PurcharseItem(id);
  Built built;
  Place(node, id, built);
  return true;
}
bool DecoManager::ChangeItem(int32_t nodeId, int32_t itemId) {
  auto node = FindNode(nodeId);
  auto item = node ? node->Item(itemId) : nullptr;
  if (!item || !node->IsOwned() || item->NeedsBuying()) return false;
  // Looks of theme areas are gifts of a season, except for the default ones.
  if (node->Area().IsThemeArea() && !item->IsOwned() && item != node->DefaultItem()) return false;
  Built built;
  Place(*node, itemId, built);
  return true;
}

void DecoManager::BuildingPlayAnimation(int32_t, int32_t id, std::string_view animation) {
  auto item = GetItem(id);
  if (!item) return LogFault(Format("BuildingPlayAnimation not found building: {0}", id));
  auto map = Map();
  auto point = map && item->Node().CurrentItem() == item ? map->Point(item->Node().Id()) : nullptr;
  if (point) point->PlayAnimation(animation);
}

DecoManager::ThemePlace DecoManager::PlaceOfTheme(int32_t theme) {
  ThemePlace place;
  for (auto& row : Tables().ActivityAreaStageConfigList())
    if (row.themeid == theme) place = {std::max(place.stage, row.stageid), row.areaId};
  return place;
}
bool DecoManager::OwnsTheme(int32_t theme) {
  auto area = FindArea(PlaceOfTheme(theme).area);
  return area && area->ThemeStageOwned(theme, 0);
}
void DecoManager::RewardAreaTheme(int32_t theme, int32_t stage) {
  auto row = Tables().GetActivityAreaStageConfig(theme, stage);
  auto area = FindArea(row ? row->areaId : kCornerArea);
  if (!area || !area->RewardTheme(theme, stage)) return;
  area->ChangeTheme(theme, stage);
  // Moves the camera there, unless the player is building or must look at a lesson.
  if (Map() && !Map()->IsStill() && !GuideSubSystem::Instance()->HoldsPlayer())
    PreviewAreaStage(theme, stage).Release();
}

std::vector<int32_t> DecoManager::GetUnlockIslandAreas() {
  std::vector<int32_t> open;
  for (auto [area, level] : GetStorage<StorageDecoration>().unlockIslandAreas)
    if (level <= Currency::Get().MainLevel()) open.push_back(area);
  return open;
}

Ref<DecoMap> DecoManager::Map() const { return DecoMap::Instance(); }

bool DecoManager::Select(int32_t id, int32_t item, Visit visit) {
  auto node = FindNode(id);
  if (!node || !Map()) return false;
  auto& area = node->Area();
  if (area.IsThemeArea()) return false;
  if (!area.IsUnlock()) {
    FlyNoticeView::Open(Texts::Get().Get("&key.UI_explain2"));
    return false;
  }
  if (auto open = UIViewSystem::Instance()->Get<DecorationMainView>()) {
    open->SetData(id, item);
  } else {
    auto param = std::make_shared<DecorationMainParam>();
    param->node = id;
    param->item = item;
    param->visit = visit;
    UIViewSystem::Instance()->Open<DecorationMainView>(param);
  }
  Map()->FocusNode(id).Detach();
  return true;
}

Guard DecoManager::Preview(Looks looks, Vec2 at, float cameraScale) {
  // If the points belong to another world, switches to that one.
  if (auto node = looks.empty() ? nullptr : FindNode(looks.front().first);
      node && Map()->World() != Ref<DecoWorld>(&node->Area().World()) && !node->Area().World().IsLocked()) {
    GetStorage<StorageDecoration>().currentWorldId = node->Area().World().Id();
    DecoMap::Make(node->Area().World());
  }
  auto map = Map();
  for (auto [node, item] : looks)
    if (auto point = map->Point(node)) point->Preview(item);
  map->PinchMap().FocusPosition(at, cameraScale, 0.5f).Detach();
  map->Town().ShowMoveables(false);
  auto still = std::make_shared<Guard>(map->Still());
  return Guard([still, map, looks = std::move(looks)] {
    if (map) map->Town().ShowMoveables(true);
    for (auto [node, item] : looks)
      if (auto point = map ? map->Point(node) : nullptr) point->EndPreview();
    still->Release();
  });
}
Guard DecoManager::PreviewAreaStage(int32_t theme, int32_t stage) {
  auto look = Tables().GetActivityAreaStageConfig(theme, stage);
  auto area = look ? FindArea(look->areaId) : nullptr;
  if (!area || !Map()) return {};
  Looks looks;
  area->EachNode([&](DecoNode& node) {
    auto item =
        std::ranges::find_if(node.Items(), [&](auto& i) { return std::ranges::count(look->item_group, i->Id()); });
    looks.emplace_back(node.Id(), item == node.Items().end() ? -1 : (*item)->Id());
  });
  return Preview(std::move(looks), Map()->PlaceOf(*area), area->Config().previewScale);
}
Guard DecoManager::PreviewItemList(const std::vector<int32_t>& items, int32_t areaId) {
  Looks looks;
  Vec2 middle;
  Ref<DecoArea> area;
  for (int32_t id : items)
    if (auto item = GetItem(id); item && Map()) {
      looks.emplace_back(item->Node().Id(), id);
      if (item->Node().Area().Id() == areaId) area = &item->Node().Area();
      if (auto point = Map()->Point(item->Node().Id())) middle += point->Foot();
    }
  if (looks.empty()) return {};
  if (area) return Preview(looks, Map()->PlaceOf(*area), area->Config().previewScale);
  return Preview(looks, middle / float(looks.size()), 1);
}

// --- islands: they share one place on the map, so only one shows at a time

void DecoManager::RequestUnlockIslandAreasConfig() { AskForIslands().Detach(); }
Task<> DecoManager::AskForIslands() {
  const auto answer = co_await ServerConfig("islandUnlockAreas");
  if (!answer)
    co_return Log(
        Format("get config islandUnlockAreas failed with errno = {0} errmsg = {1}", int32_t(answer.code), answer.text));
  Document areas;
  if (!Document::Parse(answer->config().json(), areas) || areas["areaIds"].GetKind() != Document::Kind::Object)
    co_return Log("海岛地图开放配置为空");
  auto& offered = GetStorage<StorageDecoration>().unlockIslandAreas;
  offered.Clear();
  for (auto& [name, level] : areas["areaIds"].Members())
    if (int32_t area = 0; ParseNumber(name, area) && !offered.ContainsKey(area))
      offered.Add(area, int32_t(level.Integer()));
}

int32_t DecoManager::HomeIsland() {
  auto& own = GetStorage<StorageDecoration>().currentIslandID;
  if (own == 0) own = kFirstIsland;
  return IslandSeasons::Get().IsOpen(kSecondIsland) ? kSecondIsland : *own;
}
void DecoManager::ShowIslandAreaByID(int32_t shown) {
  if (Map()) Map()->ShowIsland(shown);
}
Task<> DecoManager::FocusIslandArea(int32_t id) {
  auto area = FindArea(id);
  if (!area || !Map()) co_return;
  TouchLock still;
  ShowIslandAreaByID(id);
  constexpr float kFar = 4, kNear = 1;
  const Vec2 place = Map()->PlaceOf(*area), away = Map()->PinchMap().Position() - place;
  const bool first = !area->Visited();
  if (first || std::abs(away.x) > 16 || std::abs(away.y) > 12) {
    co_await Map()->PinchMap().FocusPosition(place, kFar, 1);
    if (first && Map()) co_await Map()->LiftClouds();
    if (Map()) co_await Map()->PinchMap().FocusPosition(place, kNear, 1.8f);
  }
  if (auto visited = FindArea(id)) visited->Record().islandShowed = true;
}
