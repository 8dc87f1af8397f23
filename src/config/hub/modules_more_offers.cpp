#include "config/hub/config_module_read.h"
#include "config/hub/modules/crazy_box_gift.h"
#include "config/hub/modules/customized_gift_pack.h"
#include "config/hub/modules/dig_treasure.h"
#include "config/hub/modules/guild_life_gift_pack.h"
#include "config/hub/modules/island_decoration_pack.h"
#include "config/hub/modules/lucky_pack.h"
#include "config/hub/modules/recharge_rebate.h"
#include "config/hub/modules/selectable_pack.h"
#include "config/hub/modules/slot_gift_pack.h"
#include "config/hub/modules/smash_egg.h"
#include "config/hub/modules/smash_egg2.h"

static const bool made =
    MakeHubModules<CustomizedGiftPackConfigManager, DigTreasure::DigTreasureConfigManager,
                   SmashEgg::SmashEggConfigManager, SmashEgg2::SmashEgg2ConfigManager,
                   GuildLifeGiftPack::GuildLifeGiftPackConfigManager, CrazyBoxGift::CrazyBoxGiftConfigManager,
                   LuckyPack::LuckyPackConfigManager, RechargeRebate::RechargeRebateConfigManager,
                   SelectablePack::SelectablePackConfigManager, IslandDecorationPackConfigManager,
                   SlotGiftPack::SlotGiftPackConfigManager>();
