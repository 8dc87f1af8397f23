#include "config/hub/config_module_read.h"
#include "config/hub/modules.h"

static const bool made =
    MakeHubModules<TMatchLevelConfigManager, ConfigHub::PVPConfigManager, ConfigHub::DynamicConfigManager,
                   ASMRConfigManager, ConfigHub::OneLineConfigManager, ConfigHub::FindFriendConfigManager,
                   ConfigHub::PipeConfigManager, ConfigHub::LineDianDianConfigManager, ConfigHub::MakeUpConfigManager,
                   ConfigHub::MiniCookingConfigManager, ConfigHub::PlotConfigManager, MakeoverConfigManager>();
