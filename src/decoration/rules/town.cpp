#include "decoration/rules/town.h"

#include <algorithm>

#include "analytics/bi_util.h"
#include "core/event_dispatcher.h"
#include "core/events/decoration.h"
#include "decoration/manager.h"
#include "decoration/rules/area_109.h"
#include "decoration/tables.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {

template <class T>
Ref<T> Find(const std::vector<Own<T>>& in, int32_t id) {
  for (auto& one : in)
    if (one->Id() == id) return one;
  return nullptr;
}
bool Lists(const std::vector<int32_t>& ids, int32_t id) { return std::ranges::find(ids, id) != ids.end(); }
void Change(DecoNode& node, int32_t item) {
  node.ChangeItem(item);
  BiUtil::SendDecoEvent_ChangeItem(node.Id(), std::max(item, 0));
}
DecorationConfigManager& Tables() { return DecorationConfigManager::Instance(); }

}  // namespace

// --- an item

bool DecoItem::IsOwned() const {
  auto node = node_.FindRecord();
  auto item = node ? node->itemsData.Get(Id()) : nullptr;
  return item && item->status == int32_t(DecoItemStatus::Owned);
}
std::string DecoItem::GetActivityName() const {
  if (!row_.activityName.empty()) return row_.activityName;
  return row_.source == int32_t(ItemSourceType::Activity) ? row_.sourceParam : "";
}
void DecoItem::Buy() {
  node_.Record().itemsData.GetOrAdd(Id())->status = int32_t(DecoItemStatus::Owned);
  EventDispatcher::Instance().DispatchEvent(EventName::DECORATION_UNLOCK_BUILDING, Id());
}

// --- a building point

DecoNode::DecoNode(DecoStage& stage, const TableNodes& row) : stage_(stage), row_(row) {
  auto add = [&](int32_t id) {
    if (Item(id)) return;
    if (auto found = Tables().GetItemConfig(id))
      items_.push_back(New<DecoItem>(*this, *found));
    else
      Log(Format("## ItemConfig [{0}] not exist in Node [{1}] ##", id, Id()));
  };
  if (row.defaultItem > 0) add(row.defaultItem);
  for (int32_t id : row.itemList) add(id);
}
DecoArea& DecoNode::Area() const { return stage_.Area(); }
Ref<DecoItem> DecoNode::Item(int32_t id) const { return Find(items_, id); }

// A record is created only when there is something to store.
Ref<StorageNode> DecoNode::FindRecord() const {
  auto stage = stage_.FindRecord();
  return stage ? stage->nodesData.Get(Id()) : nullptr;
}
StorageNode& DecoNode::Record() const {
  if (auto known = FindRecord()) return *known;
  auto record = stage_.Record().nodesData.Add(Id(), New<StorageNode>());
  record->id = Id();
  record->currentItemId = row_.defaultItem;
  return *record;
}
DecoNodeStatus DecoNode::Status() const {
  auto record = FindRecord();
  return record ? DecoNodeStatus(*record->status) : DecoNodeStatus::Lock;
}
Ref<DecoItem> DecoNode::CurrentItem() const {
  auto record = FindRecord();
  const int32_t id = record ? *record->currentItemId : row_.defaultItem;
  if (auto item = Item(id)) return item;
  // If the table no longer has the look that was built, another one replaces it.
  return id > 0 && IsOwned() && !row_.itemList.empty() ? Item(row_.itemList.front()) : nullptr;
}

bool DecoNode::SuggestTest() const {
  auto& area = Area();
  return !area.IsThemeArea() && area.Id() <= 110 && area.IsUnlock() && !area.World().IsLocked() && !Locked() &&
         !IsFinish();
}

void DecoNode::Start() {
  NoDependenceTest();
  if (row_.ownDefault && !IsFinish() && !row_.itemList.empty()) {
    MarkNodeFinish();
    ChangeItem(row_.itemList.front());
  }
  if (row_.type == int32_t(DecoNodeType::ChangeDirect) && Status() == DecoNodeStatus::Owned) MarkNodeFinish();
}
void DecoNode::Unlock() {
  if (!Locked()) return;
  Record().status = int32_t(DecoNodeStatus::Unlock);
  if (IsFree() && row_.defaultOwned == 0) Buy();
  DecoManager::Instance()->NodeChanged(Id());
}
void DecoNode::MarkNodeFinish() { Record().status = int32_t(DecoNodeStatus::Finish); }
void DecoNode::Buy() {
  if (!IsOwned()) Record().status = int32_t(DecoNodeStatus::Owned);
  if (row_.type == int32_t(DecoNodeType::ChangeDirect)) MarkNodeFinish();
}
void DecoNode::ChangeItem(int32_t item) {
  auto& record = Record();
  record.currentSelectItemId = item;
  record.currentItemId = item;
  DecoManager::Instance()->NodeChanged(Id());
}
bool DecoNode::UnlockNextAfterFirstBuy() {
  MarkNodeFinish();
  stage_.NodeDependenceTest();
  return stage_.TryFinish();
}

