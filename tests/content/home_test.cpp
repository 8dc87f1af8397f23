#include <algorithm>

#include "config/rows/decoration.h"
#include "config/table.h"
#include "tests/content/content_check.h"

using namespace engine;

namespace {
using HomeContent = ContentCheck;

TEST_F(HomeContent, AreasStagesAndBuildingsReferToExistingRows) {
  Table<TableWorlds> worlds("Configs/Decoration/worlds");
  Table<TableAreas> areas("Configs/Decoration/areas");
  Table<TableStages> stages("Configs/Decoration/stages");
  Table<TableNodes> nodes("Configs/Decoration/nodes");
  Table<TableItem> items("Configs/Decoration/item");
  Table<TableActivityAreaStage> looks("Configs/Decoration/activityareastage");
  Table<DecoItemPosConfig> places("Configs/Decoration/itemposconfig1");
  Unique("nodes", nodes.Rows(), &TableNodes::id);
  Unique("items", items.Rows(), &TableItem::id);

  std::set<int32_t> reached;
  for (auto& world : worlds.Rows())
    for (int32_t id : world.areaIds) {
      At("area", id);
      auto area = areas.Find(&TableAreas::id, id);
      Expect(bool(area), "is missing");
      if (!area) continue;
      Text(area->areaName);
      Items(area->rewardId, area->rewardNum, false);
      Expect(!area->nextAreaId || areas.Find(&TableAreas::id, area->nextAreaId), "names a next area that is missing");
      for (size_t i = 0; i < area->stages.size(); ++i) {
        auto stage = stages.Find(&TableStages::id, area->stages[i]);
        Expect(stage && stage->nextStageId == (i + 1 < area->stages.size() ? area->stages[i + 1] : 0),
               "has a stage out of order");
        if (stage) reached.insert(stage->nodes.begin(), stage->nodes.end());
      }
    }
  for (auto& node : nodes.Rows()) {
    At("node", node.id);
    Expect(reached.contains(node.id), "is in no stage");
    // Places without a price of their own cost as much as what is built there.
    const bool sold = !node.itemList.empty() && std::ranges::all_of(node.itemList, [&](int32_t id) {
      auto item = items.Find(&TableItem::id, id);
      return item && item->price > 0 && config.GetItemByResourceId(item->openResource);
    });
    Expect(node.costType == 999 || (config.GetItemByResourceId(node.costType) && (node.price > 0 || sold)),
           "has no valid price");
    Expect(!node.itemList.empty(), "has no buildings");
    for (int32_t item : node.itemList) {
      Expect(bool(items.Find(&TableItem::id, item)), Format("no building {0}", item));
      Expect(bool(places.Find(&DecoItemPosConfig::itemId, std::to_string(item))),
             Format("building {0} has no position", item));
    }
    for (int32_t other : node.dependNodeIds)
      Expect(other < node.id && nodes.Find(&TableNodes::id, other), "depends on a missing or later node");
  }
  for (auto& item : items.Rows()) At("building", item.id), Text(item.name);
  for (auto& look : looks.Rows()) {
    At("look", look.id);
    Text(look.name);
    for (int32_t item : look.item_group)
      Expect(bool(items.Find(&TableItem::id, item)), Format("no building {0}", item));
  }
}
}  // namespace
