#include "config/hub/config_module_read.h"
#include "config/hub/modules/decoration_gift_pack.h"
#include "config/hub/modules/endless_gift_pack.h"
#include "config/hub/modules/golden_pass.h"
#include "config/hub/modules/golden_pass2.h"
#include "config/hub/modules/golden_pass3.h"
#include "config/hub/modules/golden_pass4.h"
#include "config/hub/modules/happy_food.h"
#include "config/hub/modules/ice_breaking_pack.h"
#include "config/hub/modules/recharge_gift_pack.h"
#include "config/hub/modules/shiba_inu_gift_pack.h"
#include "config/hub/modules/triple_gift_pack.h"

static const bool made =
    MakeHubModules<RechargeGiftPack::RechargeGiftPackConfigManager, GoldenPass::GoldenPassConfigManager,
                   GoldenPass2::GoldenPass2ConfigManager, GoldenPass3::GoldenPass3ConfigManager,
                   GoldenPass4::GoldenPass4ConfigManager, IceBreakingPackConfigManager,
                   EndlessGiftPack::EndlessGiftPackConfigManager, ShibaInuGiftPackConfigManager,
                   TripleGiftPack::TripleGiftPackConfigManager, HappyFood::HappyFoodConfigManager,
                   ConfigHub::DecorationGiftPackConfigManager>();
