#include "config/hub/config_module_read.h"
#include "config/hub/modules.h"

static const bool made = MakeHubModules<AdConfigManager, IAPConfigManager, ReviveGiftPackConfigManager>();
