#include "decoration/tables.h"

#include "engine/data/text.h"

DecorationConfigManager& DecorationConfigManager::Instance() {
  static auto* instance = new DecorationConfigManager;
  return *instance;
}

RowRef<DecoItemPosConfig> DecorationConfigManager::GetItemPosConfig(int32_t item) {
  constexpr int32_t kItem = 1;
  std::string id = std::to_string(item);
  for (auto& table : places_)
    if (auto place = table.Find(&DecoItemPosConfig::itemId, id); place && place->decoType == kItem) return place;
  return nullptr;
}
const std::vector<DecoItemPosConfig>& DecorationConfigManager::GetWorldItemConfigList(int32_t world) {
  return scenery_[world == 1 ? 0 : 1].Rows();
}

RowRef<TableActivityAreaStage> DecorationConfigManager::GetActivityAreaStageConfig(int32_t theme, int32_t stage) {
  return looks_.FindIf([&](auto& row) { return row.themeid == theme && row.stageid == stage; });
}
int32_t DecorationConfigManager::GetActivityAreaDefaultThemeId(int32_t area, int32_t stage) {
  auto look = looks_.FindIf([&](auto& row) { return row.areaId == area && row.stageid == stage; });
  return look ? look->themeid : 0;
}

std::vector<RowRef<TableNodes>> DecorationConfigManager::GetAreaNodes(int32_t area) {
  std::vector<RowRef<TableNodes>> nodes;
  auto row = GetAreaConfig(area);
  if (!row) return nodes;
  for (int32_t id : row->stages)
    if (auto stage = GetStageConfig(id))
      for (int32_t node : stage->nodes)
        if (auto found = GetNodeConfig(node)) nodes.push_back(found);
  return nodes;
}
int32_t DecorationConfigManager::GetNodeBelongAreaID(int32_t node) {
  for (auto& area : AreaConfigList())
    for (auto& row : GetAreaNodes(area.id))
      if (row->id == node) return area.id;
  return -1;
}
std::vector<int32_t> DecorationConfigManager::GetAllMaps() {
  std::vector<int32_t> maps;
  for (auto& area : AreaConfigList()) maps.insert(maps.end(), area.mapIds.begin(), area.mapIds.end());
  return maps;
}
