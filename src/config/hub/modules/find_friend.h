#pragma once
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"
#include "config/hub/modules/asmr.h"

namespace FindFriend {
// config_findfriend / mapping: only the first row is used.
struct Mapping : ::ASMR::Mapping {};

// config_findfriend / group
struct Group : ::ASMR::Group {};

// config_findfriend / freecount
struct FreeCount : ::ASMR::FreeCount {};
}  // namespace FindFriend

namespace ConfigHub {
class FindFriendConfigManager : public ConfigModule<FindFriendConfigManager, 1, 1, ::FindFriend::Mapping,
                                                    ::FindFriend::Group, ::FindFriend::FreeCount> {};
}  // namespace ConfigHub

namespace FindFriendConfig {
class Model : public FreeCountModel<Model, ConfigHub::FindFriendConfigManager, FindFriend::Mapping, FindFriend::Group,
                                    FindFriend::FreeCount> {};
}  // namespace FindFriendConfig
