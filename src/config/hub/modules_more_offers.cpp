#include "config/hub/config_module_read.h"
#include "config/hub/modules.h"

static const bool made =
    MakeHubModules<CustomizedGiftPackConfigManager, DigTreasure::DigTreasureConfigManager,
                   SmashEgg::SmashEggConfigManager, SmashEgg2::SmashEgg2ConfigManager,
                   GuildLifeGiftPack::GuildLifeGiftPackConfigManager, CrazyBoxGift::CrazyBoxGiftConfigManager,
                   LuckyPack::LuckyPackConfigManager, RechargeRebate::RechargeRebateConfigManager,
                   SelectablePack::SelectablePackConfigManager, IslandDecorationPackConfigManager,
                   SlotGiftPack::SlotGiftPackConfigManager>();
