#pragma once
#include <cstdint>

// Most modules map players to groups in this way.
struct GroupMapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t Group = 0;
};
