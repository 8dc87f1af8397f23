#include "config/hub/config_module_read.h"
#include "config/hub/modules/screw_coin_gift_pack.h"
#include "config/hub/modules/screw_endless_gift_pack.h"
#include "config/hub/modules/screw_game_iap.h"
#include "config/hub/modules/screw_golden_pass.h"
#include "config/hub/modules/screw_live_gift_pack.h"
#include "config/hub/modules/screw_one_plus_one_gift_pack.h"
#include "config/hub/modules/screw_open.h"
#include "config/hub/modules/screw_revive_gift_pack.h"
#include "config/hub/modules/screw_triple_gift_pack.h"

static const bool made = MakeHubModules<
    ScrewGameIAPConfigManager, ScrewEndlessGiftPackConfigManager, ScrewTripleGiftPack::ScrewTripleGiftPackConfigManager,
    ScrewOnePlusOneGiftPack::ScrewOnePlusOneGiftPackConfigManager, ScrewCoinGiftPack::ScrewCoinGiftPackConfigManager,
    ScrewLiveGiftPack::ScrewLiveGiftPackConfigManager, ScrewReviveGiftPackConfigManager,
    ScrewGoldenPass::ScrewGoldenPassConfigManager, ScrewOpenConfigManager>();
