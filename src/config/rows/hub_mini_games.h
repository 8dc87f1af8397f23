#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Hub modules of the mini-games.

namespace ASMR {
// config_asmr / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t LevelGroup = 0;
  int32_t FreeGroup = 0;
};

// config_asmr / group
struct Group {
  int32_t Id = 0;
  int32_t LevelGroup = 0;
  bool Show = false;  // the game is offered
};

// config_asmr / freecount
struct FreeCount {
  int32_t Id = 0;
  int32_t FreeGroup = 0;
  int32_t Count = 0;  // free replays a day
};
}  // namespace ASMR

namespace OneLine {
// config_oneline / mapping: the first row counts.
struct Mapping : ::ASMR::Mapping {};

// config_oneline / group
struct Group : ::ASMR::Group {};

// config_oneline / freecount
struct FreeCount : ::ASMR::FreeCount {};
}  // namespace OneLine

namespace FindFriend {
// config_findfriend / mapping: the first row counts.
struct Mapping : ::ASMR::Mapping {};

// config_findfriend / group
struct Group : ::ASMR::Group {};

// config_findfriend / freecount
struct FreeCount : ::ASMR::FreeCount {};
}  // namespace FindFriend

namespace Pipe {
// config_pipe / mapping: the first row counts.
struct Mapping : ::ASMR::Mapping {};

// config_pipe / group
struct Group : ::ASMR::Group {};

// config_pipe / freecount
struct FreeCount : ::ASMR::FreeCount {};
}  // namespace Pipe

namespace LineDianDian {
// config_linediandian / mapping: the first row counts.
struct Mapping : ::ASMR::Mapping {};

// config_linediandian / group
struct Group : ::ASMR::Group {};

// config_linediandian / freecount
struct FreeCount : ::ASMR::FreeCount {};
}  // namespace LineDianDian

namespace MakeUp {
// config_makeup / mapping: the first row counts.
struct Mapping : ::ASMR::Mapping {};
}  // namespace MakeUp

namespace ConfigHub::MakeUp {
// config_makeup / group
struct Group : ::ASMR::Group {};
}  // namespace ConfigHub::MakeUp

namespace MakeUp {
// config_makeup / freecount
struct FreeCount : ::ASMR::FreeCount {};
}  // namespace MakeUp

namespace MiniCooking {
// config_minicooking / mapping: the first row counts.
struct Mapping : ::ASMR::Mapping {};

// config_minicooking / group
struct Group : ::ASMR::Group {};

// config_minicooking / freecount
struct FreeCount : ::ASMR::FreeCount {};
}  // namespace MiniCooking

namespace Plot {
// config_plot / mapping: the first row counts.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t LevelGroup = 0;
};

// config_plot / group
struct Group : ::ASMR::Group {};
}  // namespace Plot

namespace Makeover {
// config_makeover / mapping: unused.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t LevelGroup = 0;
};

// config_makeover / level: unused.
struct Level {
  int32_t LevelGroup = 0;
  int32_t MapLevel = 0;
  int32_t MakeoverLevel = 0;
};

// config_makeover / group: unused.
struct Group {
  int32_t LevelGroup = 0;
  int32_t MaxGiveUpTimes = 0;
};
}  // namespace Makeover
