#include "config/hub/config_module_read.h"
#include "config/hub/modules.h"

static const bool made = MakeHubModules<
    ScrewGameIAPConfigManager, ScrewEndlessGiftPackConfigManager, ScrewTripleGiftPack::ScrewTripleGiftPackConfigManager,
    ScrewOnePlusOneGiftPack::ScrewOnePlusOneGiftPackConfigManager, ScrewCoinGiftPack::ScrewCoinGiftPackConfigManager,
    ScrewLiveGiftPack::ScrewLiveGiftPackConfigManager, ScrewReviveGiftPackConfigManager,
    ScrewGoldenPass::ScrewGoldenPassConfigManager, ScrewOpenConfigManager>();
