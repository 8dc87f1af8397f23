#include "config/hub/config_module_read.h"
#include "config/hub/modules/ad.h"
#include "config/hub/modules/iap.h"
#include "config/hub/modules/revive_gift_pack.h"

static const bool made = MakeHubModules<AdConfigManager, IAPConfigManager, ReviveGiftPackConfigManager>();
