#include "config/hub/config_module_read.h"
#include "config/hub/modules/asmr.h"
#include "config/hub/modules/dynamic.h"
#include "config/hub/modules/find_friend.h"
#include "config/hub/modules/line_dian_dian.h"
#include "config/hub/modules/make_up.h"
#include "config/hub/modules/makeover.h"
#include "config/hub/modules/mini_cooking.h"
#include "config/hub/modules/one_line.h"
#include "config/hub/modules/pipe.h"
#include "config/hub/modules/plot.h"
#include "config/hub/modules/pvp.h"
#include "config/hub/modules/t_match_level.h"

static const bool made =
    MakeHubModules<TMatchLevelConfigManager, ConfigHub::PVPConfigManager, ConfigHub::DynamicConfigManager,
                   ASMRConfigManager, ConfigHub::OneLineConfigManager, ConfigHub::FindFriendConfigManager,
                   ConfigHub::PipeConfigManager, ConfigHub::LineDianDianConfigManager, ConfigHub::MakeUpConfigManager,
                   ConfigHub::MiniCookingConfigManager, ConfigHub::PlotConfigManager, MakeoverConfigManager>();
