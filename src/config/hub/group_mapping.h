#pragma once
#include <cstdint>

// The columns with which many modules map players to groups.
struct GroupMapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t Group = 0;
};