bool DecoNode::NoDependenceTest() {
  if (stage_.Locked() || !Locked() || !row_.dependNodeIds.empty()) return false;
  Unlock();
  return true;
}
bool DecoNode::DependenceTest() {
  if (!Locked() || row_.dependNodeIds.empty()) return false;
  // The list ends at the first point that belongs to another stage.
  for (int32_t id : row_.dependNodeIds) {
    auto before = Find(stage_.Nodes(), id);
    if (!before) break;
    if (!before->IsFinish()) return false;
  }
  Unlock();
  return true;
}

// --- a stage

DecoStage::DecoStage(DecoArea& area, const TableStages& row) : area_(area), row_(row) {
  for (int32_t id : row.nodes) {
    if (Find(nodes_, id)) continue;
    if (auto node = Tables().GetNodeConfig(id))
      nodes_.push_back(New<DecoNode>(*this, *node));
    else
      Log(Format("## BuildingPointConfig [{0}] not exist in Area [{1}] ##", id, Id()));
  }
}
Ref<StorageStage> DecoStage::FindRecord() const {
  auto area = area_.FindRecord();
  return area ? area->stagesData.Get(Id()) : nullptr;
}
StorageStage& DecoStage::Record() const { return *area_.Record().stagesData.GetOrAdd(Id()); }
DecoStageStatus DecoStage::Status() const {
  auto record = FindRecord();
  return record ? DecoStageStatus(*record->state) : DecoStageStatus::Lock;
}

void DecoStage::Start() {
  for (auto& node : nodes_) node->Start();
  if (Locked()) return;
  NodeDependenceTest();
  // The tables may have changed: the last unfinished point may be gone, or there may be a new stage after this one.
  if (!area_.IsThemeArea() && !nodes_.empty()) TryFinish();
}
void DecoStage::Unlock() {
  if (Locked()) Record().state = int32_t(DecoStageStatus::Unlock);
  NodeNoDependenceTest();
  NodeDependenceTest();  // for dependencies on an earlier stage
}
void DecoStage::NodeDependenceTest() {
  for (auto& node : nodes_) node->DependenceTest();
}
void DecoStage::NodeNoDependenceTest() {
  for (auto& node : nodes_) node->NoDependenceTest();
}
bool DecoStage::TryFinish() {
  const auto done = [](auto& node) { return node->IsFinish() || node->CanPassTest(); };
  if (!IsFinish() && !std::ranges::all_of(nodes_, done)) return false;
  Record().state = int32_t(DecoStageStatus::Finished);
  if (auto next = Find(area_.Stages(), row_.nextStageId)) next->Unlock();
  return true;
}

// --- an area

DecoArea::DecoArea(DecoWorld& world, const TableAreas& row) : world_(world), row_(row) {
  for (int32_t id : row.stages) {
    if (auto stage = Tables().GetStageConfig(id))
      stages_.push_back(New<DecoStage>(*this, *stage));
    else
      Log(Format("there is no stage {0} of area {1}", id, Id()));
  }
}
Ref<StorageArea> DecoArea::FindRecord() const {
  auto world = world_.FindRecord();
  return world ? world->areasData.Get(Id()) : nullptr;
}
StorageArea& DecoArea::Record() const { return *world_.Record().areasData.GetOrAdd(Id()); }
DecoAreaStatus DecoArea::Status() const {
  auto record = FindRecord();
  return record ? DecoAreaStatus(*record->state) : DecoAreaStatus::Lock;
}
bool DecoArea::Visited() const {
  auto record = FindRecord();
  return record && record->islandShowed;
}

void DecoArea::Start() {
  if (row_.isDefaultUnlock > 0) Unlock();
  if (IsThemeArea() && Record().themeInfoDic.Count() == 0)
    if (int32_t theme = Tables().GetActivityAreaDefaultThemeId(Id(), 0)) Record().themeInfoDic.Add(theme, 0);
  RemoveMask();
  if (IsUnlock() && !stages_.empty()) stages_.front()->Unlock();  // the tables may start with another stage now
  for (auto& stage : stages_) stage->Start();
}
void DecoArea::Unlock() {
  if (IsUnlock() || Tables().IsAreaLock(Id())) return;
  Record().state = int32_t(DecoAreaStatus::Unlock);
  if (!stages_.empty()) stages_.front()->Unlock();
  DecoManager::Instance()->AreaChanged(Id());
}
void DecoArea::RemoveMask() {
  if (Status() != DecoAreaStatus::Unlock) return;
  Record().state = int32_t(DecoAreaStatus::MaskRemove);
  DecoManager::Instance()->AreaChanged(Id());
}
bool DecoArea::TryFinish() {
  if (IsFinish()) return true;
  if (IsEmpty() || !std::ranges::all_of(stages_, [](auto& stage) { return stage->IsFinish(); })) return false;
  Record().state = int32_t(DecoAreaStatus::Complete);
  if (auto next = world_.Area(row_.nextAreaId)) next->Unlock();
  return true;
}
std::vector<ItemData> DecoArea::Rewards() const { return ItemsOf(row_.rewardId, row_.rewardNum); }
Ref<DecoStage> DecoArea::CurrentStage() const {
  if (!IsUnlock() || stages_.empty()) return nullptr;
  for (auto& stage : stages_)
    if (!stage->Locked() && !stage->IsFinish()) return stage;
  return stages_.back();
}

