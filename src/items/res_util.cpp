#include "items/res_util.h"

#include "config/game_config_manager.h"
#include "core/text/enum_name.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "net/protocol/brimwell_bi.pb.h"
#include "ui/fly/fly_system.h"

namespace ResUtil {
namespace {

using Bi = brimwell_bi::BiEventBrimwell;
constexpr std::pair<ResourceId, Bi::Item> kItems[] = {
    {ResourceId::Coin, Bi::ITEM_COIN},
    {ResourceId::Energy, Bi::ITEM_ENERGY},
    {ResourceId::Energy_Infinity, Bi::ITEM_ENERGY_INFINITY},
    {ResourceId::Key, Bi::ITEM_STAR},
    {ResourceId::Decoration, Bi::ITEM_ISLAND_COIN},
    {ResourceId::Decoration2, Bi::ITEM_ISLAND_NWECOIN},
    {ResourceId::MiniGameCoin, Bi::ITEM_MINIGAMECOIN},
    {ResourceId::Magnet, Bi::ITEM_MAGNET},
    {ResourceId::Broom, Bi::ITEM_BROOM},
    {ResourceId::Windmill, Bi::ITEM_WINDMILL},
    {ResourceId::Frozen, Bi::ITEM_FROZEN},
    {ResourceId::Lighting, Bi::ITEM_LIGHTING},
    {ResourceId::Clock, Bi::ITEM_CLOCK},
    {ResourceId::ExtraSlot, Bi::ITEM_BONUSSLOT_SCREW},
    {ResourceId::BreakBody, Bi::ITEM_HAMMER_SCREW},
    {ResourceId::TwoTask, Bi::ITEM_BONUSMODULE_SCREW},
};

}  // namespace

int32_t ConvertResourceIdToBiItem(ResourceId id) {
  for (auto& [resource, item] : kItems)
    if (resource == id) return item;
  const std::string name = id == ResourceId::Gem    ? "Gem"
                           : id == ResourceId::None ? "None"
                                                    : std::to_string(int32_t(id));
  engine::LogFault(engine::Format("no analytics item is defined for the resource {0}", name));
  return Bi::ITEM_COIN;
}
int32_t ConvertItemTypeToBiItem(ItemType type) {
  if (type == ItemType::LightingInfinity || type == ItemType::ClockInfinity || type == ItemType::WeeklyChallengeBuff)
    return int32_t(type);
  engine::LogFault(engine::Format("no analytics item is defined for the item type {0}", EnumName(type)));
  return Bi::ITEM_COIN;
}
std::shared_ptr<const engine::Sprite> GetIcon(int32_t id) {
  auto row = GameConfigManager::Instance()->GetItem(id);
  return row ? ItemSprite(*row) : nullptr;
}

}  // namespace ResUtil
