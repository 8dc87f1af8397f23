#pragma once
#include "config/rows/decoration.h"
#include "config/table.h"

// The tables of the home world.
class DecorationConfigManager {
 public:
  static DecorationConfigManager& Instance();

  const std::vector<TableWorlds>& WorldConfigs() { return worlds_.Rows(); }
  const std::vector<TableAreas>& AreaConfigList() { return areas_.Rows(); }
  const std::vector<TableItem>& ItemConfigList() { return items_.Rows(); }
  const std::vector<TableActivityAreaStage>& ActivityAreaStageConfigList() { return looks_.Rows(); }
  const std::vector<TableFestivalTheme>& FestivalThemeList() { return festivals_.Rows(); }
  const std::vector<TableNpc>& NpcList() { return walkers_.Rows(); }
  const std::vector<TableNpcPoint>& NpcPointList() { return waypoints_.Rows(); }
  const std::vector<TablePath>& PathList() { return paths_.Rows(); }
  const std::vector<TableCar>& CarList() { return cars_.Rows(); }
  const std::vector<TableBike>& BikeList() { return bikes_.Rows(); }
  const std::vector<TableCarPaint>& CarPaintList() { return carPaints_.Rows(); }
  const std::vector<TableBikePaint>& BikePaintList() { return bikePaints_.Rows(); }
  const std::vector<TableNpcBodyColor>& BodyColorConfigList() { return skins_.Rows(); }
  const std::vector<TableNpcHairColor>& HairColorConfigList() { return hairs_.Rows(); }
  const std::vector<TableNpcMouseColor>& MouseColorConfigList() { return mouths_.Rows(); }
  const std::vector<TableSpecial>& SpecialList() { return specials_.Rows(); }

  RowRef<TableWorlds> GetWorldConfig(int32_t world) { return worlds_.Find(&TableWorlds::id, world); }
  RowRef<TableAreas> GetAreaConfig(int32_t area) { return areas_.Find(&TableAreas::id, area); }
  RowRef<TableStages> GetStageConfig(int32_t stage) { return stages_.Find(&TableStages::id, stage); }
  RowRef<TableNodes> GetNodeConfig(int32_t node) { return nodes_.Find(&TableNodes::id, node); }
  RowRef<TableItem> GetItemConfig(int32_t item) { return items_.Find(&TableItem::id, item); }
  RowRef<DecoItemPosConfig> GetItemPosConfig(int32_t item);
  const std::vector<DecoItemPosConfig>& GetWorldItemConfigList(int32_t world);  // scenery

  // The looks of theme areas.
  RowRef<TableActivityAreaStage> GetActivityAreaStageConfig(int32_t theme, int32_t stage);
  int32_t GetActivityAreaDefaultThemeId(int32_t area, int32_t stage);  // 0: none

  std::vector<RowRef<TableNodes>> GetAreaNodes(int32_t area);  // stage by stage
  int32_t GetNodeBelongAreaID(int32_t node);                   // -1: none
  std::vector<int32_t> GetAllMaps();                           // level maps of all areas
  bool IsAreaLock(int32_t area) const { return area == 109; }  // never opens

 private:
  Table<TableWorlds> worlds_{"Configs/Decoration/worlds"};
  Table<TableAreas> areas_{"Configs/Decoration/areas"};
  Table<TableStages> stages_{"Configs/Decoration/stages"};
  Table<TableNodes> nodes_{"Configs/Decoration/nodes"};
  Table<TableItem> items_{"Configs/Decoration/item"};
  Table<TableActivityAreaStage> looks_{"Configs/Decoration/activityareastage"};
  Table<TableFestivalTheme> festivals_{"Configs/Decoration/festivaltheme"};
  Table<TableNpc> walkers_{"Configs/Decoration/npc"};
  Table<TableNpcPoint> waypoints_{"Configs/Decoration/npcpoint"};
  Table<TablePath> paths_{"Configs/Decoration/path"};
  Table<TableCar> cars_{"Configs/Decoration/car"};
  Table<TableBike> bikes_{"Configs/Decoration/bike"};
  Table<TableCarPaint> carPaints_{"Configs/Decoration/carpaint"};
  Table<TableBikePaint> bikePaints_{"Configs/Decoration/bikepaint"};
  Table<TableNpcBodyColor> skins_{"Configs/Decoration/npcbodycolor"};
  Table<TableNpcHairColor> hairs_{"Configs/Decoration/npchaircolor"};
  Table<TableNpcMouseColor> mouths_{"Configs/Decoration/npcmousecolor"};
  Table<TableSpecial> specials_{"Configs/Decoration/special"};
  Table<DecoItemPosConfig> places_[2]{Table<DecoItemPosConfig>{"Configs/Decoration/itemposconfig1"},
                                      Table<DecoItemPosConfig>{"Configs/Decoration/itemposconfig2"}};
  Table<DecoItemPosConfig> scenery_[2]{Table<DecoItemPosConfig>{"Configs/Decoration/worlditemconfig1"},
                                       Table<DecoItemPosConfig>{"Configs/Decoration/worlditemconfig2"}};
};