int32_t DecoArea::Theme() const {
  auto record = FindRecord();
  if (int32_t chosen = record ? *record->themeId : 0) return chosen;
  return IsThemeArea() ? Tables().GetActivityAreaDefaultThemeId(Id(), 0) : 0;
}
int32_t DecoArea::ThemeStage(int32_t theme) const {
  auto record = FindRecord();
  return record ? record->themeInfoDic.Get(theme) : 0;
}
bool DecoArea::ThemeStageOwned(int32_t theme, int32_t stage) const {
  auto record = FindRecord();
  return record && record->themeInfoDic.ContainsKey(theme) && record->themeInfoDic.Get(theme) >= stage;
}
bool DecoArea::RewardTheme(int32_t theme, int32_t stage) {
  Record().themeId = theme;
  if (ThemeStageOwned(theme, stage)) return false;
  Record().themeInfoDic.Set(theme, stage);
  return true;
}
void DecoArea::ChangeTheme(int32_t theme, int32_t stage) {
  auto look = Tables().GetActivityAreaStageConfig(theme, stage);
  if (!look) return;
  Record().themeId = theme;
  Record().themeInfoDic.Set(theme, stage);
  EachNode([&](DecoNode& node) {
    auto item = std::ranges::find_if(node.Items(), [&](auto& i) { return Lists(look->item_group, i->Id()); });
    if (item == node.Items().end()) {
      if (IsThemeArea()) Change(node, -1);
      return;
    }
    (*item)->Buy();
    if (node.IsOwned() || IsThemeArea()) Change(node, (*item)->Id());
  });
  DecoManager::Instance()->ThemeChanged(Id());
}
void DecoArea::ApplyItemList(const std::vector<int32_t>& items) {
  EachNode([&](DecoNode& node) {
    for (auto& item : node.Items())
      if (node.IsOwned() && item->IsOwned() && Lists(items, item->Id())) Change(node, item->Id());
  });
}

// --- a world

DecoWorld::DecoWorld(const TableWorlds& row) : row_(row) {
  for (int32_t id : row.areaIds) {
    if (auto area = Tables().GetAreaConfig(id))
      areas_.push_back(New<DecoArea>(*this, *area));
    else
      Log(Format("areaConfig is null:{0}", id));
  }
}
Ref<StorageWorld> DecoWorld::FindRecord() const { return GetStorage<StorageDecoration>().worldMap.Get(Id()); }
StorageWorld& DecoWorld::Record() const { return *GetStorage<StorageDecoration>().worldMap.GetOrAdd(Id()); }
Ref<DecoArea> DecoWorld::Area(int32_t id) const { return Find(areas_, id); }
bool DecoWorld::IsLocked() const {
  auto record = FindRecord();
  return !record || record->state == int32_t(DecoWorldStatus::Lock);
}
bool DecoWorld::IsFinish() const {
  return std::ranges::all_of(
      areas_, [](auto& a) { return a->IsEmpty() || a->IsThemeArea() || a->IsIsland() || a->IsFinish(); });
}
void DecoWorld::TryUnlock() {
  Record().state = int32_t(DecoWorldStatus::Unlock);
  if (!areas_.empty()) areas_.front()->Unlock();
  if (Id() > 1) FixBug_AutoFinish109();
}

Ref<DecoNode> DecoWorld::Suggest(bool byVideo) const {
  Ref<DecoNode> best;
  for (auto& area : areas_)
    area->EachNode([&](DecoNode& node) {
      if (!node.SuggestTest() || (node.CanPassTest() && !byVideo)) return;
      if (!best || node.Config().suggestLevel < best->Config().suggestLevel) best = &node;
    });
  return best;
}
int32_t DecoWorld::GetCurrentStageId() const {
  int32_t current = 0;
  for (auto& area : areas_)
    if (!area->IsThemeArea() && !area->IsIsland())
      if (auto stage = area->CurrentStage()) current = stage->Id();
  return current;
}
