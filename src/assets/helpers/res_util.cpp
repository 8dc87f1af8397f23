#include "assets/helpers/res_util.h"

#include "config/game_config_manager.h"
#include "core/debug_util.h"
#include "core/enum_name.h"
#include "ui/fly/fly_system.h"

namespace ResUtil {
namespace {

// Of the protocol's Item.
enum BiItem : int32_t {
  Coin = 1,
  Energy = 2,
  Star = 3,
  Magnet = 4,
  Broom = 5,
  Windmill = 6,
  Frozen = 7,
  Lighting = 8,
  Clock = 9,
  EnergyInfinity = 10,
  IslandCoin = 26,
  IslandNwecoin = 27,
  BonusslotScrew = 28,
  HammerScrew = 29,
  BonusmoduleScrew = 30,
  Minigamecoin = 31,
};
constexpr std::pair<ResourceId, BiItem> kItems[] = {
    {ResourceId::Coin, Coin},
    {ResourceId::Energy, Energy},
    {ResourceId::Energy_Infinity, EnergyInfinity},
    {ResourceId::Key, Star},
    {ResourceId::Decoration, IslandCoin},
    {ResourceId::Decoration2, IslandNwecoin},
    {ResourceId::MiniGameCoin, Minigamecoin},
    {ResourceId::Magnet, Magnet},
    {ResourceId::Broom, Broom},
    {ResourceId::Windmill, Windmill},
    {ResourceId::Frozen, Frozen},
    {ResourceId::Lighting, Lighting},
    {ResourceId::Clock, Clock},
    {ResourceId::ExtraSlot, BonusslotScrew},
    {ResourceId::BreakBody, HammerScrew},
    {ResourceId::TwoTask, BonusmoduleScrew},
};

}  // namespace

int32_t ConvertResourceIdToBiItem(ResourceId id) {
  for (auto& [resource, item] : kItems)
    if (resource == id) return item;
  DebugUtil::LogError("ResourceId = {0}在BI表里未配置Item", id == ResourceId::Gem    ? "Gem"
                                                            : id == ResourceId::None ? "None"
                                                                                     : std::to_string(int32_t(id)));
  return Coin;
}
int32_t ConvertItemTypeToBiItem(ItemType type) {
  if (type == ItemType::LightingInfinity || type == ItemType::ClockInfinity || type == ItemType::WeeklyChallengeBuff)
    return int32_t(type);
  DebugUtil::LogError("ItemType = {0}在BI表里未配置Item", EnumName(type));
  return Coin;
}
std::shared_ptr<const engine::Sprite> GetIcon(int32_t id) {
  auto row = GameConfigManager::Instance()->GetItem(id);
  return row ? ItemSprite(*row) : nullptr;
}

}  // namespace ResUtil
