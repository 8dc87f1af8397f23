#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Hub modules of levels and duels.

namespace TMatchLevel {
// config_tmatchlevel / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t LevelUserGroup = 0;  // of TMatch.Level
};
}  // namespace TMatchLevel

namespace PVP {
// config_pvp / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t ShowGroup = 0;
};

// config_pvp / group
struct Group {
  int32_t Id = 0;
  int32_t ShowGroup = 0;
  bool Show = false;  // the duel exists for them
};
}  // namespace PVP

namespace Dynamic {
// config_dynamic / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t DynamicGroup = 0;
};

// config_dynamic / group
struct Group {
  int32_t Id = 0;
  int32_t DynamicGroup = 0;
  int32_t NotPayDay = 0;  // days without paying before levels get easier
};
}  // namespace Dynamic
