#include "config/hub/config_module_read.h"
#include "config/hub/modules.h"

static const bool made =
    MakeHubModules<RechargeGiftPack::RechargeGiftPackConfigManager, GoldenPass::GoldenPassConfigManager,
                   GoldenPass2::GoldenPass2ConfigManager, GoldenPass3::GoldenPass3ConfigManager,
                   GoldenPass4::GoldenPass4ConfigManager, IceBreakingPackConfigManager,
                   EndlessGiftPack::EndlessGiftPackConfigManager, ShibaInuGiftPackConfigManager,
                   TripleGiftPack::TripleGiftPackConfigManager, HappyFood::HappyFoodConfigManager,
                   ConfigHub::DecorationGiftPackConfigManager>();
